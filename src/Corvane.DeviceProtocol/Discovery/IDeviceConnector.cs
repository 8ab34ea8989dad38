namespace Corvane.DeviceProtocol;

/// <summary>Connects dive computers.</summary>
public interface IDeviceConnector
{
    /// <summary>For the main thread. Ends once with this attempt, and never fails: what went wrong is in the result.</summary>
    /// <param name="connectionType">One of <see cref="ConnectionKinds"/>.</param>
    Task<ConnectToDiveComputerResult> ConnectToDevice(string deviceId, int connectionType, string? broadcastName);

    Task<QueryConnectionProtocolResult> GetAvailableConnectionProtocols(string deviceId, int connectionType);
}
