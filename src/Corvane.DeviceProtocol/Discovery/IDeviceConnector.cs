namespace Corvane.DeviceProtocol;

/// <summary>Connects dive computers. Every attempt is reported exactly once, on the main thread.</summary>
public interface IDeviceConnector
{
    event EventHandler<ConnectToDiveComputerResult>? DiveComputerConnectResult;

    /// <summary>Returns at once; the attempt may end before that.</summary>
    /// <param name="connectionType">One of <see cref="ConnectionKinds"/>.</param>
    void ConnectToDevice(string deviceId, int connectionType, string? broadcastName);

    Task<QueryConnectionProtocolResult> GetAvailableConnectionProtocols(string deviceId, int connectionType);
}
