using System.Globalization;
using System.Runtime.InteropServices;
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.TestKit;

/// <summary>A device as the played BlueZ knows it, with its services once it is connected. Some are dive computers.</summary>
internal sealed class PlayedDevice(ServedObjects objects, string adapter, string address, SimulatedComputers computers)
{
    private const string Failed = "org.bluez.Error.Failed";
    private const int LongestMtu = 517;

    private static readonly TimeSpan ToConnect = TimeSpan.FromMilliseconds(100);
    private static readonly TimeSpan ToResolve = TimeSpan.FromMilliseconds(50);

    /// <summary>Who hears which characteristic. BlueZ keeps that when the device disconnects.</summary>
    private readonly HashSet<(string Listener, string Characteristic)> _notifying = [];

    /// <summary>The services and characteristics, by path.</summary>
    private readonly Dictionary<string, (string Service, string Characteristic)> _places = [];
    private readonly SimulatedDiveComputer? _computer = computers.Find(address);
    private SimulatedServices? _services;
    private IBluetoothLink? _link;
    private TaskCompletionSource _cancelled = new();

    public string Path { get; } = $"{adapter}/dev_{address.Replace(':', '_')}";

    /// <summary>Nothing is heard of it, and it can't be connected.</summary>
    public bool IsAway { get; set; }

    public bool RefusesOnce { get; set; }

    public bool IsConnected { get; private set; }

    public DateTime LastHeard { get; private set; }

    /// <summary>Whether BlueZ has the key of a pairing, which the device may have forgotten.</summary>
    public bool IsBonded { get; private set; } = computers.Find(address)?.IsPaired ?? false;

    /// <param name="broadcast">What the device tells everybody.</param>
    /// <param name="onlyNews">BlueZ keeps silent about it while it tells nothing new.</param>
    public void Hear(BluetoothDevice broadcast, bool onlyNews)
    {
        LastHeard = DateTime.UtcNow;
        if (objects.Has(Path))
        {
            if (onlyNews) return;
            (string, VariantValue?)[] heard = broadcast.Name is { } told ? [("Name", told)] : [];
            objects.Set(Path, BlueZObject.Device, [("RSSI", (short)broadcast.SignalStrength), .. heard]);
            return;
        }

        var properties = new Dictionary<string, VariantValue>
        {
            ["Address"] = address,
            ["Adapter"] = new ObjectPath(adapter),
            ["Alias"] = broadcast.Name ?? address.Replace(':', '-'),
            ["Paired"] = IsBonded,
            ["Connected"] = false,
            ["ServicesResolved"] = false,
            ["RSSI"] = (short)broadcast.SignalStrength,
            ["UUIDs"] = VariantValue.Array(broadcast.Services.ToArray()),
        };
        if (broadcast.IsClassic) properties["Class"] = 0x704u;
        if (broadcast.Name is { } name) properties["Name"] = name;
        if (broadcast.ManufacturerData is [var low, var high, .. var data])
            properties["ManufacturerData"] = new Dict<ushort, VariantValue> { { (ushort)(low | high << 8), VariantValue.Array(data) } };
        objects.Add(Path, (BlueZObject.Device, properties));
    }

    /// <summary>Removes the signal strength once nobody searches any more.</summary>
    public void LoseSignal() => objects.Set(Path, BlueZObject.Device, ("RSSI", null));

    public void Forget()
    {
        objects.Remove(Path);
        _notifying.Clear();
        _services = null;
    }

    public void Bond()
    {
        IsBonded = true;
        _computer?.Pair();
        objects.Set(Path, BlueZObject.Device, ("Paired", true));
    }

    public void LoseBond()
    {
        IsBonded = false;
        Drop();
        Forget();
    }

    /// <summary>Ends when the device's services are known.</summary>
    public async Task Connect()
    {
        if (IsConnected) return;
        await ReachOut("le-connection-abort-by-local");
        if (_computer?.ConnectionKind == ConnectionKinds.Classic) throw new DBusErrorReplyException(Failed, "br-connection-profile-unavailable");
        var link = computers.Connect(address);
        await link.RequestMtu(LongestMtu);
        link.Notified += (_, notification) => Notify(notification);
        Begin(link);
        await Resolve(link);
    }

    /// <summary>The end of a new serial line that is for whoever asked for it.</summary>
    public async Task<SafeHandle> ConnectSerialPort()
    {
        await ReachOut("br-connection-canceled");
        if (_computer is null or { ConnectionKind: ConnectionKinds.LowEnergy }) throw new DBusErrorReplyException(Failed, "br-connection-profile-unavailable");
        if (_computer.Pin is not null) throw new DBusErrorReplyException(Failed, "br-connection-key-missing");
        var port = await PlayedSerialPort.Open();
        var line = new SimulatedSerialLine(_computer);
        Begin(line);
        _ = port.Carry(line);
        return port.Other.SafeHandle;
    }

    /// <summary>Disconnects the device because a program asks for it, and ends attempts to connect it.</summary>
    public async Task HangUp(TimeSpan time)
    {
        _cancelled.TrySetResult();
        if (IsConnected) await Task.Delay(time);
        Drop();
    }

    public void Drop()
    {
        _cancelled.TrySetResult();
        _link?.Disconnect();
        HearEnd();
    }

    /// <summary>Connects the device and pairs it.</summary>
    /// <param name="ask">Gives the agent's answer to a question, or fails.</param>
    public async Task Pair(Func<string, uint?, Task<uint>> ask)
    {
        // BlueZ now wants the keys of classic Bluetooth, too.
        if (IsBonded) throw new DBusErrorReplyException("org.bluez.Error.ConnectionAttemptFailed", "Page Timeout");
        if (_computer?.ConnectionKind == ConnectionKinds.Classic) await ReachOut("br-connection-canceled");
        else await Connect();
        await Exchange(ask);
    }

