/*
 * Connects a dive computer over a classic serial line or over Low Energy and wraps the connection
 * in a data link. Connect runs within InTime, which limits the attempt to 35 seconds, and chooses
 * between ConnectClassic and ConnectLowEnergy. The latter discovers the services and subscribes,
 * pairs and tries once more if that is refused, and then initializes the channel. ConnectToDevice
 * builds on Connect: it checks a Low Energy link by reading the serial number, adds the
 * communicator and puts failures into its result.
 */
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>Connects dive computers of every kind and makes links of their connections. Each attempt ends once, and in time.</summary>
public sealed class DeviceConnectorAdaptor : IDeviceConnector
{
    private const int DiveComputerAddress = 1;
    private const int InvalidType = 275;

    internal static readonly TimeSpan TimeToConnect = TimeSpan.FromSeconds(35);

    private readonly IBluetooth _bluetooth;
    /// <summary>
    /// Shared with the Dccp1Channel objects made here, whose writes are timed by it too.
    /// </summary>
    private readonly TimeLimits _limits;

    public DeviceConnectorAdaptor(IBluetooth bluetooth) => (_bluetooth, _limits) = (bluetooth, new(bluetooth));

    public async Task<ConnectToDiveComputerResult> ConnectToDevice(string deviceId, int connectionType, string? broadcastName)
    {
        var result = new ConnectToDiveComputerResult { DeviceId = deviceId };
        // Outside the try, so that the line can still be closed at the end. It stays null when
        // Connect fails.
        IBluetoothLink? line = null;
        try
        {
            (line, var link) = await Connect(deviceId, connectionType, CancellationToken.None);
            // One that could be subscribed to may be silent all the same.
            if (connectionType == ConnectionKinds.LowEnergy) result.PropagateErrorFrom(await ReadSerialNumber(link));
            else result.Success = true;
            // For a classic device the open line is success enough. For Low Energy, the answer to
            // the serial number request decides, and without it no communicator is made.
            result.ConnectedDevice = !result.Success ? null : new()
            {
                DeviceId = deviceId,
                ConnectionType = connectionType,
                BroadcastName = broadcastName,
                ConnectionProtocol = link.ConnectionProtocol,
                Communicator = await DiveComputerCommunicatorFactory.Construct(broadcastName, link),
            };
        }
        catch (Exception ex)
        {
            // A RadioException brings its own code; other exceptions get -1.
            result.PropagateErrorFrom(new BaseResponse { ErrorCode = (ex as RadioException)?.Code ?? -1, ErrorMessage = ex.Message, Exception = ex });
        }

        // Closes the line when a step after Connect has failed, such as reading the serial number.
        // If Connect itself failed there is nothing to close here.
        if (!result.Success && line is not null) await line.Disconnect();
        return result;
    }

    public Task<QueryConnectionProtocolResult> GetAvailableConnectionProtocols(string deviceId, int connectionType) => RadioException.ToResult(async () =>
    {
        var device = await _bluetooth.Find(deviceId, CancellationToken.None).ConfigureAwait(false);
        var protocols = DiveComputerService.All.Where(service => service.IsAmong(device.Services)).Select(service => service.Protocol);
        // Union and not an append: a device that also has a first-generation Low Energy service
        // would otherwise list DCCP1 twice.
        if (device.Services.Contains(BluetoothService.SerialPort)) protocols = protocols.Union([ConnectionProtocols.DCCP1]);
        return new QueryConnectionProtocolResult { Success = true, ConnectionProtocols = [.. protocols] };
    });

    /// <summary>Fails with a <see cref="RadioException"/>, and nothing stays connected.</summary>
    /// <param name="deviceId">Its address.</param>
    /// <param name="connectionType">One of <see cref="ConnectionKinds"/>.</param>
    /// <param name="cancellation">Gives the attempt up.</param>
    public Task<(IBluetoothLink Line, IDiveComputerDataLink Link)> Connect(string deviceId, int connectionType, CancellationToken cancellation)
        => InTime(deviceId, end => connectionType switch
        {
            ConnectionKinds.Classic or ConnectionKinds.DualMode => ConnectClassic(deviceId, end),
            ConnectionKinds.LowEnergy => ConnectLowEnergy(deviceId, end),
            _ => throw new RadioException(InvalidType, "dc_bt/unable_to_connect_error"),
        }, cancellation);

