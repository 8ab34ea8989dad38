/*
 * Plays one remote device as an object on the bus. Hear publishes it, Connect or ConnectSerialPort
 * reaches out for it, and Begin takes up the new link. For a GATT link, Resolve then adds the
 * services in the background, and Subscribe and Write need the places it fills. Links end through
 * Drop, which completes _end to wake those waiting on it, then clears the link. Manner decides
 * which step is slow, refused or broken off, and a demanded pairing can hold up Subscribe and
 * Write.
 */
using System.Runtime.InteropServices;
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.TestKit;

/// <summary>A device as the played BlueZ knows it, with its services once it is connected. Some are dive computers.</summary>
internal sealed partial class PlayedDevice(ServedObjects objects, PlayedAgents agents, PlayedPace pace, string adapter, string address, SimulatedComputers computers)
{
    private const string Failed = "org.bluez.Error.Failed";
    private const string Refusal = "le-connection-abort-by-local";
    private const int LongestMtu = 517;
    private const int FaintSignal = -90;

    /// <summary>Who hears which characteristic. BlueZ keeps that when the device disconnects.</summary>
    private readonly HashSet<(string Listener, string Characteristic)> _notifying = [];

    /// <summary>The services and characteristics, by path.</summary>
    private readonly Dictionary<string, (string Service, string Characteristic)> _places = [];
    /// <summary>
    /// Null when the address belongs to no simulated dive computer.
    /// </summary>
    private readonly SimulatedDiveComputer? _computer = computers.Find(address);
    private SimulatedServices? _services;
    private IBluetoothLink? _link;
    private bool _isConnecting;
    private int _brokenLinks;

    /// <summary>Ends with the link, or with the attempt to make one.</summary>
    private TaskCompletionSource _end = new();

    /// <summary>
    /// Colons aren't allowed in D-Bus paths, hence the underscores.
    /// </summary>
    public string Path { get; } = $"{adapter}/dev_{address.Replace(':', '_')}";

    public PlayedManner Manner { get; set; }

    public bool RefusesOnce { get; set; }

    public bool IsConnected { get; private set; }

    /// <summary>
    /// Stands still during a link, because Hear ignores a connected device. After a long link an
    /// unpaired device can therefore be forgotten at the next look.
    /// </summary>
    public DateTime LastHeard { get; private set; }

    /// <param name="broadcast">What the device tells everybody.</param>
    /// <param name="onlyNews">BlueZ keeps silent about it while it tells nothing new.</param>
    public void Hear(BluetoothDevice broadcast, bool onlyNews)
    {
        if (Manner == PlayedManner.Away || IsConnected) return;
        // Set before the silent return below, so that a device with nothing new to tell still
        // counts as heard and isn't forgotten.
        LastHeard = DateTime.UtcNow;
        var signal = (short)(Manner == PlayedManner.Far ? FaintSignal : broadcast.SignalStrength);
        if (objects.Has(Path))
        {
            if (onlyNews) return;
            (string, VariantValue?)[] heard = broadcast.Name is { } told ? [("Name", told)] : [];
            objects.Set(Path, BlueZObject.Device, [("RSSI", signal), .. heard]);
            return;
        }

        // Without a broadcast name, Alias falls back to the address with dashes and Name is left
        // out.
        var properties = new Dictionary<string, VariantValue>
        {
            ["Address"] = address,
            ["Adapter"] = new ObjectPath(adapter),
            ["Alias"] = broadcast.Name ?? address.Replace(':', '-'),
            ["Paired"] = IsBonded,
            ["Connected"] = false,
            ["ServicesResolved"] = false,
            ["RSSI"] = signal,
            ["UUIDs"] = VariantValue.Array(broadcast.Services.ToArray()),
        };
        if (broadcast.IsClassic) properties["Class"] = 0x704u;
        if (broadcast.Name is { } name) properties["Name"] = name;
        // The first two bytes are the key, low byte first: 0x34, 0x12 gives 0x1234. The rest is
        // the value. Fewer than two bytes give no property.
        if (broadcast.ManufacturerData is [var low, var high, .. var data])
            properties["ManufacturerData"] = new Dict<ushort, VariantValue> { { (ushort)(low | high << 8), VariantValue.Array(data) } };
        objects.Add(Path, (BlueZObject.Device, properties));
    }

    /// <summary>Removes the signal strength once nobody searches any more.</summary>
    public void LoseSignal() => objects.Set(Path, BlueZObject.Device, ("RSSI", null));

