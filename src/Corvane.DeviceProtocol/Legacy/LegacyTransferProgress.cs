namespace Corvane.DeviceProtocol;

/// <summary>How far a transfer with an older dive computer has come, in bytes.</summary>
public sealed record LegacyTransferProgress(TransferDirection Direction, int Complete, int Total);