    /// <summary>Fails with a <see cref="RadioException"/>.</summary>
    public Task Pair(string deviceId) => InTime(deviceId, async end =>
    {
        await _bluetooth.Pair(deviceId, end).ConfigureAwait(false);
        // The value means nothing; InTime needs work with a result.
        return true;
    }, CancellationToken.None);

    private async Task<T> InTime<T>(string deviceId, Func<CancellationToken, Task<T>> work, CancellationToken cancellation)
    {
        try
        {
            // The work must use the token that Keep hands it, not the caller's, or the time limit
            // couldn't stop it.
            return await _limits.Keep(deviceId, TimeToConnect, work, cancellation).ConfigureAwait(false);
        }
        catch (TimeoutException)
        {
            // Only running out of time is translated. Other exceptions pass unchanged.
            throw new RadioException(DeviceResponseCodes.TIMED_OUT, "dc_bt/timeout_exceeded");
        }
    }

    private async Task<(IBluetoothLink Line, IDiveComputerDataLink Link)> ConnectClassic(string deviceId, CancellationToken cancellation)
    {
        // The one object is both the line to disconnect and what the data link speaks through.
        var line = await _bluetooth.ConnectSerialLine(deviceId, cancellation).ConfigureAwait(false);
        return (line, new BTClassicDataLink(line));
    }

    private async Task<(IBluetoothLink Line, IDiveComputerDataLink Link)> ConnectLowEnergy(string deviceId, CancellationToken cancellation)
    {
        var gatt = await _bluetooth.Connect(deviceId, cancellation).ConfigureAwait(false);
        // From here on the device is connected, so each failure has to end that, even the one
        // thrown inside this try when the device has already gone.
        try
        {
            var link = await OpenLink(gatt, cancellation).ConfigureAwait(false);
            // A device that has just gone may have been subscribed to without an error.
            return gatt.Ended.IsCompleted ? throw new RadioException(ConnectionStatusCodes.STATUS_GATTERROR, "dc_bt/unable_to_connect_error") : (gatt, link);
        }
        catch
        {
            await gatt.Disconnect().ConfigureAwait(false);
            throw;
        }
    }

    /// <summary>Some dive computers have to be paired first, after which their services may be others.</summary>
    private async Task<DCCPDataLink> OpenLink(IGattLink gatt, CancellationToken cancellation)
    {
        var channel = await Subscribe(gatt, cancellation).ConfigureAwait(false);
        if (channel is null)
        {
            await _bluetooth.Pair(gatt.Address, cancellation).ConfigureAwait(false);
            // Discovers the services again instead of reusing the first list, so the channel may
            // be of another kind than the first try would have given. A second refusal is final.
            channel = await Subscribe(gatt, cancellation).ConfigureAwait(false) ?? throw new RadioException(LinkStatusCode.CONNECT_ERROR, "dc_bt/pairing_lost");
        }

        await channel.Initialize(cancellation).ConfigureAwait(false);
        // The profile follows the kind of channel, which Subscribe chose by the service found.
        return new(channel is Dccp2Channel ? DccpDataLinkProfile.Dccp2(channel, ConnectionKinds.LowEnergy) : DccpDataLinkProfile.Dccp1(channel, ConnectionKinds.LowEnergy));
    }

    /// <summary>None when the dive computer wants to be paired first.</summary>
    private async Task<GattChannel?> Subscribe(IGattLink gatt, CancellationToken cancellation)
    {
        // Notifications are subscribed to on the speaking service. The taking one matters only to
        // the first generation, where it may be another; Dccp2Channel uses one service for both.
        var (speaking, taking) = DiveComputerService.Choose(await gatt.DiscoverServices(cancellation).ConfigureAwait(false), DiveComputerService.All);
        // Only a refusal gives null and leads to pairing. An exception ends the attempt.
        if (!await gatt.Subscribe(speaking.UUID, speaking.Notifies, cancellation).ConfigureAwait(false)) return null;
        return speaking == DiveComputerService.Dccp2 ? new Dccp2Channel(gatt) : new Dccp1Channel(gatt, speaking, taking, _limits);
    }

    private static async Task<DeviceResponse<string>> ReadSerialNumber(IDeviceDataLink link)
    {
        // Lives for this one question. ConnectToDevice makes the lasting communicator afterwards,
        // on the same link.
        using var communicator = new LoopbusCommunicator(link, supportedCommands: null, SetTimeStyle.NoTimezone, DiveComputerAddress);
        return await communicator.GetSerialNumberAsync();
    }
}