    /// <summary>
    /// With _services null, the next Resolve builds the service objects anew, even for the same
    /// services.
    /// </summary>
    public void Forget()
    {
        objects.Remove(Path);
        _notifying.Clear();
        _services = null;
    }

    /// <summary>Ends before any service is known.</summary>
    public async Task Connect()
    {
        if (IsConnected) return;
        await ReachOut();
        if (_computer?.ConnectionKind == ConnectionKinds.Classic) throw new DBusErrorReplyException(Failed, "br-connection-profile-unavailable");
        // A device that has lost the key this side still holds gets no usable link, only one that
        // soon breaks.
        if (Manner == PlayedManner.Far || HasForgotten)
        {
            await BreakOff();
            return;
        }

        var link = computers.Connect(address);
        await link.RequestMtu(LongestMtu);
        link.Notified += (_, notification) => Notify(notification);
        Begin(link);
        objects.Set(Path, BlueZObject.Device, ("Connected", true));
        await pace.Pause(0.2);
        // Not awaited: the caller has its answer first, and must wait for ServicesResolved before
        // it uses a characteristic.
        _ = Resolve(link);
        if (_demand?.AsksAfter is { } seconds) _ = AskByItself(seconds);
    }

    /// <summary>The end of a new serial line that is for whoever asked for it.</summary>
    public async Task<SafeHandle> ConnectSerialPort()
    {
        await ReachOut();
        if (_computer is null or { ConnectionKind: ConnectionKinds.LowEnergy }) throw new DBusErrorReplyException(Failed, "br-connection-profile-unavailable");
        // Unlike Subscribe, this doesn't start a pairing. The program has to pair first.
        if (_computer.Pin is not null) throw new DBusErrorReplyException(Failed, "br-connection-key-missing");
        var port = await PlayedSerialPort.Open();
        var line = new SimulatedSerialLine(_computer);
        // BlueZ may forget to tell of it.
        Begin(line);
        _ = port.Carry(line);
        return port.Other.SafeHandle;
    }

    /// <summary>Disconnects the device because a program asks for it, and ends attempts to connect it.</summary>
    public async Task HangUp()
    {
        if (!IsConnected)
        {
            // Wakes a ReachOut under way, which then fails as canceled.
            _end.TrySetResult();
            return;
        }

        await Task.WhenAny(_end.Task, pace.Pause(2.3));
        // Not awaited, so the program normally has its answer before it hears that the link is
        // gone.
        _ = DropSoon(0.2);
    }

    public void Drop()
    {
        // Completed first, so that open questions and waits end with the link. Calling Drop again
        // does no harm: the result is set once, and HearEnd returns when nothing is connected.
        _end.TrySetResult();
        _link?.Disconnect();
        HearEnd();
    }

    /// <summary>A subscription that was kept is as good as a new one.</summary>
    /// <param name="listener">Its name on the bus.</param>
    /// <param name="characteristic">Its path.</param>
    public async Task Subscribe(string listener, string characteristic)
    {
        var (service, uuid) = _places[characteristic];
        // A wanted PIN is enough to need pairing here, whereas Write asks for it only when the
        // demand is for writing.
        if (_computer?.Pin is not null) await Unlock();
        var gatt = await Speak();
        await gatt.Subscribe(service, uuid, CancellationToken.None);
        _notifying.Add((listener, characteristic));
    }

    public async Task Write(string characteristic, byte[] value, string type)
    {
        var (service, uuid) = _places[characteristic];
        // The characteristic's flags must name the kind of write that was asked for, before any
        // pairing starts.
        if (!_services!.Allow(uuid, type == "request" ? "write" : "write-without-response")) throw new DBusErrorReplyException("org.bluez.Error.NotSupported", "Not Supported");
        if (_demand is { IsForWriting: true }) await Unlock();
        var gatt = await Speak();
        if (await gatt.Write(service, uuid, value) != 0) throw new DBusErrorReplyException(Failed, "Not taken");
    }

    private static DBusErrorReplyException LinkLost() => new(Failed, "Operation failed with ATT error: 0x0e");

