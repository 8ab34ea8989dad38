/*
 * Opens connections to dive computers from a given list, with a script in place of the radio link.
 * ConnectToDevice looks the computer up by id and Bluetooth kind, then hands it to Connect, which
 * builds a communicator over a MockDataLink. An unknown computer and a failed setup both come back
 * as a result with code -1, so a caller must look at the result rather than wait for an exception.
 */
namespace Corvane.DeviceProtocol;

/// <summary>Connects dive computers that answer from scripts.</summary>
public sealed class MockDeviceConnector : IDeviceConnector
{
    private readonly IReadOnlyList<MockDiveComputer> _computers;
    private readonly Action<string> _logAction;

    public MockDeviceConnector(IReadOnlyList<MockDiveComputer> computers, Action<string> logAction)
    {
        (_computers, _logAction) = (computers, logAction);
        logAction(computers.ToJson());
    }

    public async Task<ConnectToDiveComputerResult> ConnectToDevice(string deviceId, int connectionType, string? broadcastName)
    {
        _logAction($"ConnectToDevice( {deviceId}, {connectionType})");
        // Both id and kind must fit. A kind of 0 on either side never matches, while a DualMode
        // computer takes any other requested type.
        var computer = _computers.FirstOrDefault(computer
            => computer.ConnectionId == deviceId && MockHelpers.AreCompatibleBtProtocols(computer.ConnectionType, connectionType));
        return computer is not null
            ? await Connect(computer, connectionType, broadcastName)
            : new() { DeviceId = deviceId, ErrorCode = -1, ErrorMessage = "No Mock Dive Computer of that type and id attached." };
    }

    public Task<QueryConnectionProtocolResult> GetAvailableConnectionProtocols(string deviceId, int connectionType)
    {
        _logAction($"GetAvailableConnectionProtocols( {deviceId}, {connectionType})");
        throw new NotImplementedException();
    }

    private static async Task<ConnectToDiveComputerResult> Connect(MockDiveComputer computer, int connectionType, string? broadcastName)
    {
        var result = new ConnectToDiveComputerResult { DeviceId = computer.ConnectionId };
        try
        {
            // Assigned only after Construct has finished: if that throws, ConnectedDevice stays
            // unset and the catch below fills in the error.
            result.ConnectedDevice = new()
            {
                DeviceId = computer.ConnectionId,
                ConnectionProtocol = ConnectionProtocols.DCCP1,
                ConnectionType = connectionType,
                BroadcastName = broadcastName,
                Communicator = await DiveComputerCommunicatorFactory.Construct(broadcastName, new MockDataLink(computer.DataLinkScript, connectionType)),
            };
            result.Success = true;
        }
        catch (Exception ex)
        {
            (result.ErrorCode, result.ErrorMessage, result.Exception) = (-1, ex.Message, ex);
        }

        return result;
    }
}
