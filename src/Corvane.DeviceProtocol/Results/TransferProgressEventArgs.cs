/*
 * Holds a transfer's direction and byte counts as event data, fixed at construction; receiving is
 * -1 and sending 1.
 */
namespace Corvane.DeviceProtocol;

public enum TransferDirection
{
    Receive = -1,
    Send = 1,
}

/// <summary>How far a transfer has come.</summary>
public sealed class TransferProgressEventArgs(TransferDirection direction, int transferredBytes, int totalBytes) : EventArgs
{
    public TransferDirection Direction { get; } = direction;
    public int TransferredBytes { get; } = transferredBytes;
    public int TotalBytes { get; } = totalBytes;
}
