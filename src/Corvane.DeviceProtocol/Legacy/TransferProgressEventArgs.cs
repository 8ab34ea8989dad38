namespace Corvane.DeviceProtocol.UDS;

/// <summary>How far a transfer with an older dive computer has come, in bytes.</summary>
public sealed record TransferProgressEventArgs(TransferDirection Direction, int Complete, int Total);
