namespace Corvane.DeviceProtocol;

/// <summary>One dive computer at the other end: whole packets go out one at a time and come in in their order.</summary>
/// <remarks>Events may come from any thread.</remarks>
public interface IDeviceDataLink
{
    /// <summary>1 for DCCP1, 2 for DCCP2.</summary>
    int ConnectionProtocol { get; }

    /// <summary>With the computer's connection id. Comes once.</summary>
    event EventHandler<string>? OnDeviceDisconnected;

    /// <summary>A packet has arrived.</summary>
    event EventHandler? OnBlockReady;

    Task<DataLinkSendResult> SendAsync(byte[] packet);

    /// <summary>
    /// The oldest packet, as soon as there is one. After <paramref name="timeout"/> milliseconds, or at once when the link
    /// has gone and nothing is left to read, it fails with code 10.
    /// </summary>
    Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout);

    /// <summary>The message in a packet whose framing has been undone; none when it isn't one.</summary>
    ILoopbusLinkMessage? ParseMessage(byte[] frame);
}
