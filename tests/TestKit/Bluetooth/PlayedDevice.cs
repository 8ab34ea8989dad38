using System.Globalization;
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.TestKit;

/// <summary>A device as the played BlueZ knows it, with its services once it is connected. Some are dive computers.</summary>
internal sealed class PlayedDevice(ServedObjects objects, string adapter, string address, SimulatedDiveComputer? computer)
{
    private const string Failed = "org.bluez.Error.Failed";
    private const int LongestValue = 512;

    private static readonly TimeSpan ToConnect = TimeSpan.FromMilliseconds(100);
    private static readonly TimeSpan ToResolve = TimeSpan.FromMilliseconds(50);

    /// <summary>Who hears which characteristic. BlueZ keeps that when the device disconnects.</summary>
    private readonly HashSet<(string Listener, string Characteristic)> _notifying = [];
    private readonly Dictionary<string, string[]> _flags = [];
    private PlayedServices? _services;
    private SimulatedChannel? _channel;
    private TaskCompletionSource _cancelled = new();

    public string Path { get; } = $"{adapter}/dev_{address.Replace(':', '_')}";

    /// <summary>Nothing is heard of it, and it can't be connected.</summary>
    public bool IsAway { get; set; }

    public bool IsConnected { get; private set; }

    public DateTime LastHeard { get; private set; }

    private bool IsPaired => computer?.IsPaired ?? false;

    /// <param name="broadcast">What the device tells everybody.</param>
    /// <param name="onlyNews">BlueZ keeps silent about it while it tells nothing new.</param>
    public void Hear(DiscoveredDevice broadcast, bool onlyNews)
    {
        LastHeard = DateTime.UtcNow;
        if (objects.Has(Path))
        {
            if (!onlyNews) objects.Set(Path, BlueZObject.Device, ("RSSI", (short)broadcast.SignalStrength));
            return;
        }

        var properties = new Dictionary<string, VariantValue>
        {
            ["Address"] = address,
            ["Adapter"] = new ObjectPath(adapter),
            ["Alias"] = broadcast.Name ?? address.Replace(':', '-'),
            ["Paired"] = IsPaired,
            ["Connected"] = false,
            ["ServicesResolved"] = false,
            ["RSSI"] = (short)broadcast.SignalStrength,
            ["UUIDs"] = VariantValue.Array(broadcast.ServiceUUID is { } service ? [service.ToLowerInvariant()] : Array.Empty<string>()),
        };
        if (broadcast.Name is { } name) properties["Name"] = name;
        if (broadcast.ManufacturerData is [var low, var high, .. var data])
            properties["ManufacturerData"] = new Dict<ushort, VariantValue> { { (ushort)(low | high << 8), VariantValue.Array(data) } };
        objects.Add(Path, (BlueZObject.Device, properties));
    }

    /// <summary>Nobody listens any more.</summary>
    public void LoseSignal() => objects.Set(Path, BlueZObject.Device, ("RSSI", null));

    public void Forget()
    {
        objects.Remove(Path);
        _notifying.Clear();
        _services = null;
    }

    /// <param name="services">Those of the dive computer if it is one of the first generation.</param>
    /// <param name="mtu">Of this connection.</param>
    public async Task Connect(PlayedServices services, ushort mtu)
    {
        if (IsConnected) return;
        _cancelled = new(TaskCreationOptions.RunContinuationsAsynchronously);
        await Task.WhenAny(_cancelled.Task, Task.Delay(IsAway ? 50 * ToConnect : ToConnect));
        if (_cancelled.Task.IsCompleted) throw new DBusErrorReplyException(Failed, "Cancelled");
        if (IsAway || computer?.RefusesConnection() == true) throw new DBusErrorReplyException(Failed, "le-connection-abort-by-local");
        if (computer is not null)
        {
            _channel = new(computer, mtu);
            _channel.DataReceived += (_, notification) => Notify(notification);
            _channel.DeviceDisconnected += (_, _) => HearEnd();
        }

        IsConnected = true;
        objects.Set(Path, BlueZObject.Device, ("Connected", true), ("RSSI", null));
        _ = Resolve(computer is null ? PlayedServices.Battery : computer.ConnectionProtocol == ConnectionProtocols.DCCP2 ? PlayedServices.Dccp2 : services, mtu);
    }

