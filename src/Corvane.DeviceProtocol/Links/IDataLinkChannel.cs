namespace Corvane.DeviceProtocol;

/// <summary>The bytes below a link: writes of limited size, and notifications one at a time.</summary>
public interface IDataLinkChannel
{
    /// <summary>The link's MTU.</summary>
    int MaxBlockSize { get; }

    event EventHandler<byte[]>? DataReceived;

    /// <summary>With the computer's connection id.</summary>
    event EventHandler<string>? DeviceDisconnected;

    Task<DataLinkSendResult> WriteAsync(byte[] chunk);
}
