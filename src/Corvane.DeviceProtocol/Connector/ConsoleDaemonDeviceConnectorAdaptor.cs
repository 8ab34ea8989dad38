/*
 * Turns connection requests into commands for the connector daemon, and a new connection into a
 * communicator that suits the dive computer. ConnectToDevice has the daemon connect first, wraps
 * the connection in a data link and lets DiveComputerCommunicatorFactory identify the computer
 * over it; a failure during that step comes back in the result, not as an exception. PairIfAobt
 * builds on GetAvailableConnectionProtocols and asks for pairing only when the protocols found
 * call for it.
 */
namespace Corvane.DeviceProtocol;

/// <summary>Connects dive computers through the connector program.</summary>
public sealed class ConsoleDaemonDeviceConnectorAdaptor(BTDesktopDaemon daemon, Action<string> logAction) : IDeviceConnector
{
    private const int QUERY_TIMEOUT_MS = 10_000;
    private const int PAIR_TIMEOUT_MS = 60_000;
    private const int AobtProtocol = 3;

    public async Task<ConnectToDiveComputerResult> ConnectToDevice(string deviceId, int connectionType, string? broadcastName)
    {
        var connection = await daemon.Connect(deviceId, connectionType);
        var result = new ConnectToDiveComputerResult { DeviceId = deviceId }.PropagateErrorFrom(connection);
        if (!connection.Success) return result;

        // Made only after the daemon has connected, because the constructor notes the daemon's
        // present link number for this device, against which HasEnded compares later. Kind and
        // protocol come from the daemon's answer, not from the request.
        var link = new ConsoleDaemonDiveComputerDataLinkAdaptor(deviceId, connection.ConnectionKind, connection.ConnectionProtocol, daemon);
        try
        {
            var communicator = await DiveComputerCommunicatorFactory.Construct(broadcastName, link);
            // Nobody has listened to the communicator yet.
            if (link.HasEnded) throw new IOException(LocalizeHelper.Get("dc_bt/connection_interrupted"));
            result.ConnectedDevice = new()
            {
                DeviceId = connection.DeviceId ?? deviceId,
                ConnectionType = connection.ConnectionKind,
                BroadcastName = broadcastName,
                ConnectionProtocol = connection.ConnectionProtocol,
                Communicator = communicator,
            };
        }
        catch (Exception ex)
        {
            // The daemon drops by device id, not by link number. Once this link has ended, the id
            // may already belong to a newer connection, which the call would cut.
            if (!link.HasEnded) daemon.DropLink(deviceId);
            result.Success = false;
            result.ErrorCode = -1;
            // The factory throws TimeoutException when the firmware id doesn't come in time, and
            // only that type gets the localized time-out text.
            result.ErrorMessage = ex is TimeoutException ? LocalizeHelper.Get("dc_bt/timeout_exceeded") : ex.Message;
            result.Exception = new InvalidOperationException("COMMUNICATOR_ERROR", ex);
        }

        return result;
    }

    public Task<QueryConnectionProtocolResult> GetAvailableConnectionProtocols(string deviceId, int connectionType)
    {
        logAction($"GetAvailableConnectionProtocols({deviceId},{connectionType})");
        return daemon.Ask<QueryConnectionProtocolResult>(
            new GetProtocolsCommand { CommandName = Command.GET_AVAILABLE_PROTOCOLS, DeviceID = deviceId, ConnectionKind = connectionType }, QUERY_TIMEOUT_MS);
    }

    /// <summary>Only computers of one kind have to be paired before they speak.</summary>
    public async Task PairIfAobt(string deviceId, int connectionKind)
    {
        logAction($"PairIfAobt({deviceId},{connectionKind})");
        if (connectionKind != ConnectionKinds.LowEnergy) return;
        var query = await GetAvailableConnectionProtocols(deviceId, connectionKind);
        // A failed query ends this without pairing, just as a list without protocol 3 does.
        if (!query.Success || !query.ConnectionProtocols.Contains(AobtProtocol)) return;
        var result = await daemon.Ask<PairingResult>(
            new PairCommand { CommandName = Command.PAIR, DeviceID = deviceId, ConnectionKind = connectionKind }, PAIR_TIMEOUT_MS);
        // The outcome is only logged; the returned task doesn't tell the caller whether the
        // pairing worked.
        LogManager.Trace("Pairing result: " + result.ToJson(), LogManager.LOGLEVEL.DEBUG);
    }
}