    private async Task ReachOut()
    {
        // Also when the program that asked for it has gone.
        if (_isConnecting) throw new DBusErrorReplyException(Failed, "Operation already in progress");
        _isConnecting = true;
        // Each attempt gets a fresh one, or the end of the last link would cancel it at once.
        // Waiters continue asynchronously, not inside Drop.
        _end = new(TaskCreationOptions.RunContinuationsAsynchronously);
        try
        {
            await Task.WhenAny(_end.Task, Manner == PlayedManner.Away ? Task.Delay(pace.TimeToReach) : pace.Pause(0.3));
            if (_end.Task.IsCompleted) throw new DBusErrorReplyException(Failed, "br-connection-canceled");
            // RefusesConnection comes last, so the dive computer isn't asked when something else
            // refuses already.
            if (Manner is not (PlayedManner.Away or PlayedManner.Refuses) && !RefusesOnce && _computer?.RefusesConnection() != true) return;
            RefusesOnce = false;
            throw new DBusErrorReplyException(Failed, Refusal);
        }
        finally
        {
            _isConnecting = false;
        }
    }

    /// <summary>There is a link for a moment. Most often its end comes after the answer, once in twenty times before.</summary>
    private async Task BreakOff()
    {
        // _link stays null, so Speak would report a lost link in this moment.
        IsConnected = true;
        objects.Set(Path, BlueZObject.Device, ("Connected", true));
        await pace.Pause(0.2);
        _ = DropSoon(0.1);
        // Counts from 0, so the 1st, 21st and 41st broken links fail the call, and those between
        // answer as if connected.
        if (_brokenLinks++ % 20 == 0) throw new DBusErrorReplyException(Failed, Refusal);
    }

    private async Task DropSoon(double seconds)
    {
        await pace.Pause(seconds);
        Drop();
    }

    private void Begin(IBluetoothLink link)
    {
        (_link, IsConnected) = (link, true);
        // Only noted, not announced. Connect announces it afterwards; a serial line leaves it at
        // that.
        objects.SetInSilence(Path, BlueZObject.Device, "Connected", true);
        // Now BlueZ asks the device for its name.
        objects.Set(Path, BlueZObject.Device, ("Name", $"Dive computer {address[^5..]}"), ("RSSI", null));
        _ = link.Ended.ContinueWith(_ => Drop(), TaskScheduler.Default);
    }

    private async Task Resolve(SimulatedGattLink link)
    {
        await (Manner == PlayedManner.Hangs ? Task.Delay(pace.TimeToAnswer) : pace.Pause(0.5));
        // The link has ended or been replaced during the pause, so its services no longer matter.
        if (_link != link) return;
        // The same services keep their paths and subscriptions. A device that hangs gets none
        // added, yet is reported as resolved below.
        if (link.Services != _services && Manner != PlayedManner.Hangs) AddServices(link.Services);
        foreach (var characteristic in _places.Keys) objects.Set(characteristic, BlueZObject.Characteristic, ("MTU", (ushort)link.Mtu));
        var uuids = _services?.Describe().Select(service => service.Uuid).ToArray() ?? [];
        // Comes last, so that a program waiting for ServicesResolved finds the characteristics and
        // their MTU in place.
        objects.Set(Path, BlueZObject.Device, ("UUIDs", VariantValue.Array(uuids)), ("ServicesResolved", true));
    }

    private void AddServices(SimulatedServices services)
    {
        _services = services;
        // Old subscriptions go, since the same path may now mean another characteristic.
        _notifying.Clear();
        _places.Clear();
        objects.RemoveBelow(Path);
        foreach (var service in services.Characteristics.GroupBy(characteristic => characteristic.Service))
        {
            // Numbered by the characteristics so far. Two services with two and one give
            // service0000 with char0000 and char0001, then service0002 with char0002.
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

    /// <summary>The link, if the device answers.</summary>
    private async Task<SimulatedGattLink> Speak()
    {
        if (Manner == PlayedManner.Hangs)
        {
            await Task.WhenAny(_end.Task, Task.Delay(pace.TimeToAnswer));
            // Clears _link, so the call fails as a lost link after the wait.
            Drop();
        }

        return _link as SimulatedGattLink ?? throw LinkLost();
    }

    private void Notify(byte[] notification)
    {
        // Notifications carry no source here, so they're shown at the first characteristic, and
        // only if somebody has subscribed to that one.
        var speaking = _places.Keys.First();
        if (_notifying.Any(subscription => subscription.Characteristic == speaking)) objects.Set(speaking, BlueZObject.Characteristic, ("Value", VariantValue.Array(notification)));
    }

    private void HearEnd()
    {
        // Lets only the first report of an end through. _places and _notifying stay for the next
        // link.
        if (!IsConnected) return;
        (IsConnected, _link) = (false, null);
        objects.Set(Path, BlueZObject.Device, ("ServicesResolved", false), ("Connected", false));
    }
}
