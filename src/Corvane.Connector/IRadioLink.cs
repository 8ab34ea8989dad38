using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>One connected dive computer. It carries whole packets, as the application made them and as it takes them.</summary>
public interface IRadioLink
{
    event Action? PacketArrived;

    Task<DataLinkSendResult> Send(byte[] packet);

    /// <param name="timeout">Milliseconds.</param>
    /// <param name="cancellation">Somebody else reads now: this read fails and takes no packet with it.</param>
    Task<DataLinkReadResult<byte[]>> Read(int timeout, CancellationToken cancellation);
}

/// <summary>How an attempt to connect ended, and the link if there is one.</summary>
public sealed record RadioConnection(ConnectionResult Result, IRadioLink? Link = null);
