/*
 * Leads an older dive computer through the steps of connecting, each started by a callback of the
 * hardware interface. Initialize registers the callbacks and so comes first; it then scans, or
 * connects at once to a known computer. For Low Energy the steps are ConnectTo, Check, Subscribe
 * and Connect, with the services and the chunker kept in fields from one step to the next. A
 * classic device goes from ConnectTo to Connect as soon as its serial port is open. End undoes the
 * connection, whether the device or the caller ended it.
 */
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>The Bluetooth link to an older dive computer, over its transfer service or its serial port. It lives on the main thread.</summary>
public sealed class BluetoothConnection(BtleHardwareInterface bluetoothLeHardware) : IBluetoothConnection
{
    private const int RequestedMtu = 80;

    /// <summary>None unless a Low Energy device is connected.</summary>
    private BluetoothLEChunker? _chunker;

    /// <summary>The service by which the device is spoken with, and the one that is written to.</summary>
    private (DiveComputerService Speaking, DiveComputerService Taking) _services;
    /// <summary>
    /// Set by Connect and cleared by End, so that DeviceConnected and DeviceDisconnected are raised
    /// in turn, however often the hardware reports either.
    /// </summary>
    private bool _connected;

    public event Action? DeviceConnected;
    public event Action? DeviceDisconnected;
    public event Action<DeviceDiscoveredEvent>? DeviceDiscovered;
    public event Action<byte[]>? DataReceived;
    public event Action<LinkStatusInfoEventArgs>? LinkStatusInfo;
    public event Action<LinkStatusErrorEventArgs>? LinkStatusError;
    public event Action? OnBluetoothFailedInitialization;

    public ConnectionState BluetoothState { get; private set; }

    public string FoundDeviceAddress { get; private set; } = "";

    public void Initialize(DiveComputer? dc)
    {
        var receiver = new BluetoothDeviceScript
        {
            InitializedCompleteAction = () =>
            {
                if (dc is null) Scan();
                else ConnectTo(dc.BluetoothID);
            },
            DiscoveredPeripheralAction = (address, name, service) => DeviceDiscovered.Raise(new(address, name, service ?? "")),
            OnBtleServicesDiscoveredAction = Check,
            OnMTUChangedAction = (mtu, _) => Subscribe(mtu),
            DidConnectRFCOMM = _ => Connect(ConnectionState.ConnectedClassic),
            OnBulkDataAction = bytes => DataReceived.Raise(bytes),
            ConnectedDisconnectPeripheralAction = _ => End(),
            MissingPeripheralAction = text => LinkStatusError.Raise(new(LinkStatusCode.SCAN_FOUND_NO_DEVICES_ERROR, text)),
            ErrorAction = TellError,
        };
        // Looks the chunker up at each call, so a report that arrives after End is dropped.
        receiver.OnMessageSent += isTaken => _chunker?.OnMessageSent(isTaken);
        bluetoothLeHardware.EnableLogging(true);
        bluetoothLeHardware.Initialize(receiver);
    }

    public void ConnectTo(string address)
    {
        BluetoothState = ConnectionState.Connecting;
        bluetoothLeHardware.StopScan();
        // Subscribe needs the address later, so it is kept before the connection is begun.
        FoundDeviceAddress = address;
        LinkStatusInfo.Raise(new("115,Scan found dive computer."));
        bluetoothLeHardware.ConnectToPeripheral(address);
    }

    public void Disconnect(Action? onSuccess = null)
    {
        // Comes before the hardware is shut down: DeviceDisconnected is raised now, and a
        // disconnection reported during the shutdown finds nothing left to end. If no connection
        // had come about, only onSuccess is called.
        End();
        bluetoothLeHardware.DeInitialize(() => onSuccess.Raise());
    }

    public void Send(byte[] bytes)
    {
        // Classic devices take the bytes as they are, Low Energy ones through the chunker. Without
        // a chunker, before Subscribe or after End, the bytes are dropped without an error.
        if (BluetoothState == ConnectionState.ConnectedClassic) bluetoothLeHardware.Send(bytes);
        else _chunker?.Send(bytes);
    }

