/*
 * Turns requests such as scanning, connecting and writing into asynchronous work on IBluetooth,
 * and answers with text messages to the current receiver. Requests start their work through Do
 * without waiting for it, so results and failures come back through Tell, which queues them on the
 * EventProcessor. Initialize comes first, as it sets the receiver and hooks the search events.
 * Connecting then fills _services for Low Energy or _line for Classic, on which subscribing,
 * writing and MTU changes rely. DeInitialize ends the search and the link and reports when that is
 * done.
 */
using System.Globalization;
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>
/// The Bluetooth plug-in of <see cref="BluetoothConnection"/>. It does on <see cref="IBluetooth"/> what it is asked to, and
/// tells a <see cref="BluetoothDeviceScript"/> what comes of it. It holds one link.
/// </summary>
/// <param name="kind">Classic or Low Energy, as <see cref="ConnectionKinds"/> has them.</param>
public sealed class BtleHardwareInterface(IBluetooth bluetooth, int kind) : IDisposable
{
    internal const string NotEnabled = "Bluetooth LE Not Enabled";

    private readonly Turns _writes = new();
    private BluetoothDeviceScript _receiver = new();
    /// <summary>
    /// Replaced at each connection attempt. Its token also covers service discovery, subscribing
    /// and pairing, so they share one time limit.
    /// </summary>
    private CancellationTokenSource _attempt = new();
    private IGattLink? _services;
    private ISerialLine? _line;
    private bool _isInUse;
    private bool _isLogging;

    /// <param name="receiver">Takes the place of the one before.</param>
    internal void Initialize(BluetoothDeviceScript receiver)
    {
        (_receiver, _isInUse) = (receiver, true);
        // A device may be heard before its name is known, and TellOfDevice skips it then; an
        // update gives it another chance. The receiver drops repeats by address.
        bluetooth.Discovered += TellOfDevice;
        bluetooth.Updated += TellOfDevice;
        Tell(script => script.Initialized(""));
    }

    /// <summary>Ends the search and the link, or the attempt to make one.</summary>
    /// <param name="deinitialized">The device is free.</param>
    internal void DeInitialize(Action deinitialized)
    {
        (_receiver.DeinitializedAction, _isInUse) = (deinitialized, false);
        bluetooth.Discovered -= TellOfDevice;
        bluetooth.Updated -= TellOfDevice;
        // _isInUse is already false here, so the cancellation this causes ends silently in Do
        // instead of being told as an error.
        _attempt.Cancel();
        _ = Do(async () =>
        {
            // The finally tells the receiver even when stopping the scan or disconnecting throws,
            // as whoever waits for the device to be free would otherwise wait on.
            try
            {
                await bluetooth.StopScan();
                await Disconnect();
            }
            finally
            {
                Tell(script => script.DeInitialized(""));
            }
        });
    }

    internal void ScanForPeripherals() => _ = Do(() => bluetooth.Scan(kind));

    internal void StopScan() => _ = Do(bluetooth.StopScan);

    internal void ConnectToPeripheral(string address) => _ = Do(async () =>
    {
        // The time runs from here. For a serial line it limits the connecting alone; reading goes
        // on without the token.
        _attempt = new(DeviceConnectorAdaptor.TimeToConnect, MachinePorts.Clock);
        if (kind == ConnectionKinds.Classic) await ConnectSerialLine(address);
        else await ConnectServices(address);
    });

    internal void SubscribeCharacteristicWithDeviceAddress(string address, string service, string characteristic, Action onSubscribed, Action<byte[]> onValue)
    {
        // Registered before the device is asked, so that the confirmation and the first values
        // find their callbacks.
        _receiver.Subscribe(address, characteristic, onSubscribed, onValue);
        _ = Do(async () =>
        {
            if (_services is not { } link) return;
            // A refusal is taken for a missing pairing: pair, then try once more. A second refusal
            // throws, and Do then drops the link and tells the error.
            if (!await link.Subscribe(service, characteristic, _attempt.Token))
            {
                await bluetooth.Pair(address, _attempt.Token);
                if (!await link.Subscribe(service, characteristic, _attempt.Token)) throw new RadioException(LinkStatusCode.CONNECT_ERROR, "dc_bt/pairing_lost");
            }

            Tell(script => script.DidUpdateNotificationStateForCharacteristic(Join(address, characteristic)));
        });
    }

    internal void WriteCharacteristic(string service, string characteristic, byte[] data) => _ = Do(async () =>
    {
        Log("writes", data);
        // 0 means that the value was taken. A missing link counts as not taken, so that a sender
        // that waits for this answer before its next frame still gets one.
        var isTaken = _services is { } link && await link.Write(service, characteristic, data) == 0;
        Tell(script => script.OnWrittenSuccess(isTaken ? "true" : "false"));
    });

