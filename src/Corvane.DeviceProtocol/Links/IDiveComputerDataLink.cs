namespace Corvane.DeviceProtocol;

/// <summary>A link whose reader may be replaced by another.</summary>
public interface IDiveComputerDataLink : IDeviceDataLink
{
    /// <summary>A read that is cancelled fails and takes no packet with it.</summary>
    Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout, CancellationToken cancellation);
}