    public void DemandPin(string pin, bool compares) => _computer!.DemandPin(pin, compares);

    /// <summary>A subscription that was kept is as good as a new one.</summary>
    /// <param name="listener">Its name on the bus.</param>
    /// <param name="characteristic">Its path.</param>
    /// <param name="ask">Gives the answer of the agent that was there first.</param>
    public async Task Subscribe(string listener, string characteristic, Func<string, uint?, Task<uint>> ask)
    {
        var (service, uuid) = _places[characteristic];
        if (_link is not SimulatedGattLink gatt) throw new DBusErrorReplyException(Failed, "Not connected");
        try
        {
            // The device wants the characteristic encrypted.
            if (_computer?.Pin is not null) await Exchange(ask);
        }
        catch (DBusErrorReplyException)
        {
            Drop();
            throw new DBusErrorReplyException(Failed, "Operation failed with ATT error: 0x0e");
        }

        await gatt.Subscribe(service, uuid, CancellationToken.None);
        _notifying.Add((listener, characteristic));
    }

    public async Task Write(string characteristic, byte[] value, string type)
    {
        var (service, uuid) = _places[characteristic];
        if (!_services!.Allow(uuid, type == "request" ? "write" : "write-without-response")) throw new DBusErrorReplyException("org.bluez.Error.NotSupported", "Not Supported");
        if (_link is not SimulatedGattLink gatt || await gatt.Write(service, uuid, value) != 0) throw new DBusErrorReplyException(Failed, "Not taken");
    }

    /// <summary>Makes the keys of a pairing.</summary>
    private async Task Exchange(Func<string, uint?, Task<uint>> ask)
    {
        if (_computer?.Pin is { } pin)
        {
            var number = uint.Parse(pin, CultureInfo.InvariantCulture);
            var answer = _computer.ComparesPin ? ask("RequestConfirmation", number) : ask("RequestPasskey", null);
            // The link may drop while the diver types.
            if (await Task.WhenAny(answer, _cancelled.Task) != answer) throw new DBusErrorReplyException("org.bluez.Error.AuthenticationCanceled", "Authentication Canceled");
            if (await answer != number) throw new DBusErrorReplyException("org.bluez.Error.AuthenticationFailed", "Authentication Failed");
        }

        Bond();
    }

    /// <param name="refusal">For whatever reason the device isn't reached.</param>
    private async Task ReachOut(string refusal)
    {
        _cancelled = new(TaskCreationOptions.RunContinuationsAsynchronously);
        await Task.WhenAny(_cancelled.Task, Task.Delay(IsAway ? 50 * ToConnect : ToConnect));
        if (_cancelled.Task.IsCompleted) throw new DBusErrorReplyException(Failed, "Cancelled");
        var hasForgotten = IsBonded && _computer is { Pin: not null };
        if (IsAway || hasForgotten || RefusesOnce || _computer?.RefusesConnection() == true)
        {
            RefusesOnce = false;
            throw new DBusErrorReplyException(Failed, refusal);
        }
    }

    private void Begin(IBluetoothLink link)
    {
        (_link, IsConnected) = (link, true);
        // BlueZ may forget to tell of it. Now it asks the device for its name.
        objects.SetInSilence(Path, BlueZObject.Device, "Connected", true);
        objects.Set(Path, BlueZObject.Device, ("Name", $"Dive computer {address[^5..]}"), ("RSSI", null));
        _ = link.Ended.ContinueWith(_ => HearEnd(), TaskScheduler.Default);
    }

    private async Task Resolve(SimulatedGattLink link)
    {
        await Task.Delay(ToResolve);
        if (!IsConnected) return;
        if (link.Services != _services)
        {
            _services = link.Services;
            _notifying.Clear();
            _places.Clear();
            objects.RemoveBelow(Path);
            foreach (var service in _services.Characteristics.GroupBy(characteristic => characteristic.Service))
            {
                var place = $"{Path}/service{_places.Count:X4}";
                objects.Add(place, (BlueZObject.Service, new() { ["UUID"] = service.Key.ToLowerInvariant(), ["Device"] = new ObjectPath(Path), ["Primary"] = true }));
                foreach (var (_, uuid, flags) in service)
                {
                    _places[$"{place}/char{_places.Count:X4}"] = (service.Key, uuid);
                    objects.Add(_places.Keys.Last(), (BlueZObject.Characteristic, new()
                    {
                        ["UUID"] = uuid.ToLowerInvariant(), ["Service"] = new ObjectPath(place), ["Flags"] = VariantValue.Array(flags),
                    }));
                }
            }
        }

        foreach (var characteristic in _places.Keys) objects.Set(characteristic, BlueZObject.Characteristic, ("MTU", (ushort)link.Mtu));
        var uuids = _services.Describe().Select(service => service.Uuid).ToArray();
        objects.Set(Path, BlueZObject.Device, ("UUIDs", VariantValue.Array(uuids)), ("ServicesResolved", true));
    }

    private void Notify(byte[] notification)
    {
        var speaking = _places.Keys.First();
        if (_notifying.Any(subscription => subscription.Characteristic == speaking)) objects.Set(speaking, BlueZObject.Characteristic, ("Value", VariantValue.Array(notification)));
    }

    private void HearEnd()
    {
        if (!IsConnected) return;
        (IsConnected, _link) = (false, null);
        objects.Set(Path, BlueZObject.Device, ("ServicesResolved", false), ("Connected", false));
    }
}