    /// <summary>Writes to the serial line.</summary>
    internal void Send(byte[] bytes) => _ = Do(() => _writes.Take(async () =>
    {
        Log("sends", bytes);
        if (_line is { } line) await line.Write(bytes);
    }));

    internal void ChangeMTU(int mtu) => _ = Do(async () =>
    {
        if (_services is not { } link) return;
        // A link that doesn't negotiate tells the MTU it has. With 247 the message is "247~0",
        // which the receiver splits into MTU and status.
        var agreed = link.NegotiatesMtu ? await link.RequestMtu(mtu) : link.Mtu;
        Tell(script => script.OnMTUChanged(Join(agreed.ToString(CultureInfo.InvariantCulture), "0")));
    });

    internal void ChangePriority(LEPriority priority) => _ = Do(async () =>
    {
        if (_services is { } link) await link.RequestPriority(priority);
    });

    internal void EnableLogging(bool enable) => _isLogging = enable;

    public void Dispose() => _attempt.Dispose();

    private static string Join(params string[] fields) => string.Join(BluetoothDeviceScript.DELIMITER, fields);

    /// <summary>Leaves out devices that aren't heard, which can't be connected, and those that haven't told their name yet.</summary>
    private void TellOfDevice(BluetoothDevice device)
    {
        if (device is not { Name: { } name, SignalStrength: not 0 }) return;
        string[] service = DiveComputerService.GetBroadcast(device.Services) is { } known ? [known.UUID] : [];
        // A '~' in the name would shift the fields: "Pro~2" would arrive as name "Pro" and service
        // "2". It is sent as "Pro-2".
        Tell(script => script.DiscoveredPeripheral(Join([device.Address, name.Replace(BluetoothDeviceScript.DELIMITER, '-'), .. service])));
    }

    private async Task ConnectSerialLine(string address)
    {
        var line = await bluetooth.ConnectSerialLine(address, _attempt.Token);
        _line = line;
        Tell(script => script.ConnectedRFCOMM(address));
        // An empty read ends the loop. The variable is new in each round, so a queued message
        // refers to the array of its own round.
        while (await line.Read() is { Length: > 0 } bytes)
        {
            Log("hears", bytes);
            Tell(script => script.OnBluetoothData(Convert.ToBase64String(bytes)));
        }

        await TellEnd(line);
    }

    private async Task ConnectServices(string address)
    {
        var link = await bluetooth.Connect(address, _attempt.Token);
        _services = link;
        link.Notified += (characteristic, value) =>
        {
            Log("hears", value);
            // Base64 has no '~', so the value can't split into further fields.
            Tell(script => script.DidUpdateValueForCharacteristic(Join(address, characteristic, Convert.ToBase64String(value))));
        };
        var found = await link.DiscoverServices(_attempt.Token);
        Tell(script => script.OnBtleServicesDiscovered(new BTLEServicesDTO(address, [.. found.Select(service => new ServiceDTO(service.Uuid, service.Characteristics))]).ToJson()));
        await TellEnd(link);
    }

    private async Task TellEnd(IBluetoothLink link)
    {
        await link.Ended;
        Tell(script => script.DisconnectedPeripheral(link.Address));
    }

    private async Task Disconnect()
    {
        if (_services is { } services) await services.Disconnect();
        if (_line is { } line) await line.Disconnect();
        (_services, _line) = (null, null);
    }

    private void Log(string what, byte[] bytes)
    {
        if (_isLogging) Logger.Debug($"BtleHardwareInterface {what} {bytes.ToHexString()}");
    }

    private void Tell(Action<BluetoothDeviceScript> message)
    {
        // Read now and not when the event runs, so that a message meant for one receiver can't
        // reach the next one that Initialize sets.
        var receiver = _receiver;
        EventProcessor.instance.QueueEvent(() => message(receiver));
    }

    /// <summary>What fails is told once, unless nobody wants it any more, and leaves nothing connected.</summary>
    private async Task Do(Func<Task> work)
    {
        try
        {
            await work();
        }
        catch (Exception ex)
        {
            await Disconnect();
            if (!_isInUse) return;
            // The link is dropped before the failure is told. A cancellation can be told as a
            // timeout here, because one caused by DeInitialize finds _isInUse false and has
            // returned above.
            Tell(ex switch
            {
                RadioException { Code: LinkStatusCode.BT_CONNECT_FAIL_MISSING_PERIPHERAL } => script => script.MissingPeripheral(ex.Message),
                RadioException { Code: LinkStatusCode.NO_BLUETOOTH_RADIO or ConnectDeviceResult.BLUETOOTH_NOT_ENABLED } => script => script.Error(NotEnabled),
                OperationCanceledException => script => script.Error(LocalizeHelper.Get("dc_bt/timeout_exceeded")),
                _ => script => script.Error(ex.Message),
            });
        }
    }
}