    public void ChangeBTLEPriority(LEPriority priority)
    {
        if (BluetoothState == ConnectionState.ConnectedLE) bluetoothLeHardware.ChangePriority(priority);
    }

    public void EnableLogging(bool enable) => bluetoothLeHardware.EnableLogging(enable);

    private void Scan()
    {
        BluetoothState = ConnectionState.Discovering;
        LinkStatusInfo.Raise(new("110,Scanning for dive computer..."));
        bluetoothLeHardware.ScanForPeripherals();
    }

    /// <summary>Whether the device is one that can be spoken with. Those of the second generation speak otherwise.</summary>
    private void Check(BTLEServicesDTO found)
    {
        try
        {
            // Aobt is listed first and so preferred. A device with both services is spoken with by
            // Aobt and written to by Dccp1; one with Dccp2 alone ends in CONNECT_ERROR_NO_SERVICE.
            _services = DiveComputerService.Choose(
                [.. found.Services.Select(service => new BluetoothService(service.Service, service.Characteristics))], [DiveComputerService.Aobt, DiveComputerService.Dccp1]);
        }
        catch (RadioException ex)
        {
            LinkStatusError.Raise(new(ex.Code, ex.Code switch
            {
                LinkStatusCode.CONNECT_ERROR_NO_SERVICE => "No service found",
                LinkStatusCode.CONNECT_ERROR_NO_CHARACTERISTIC => "No characteristic found",
                _ => ex.Message,
            }));
            // Without the MTU request no further callback leads on to Subscribe, so the device is
            // never told of as connected.
            return;
        }

        bluetoothLeHardware.ChangeMTU(RequestedMtu);
    }

    private void Subscribe(int mtu)
    {
        var (speaking, taking) = _services;
        // Uses the MTU that was reported, which may differ from the one requested. The chunker has
        // to exist before the subscription, as Receive drops frames that come without one.
        _chunker = new(frame => bluetoothLeHardware.WriteCharacteristic(taking.UUID, taking.Takes, frame), mtu);
        bluetoothLeHardware.SubscribeCharacteristicWithDeviceAddress(FoundDeviceAddress, speaking.UUID, speaking.Notifies, () => Connect(ConnectionState.ConnectedLE), Receive);
    }

    private void Receive(byte[] frame)
    {
        // One frame may yield no message or several, and DataReceived is raised for each. Classic
        // data doesn't pass here.
        foreach (var message in _chunker?.UnpackReceivedData(frame) ?? []) DataReceived.Raise(message);
    }

    private void Connect(ConnectionState state)
    {
        // The state is set before the events are raised, so a listener that sends from
        // DeviceConnected already gets the right path in Send.
        if (_connected) return;
        (_connected, BluetoothState) = (true, state);
        LinkStatusInfo.Raise(new("106,Loopbus connection to dive computer."));
        DeviceConnected.Raise();
    }

    private void End()
    {
        // Dropped even when not connected, since an attempt may break off between Subscribe and
        // Connect.
        _chunker = null;
        if (!_connected) return;
        // Cleared before the event, so a listener that calls Disconnect from it doesn't raise it
        // again.
        _connected = false;
        DeviceDisconnected.Raise();
    }

    private void TellError(string text)
    {
        // Bluetooth that is switched off is told by its own event only, not as a link error as
        // well.
        if (text == BtleHardwareInterface.NotEnabled)
        {
            OnBluetoothFailedInitialization.Raise();
            return;
        }

        // FromString giving 0 counts as no code, and CONNECT_ERROR takes its place. The text is
        // passed on unchanged either way.
        var code = LinkStatusCodeExtensions.FromString(text) is not 0 and var told ? told : LinkStatusCode.CONNECT_ERROR;
        LinkStatusError.Raise(new(code, text));
    }
}