    /// <summary>Ends attempts to connect it, too.</summary>
    public void Drop()
    {
        _cancelled.TrySetResult();
        if (_channel is not null) _channel.Disconnect();
        else HearEnd();
    }

    /// <summary>Connects it, too.</summary>
    /// <param name="services">Those of the dive computer if it is one of the first generation.</param>
    /// <param name="mtu">Of this connection.</param>
    /// <param name="ask">Gives the agent's answer to a question, or fails.</param>
    public async Task Pair(PlayedServices services, ushort mtu, Func<string, uint?, Task<uint>> ask)
    {
        if (IsPaired) throw new DBusErrorReplyException("org.bluez.Error.AlreadyExists", "Already Exists");
        await Connect(services, mtu);
        if (computer?.Pin is { } pin)
        {
            var number = uint.Parse(pin, CultureInfo.InvariantCulture);
            var answer = computer.ComparesPin ? await ask("RequestConfirmation", number) : await ask("RequestPasskey", null);
            if (answer != number) throw new DBusErrorReplyException("org.bluez.Error.AuthenticationFailed", "Authentication Failed");
        }

        computer?.Pair();
        objects.Set(Path, BlueZObject.Device, ("Paired", true));
    }

    public void DemandPin(string pin, bool compares)
    {
        computer!.DemandPin(pin, compares);
        objects.Set(Path, BlueZObject.Device, ("Paired", false));
    }

    /// <param name="listener">Its name on the bus.</param>
    /// <param name="characteristic">Its path.</param>
    public void Subscribe(string listener, string characteristic)
    {
        if (computer?.Pin is not null) throw new DBusErrorReplyException("org.bluez.Error.NotPermitted", "Not paired");
        if (!_notifying.Add((listener, characteristic))) throw new DBusErrorReplyException("org.bluez.Error.InProgress", "In Progress");
    }

    public void Write(string characteristic, byte[] value, string type)
    {
        if (_channel is null) throw new DBusErrorReplyException(Failed, "Not connected");
        if (value.Length > Math.Min(_channel.MaxBlockSize - 3, LongestValue)) throw new DBusErrorReplyException("org.bluez.Error.InvalidArguments", "Invalid Length");
        if (!_flags[characteristic].Contains(type == "request" ? "write" : "write-without-response")) throw new DBusErrorReplyException("org.bluez.Error.NotSupported", "Not Supported");
        _ = _channel.WriteAsync(value);
    }

    /// <summary>The services are known some time after the connection.</summary>
    private async Task Resolve(PlayedServices services, ushort mtu)
    {
        await Task.Delay(ToResolve);
        if (!IsConnected) return;
        if (services != _services)
        {
            _notifying.Clear();
            _flags.Clear();
            objects.RemoveBelow(Path);
            foreach (var service in services.Characteristics.GroupBy(characteristic => characteristic.Service))
            {
                var place = $"{Path}/service{_flags.Count:X4}";
                objects.Add(place, (BlueZObject.Service, new() { ["UUID"] = service.Key.ToLowerInvariant(), ["Device"] = new ObjectPath(Path), ["Primary"] = true }));
                foreach (var (_, uuid, flags) in service)
                {
                    _flags[$"{place}/char{_flags.Count:X4}"] = flags;
                    objects.Add(_flags.Keys.Last(), (BlueZObject.Characteristic, new() { ["UUID"] = uuid.ToLowerInvariant(), ["Service"] = new ObjectPath(place), ["Flags"] = VariantValue.Array(flags) }));
                }
            }

            _services = services;
        }

        foreach (var characteristic in _flags.Keys) objects.Set(characteristic, BlueZObject.Characteristic, ("MTU", mtu));
        var uuids = services.Characteristics.Select(characteristic => characteristic.Service.ToLowerInvariant()).Distinct().ToArray();
        objects.Set(Path, BlueZObject.Device, ("UUIDs", VariantValue.Array(uuids)), ("ServicesResolved", true));
    }

    private void Notify(byte[] notification)
    {
        var speaking = _flags.Keys.First();
        if (_notifying.Any(subscription => subscription.Characteristic == speaking)) objects.Set(speaking, BlueZObject.Characteristic, ("Value", VariantValue.Array(notification)));
    }

    private void HearEnd()
    {
        if (!IsConnected) return;
        (IsConnected, _channel) = (false, null);
        objects.Set(Path, BlueZObject.Device, ("ServicesResolved", false), ("Connected", false));
    }
}
