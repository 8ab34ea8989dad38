using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.TestKit;

/// <summary>
/// Plays BlueZ on a bus, with simulated dive computers in reach of its one adapter. As BlueZ it tells of devices only while
/// somebody searches, soon forgets those that aren't paired, and leaves questions about PINs to the agent of whoever pairs a
/// device. When that is BlueZ itself, or the device, it asks the agent that was there first.
/// </summary>
public sealed class PlayedBlueZ(string busAddress, SimulatedComputers computers) : IPathMethodHandler, IAsyncDisposable
{
    private const string Root = "/org/bluez";
    private const string AdapterPath = Root + "/hci0";

    private static readonly TimeSpan BetweenBroadcasts = TimeSpan.FromMilliseconds(200);
    private static readonly TimeSpan Memory = TimeSpan.FromSeconds(30);

    private readonly ConcurrentDictionary<string, PlayedDevice> _devices = new();

    /// <summary>Paths of the agents, by the names of their owners on the bus.</summary>
    private readonly ConcurrentDictionary<string, string> _agents = new();

    /// <summary>Paths of the profiles by which programs take serial lines, by the programs' names on the bus.</summary>
    private readonly ConcurrentDictionary<string, string> _serialPorts = new();

    /// <summary>Who searches, and how.</summary>
    private readonly ConcurrentDictionary<string, Search> _searches = new();
    private readonly ConcurrentDictionary<string, Search> _filters = new();
    private DBusConnection _connection = new(busAddress);
    private ServedObjects? _objects;
    private Timer? _broadcasts;

    private delegate void WriteAnswer(ref MessageWriter writer);

    public bool HandlesChildPaths => true;

    public string Path => "/";

    public bool IsOn { get; private set; } = true;

    public bool IsSearching => !_searches.IsEmpty;

    /// <summary>Another program was there first with an agent. That one refuses whatever it is asked.</summary>
    public bool HasOtherAgent { get; set; }

    /// <summary>How long BlueZ takes to let go of a device before it answers. Tests that don't care may shorten it.</summary>
    public TimeSpan TimeToHangUp { get; set; } = TimeSpan.FromSeconds(2.5);

    public async Task Start()
    {
        _connection = new(busAddress);
        await _connection.ConnectAsync();
        _objects = new(_connection);
        _objects.Add(Root, ("org.bluez.AgentManager1", []), ("org.bluez.ProfileManager1", []));
        _objects.Add(AdapterPath, (BlueZObject.Adapter, new() { ["Powered"] = IsOn }));
        Remember("headphones", isPaired: false);
        Remember("mouse", isPaired: true);
        _connection.AddMethodHandler(this);
        await _connection.RequestNameAsync("org.bluez", RequestNameOptions.None);
        _broadcasts = new(_ => Broadcast(), null, TimeSpan.Zero, BetweenBroadcasts);
        await LeaveBusThread();
    }

    /// <summary>All links drop.</summary>
    public async Task Stop()
    {
        if (_broadcasts is not null) await _broadcasts.DisposeAsync();
        DropAll();
        _connection.Dispose();
        _devices.Clear();
        _agents.Clear();
        _serialPorts.Clear();
    }

    public void Switch(bool on)
    {
        IsOn = on;
        if (!on) DropAll();
        _objects!.Set(AdapterPath, BlueZObject.Adapter, ("Powered", on));
    }

    public bool IsConnected(string address) => Find(address).IsConnected;

    /// <summary>The device leaves the adapter's reach, or comes back.</summary>
    public void Move(string address, bool away)
    {
        var device = Find(address);
        device.IsAway = away;
        if (away) device.Drop();
    }

    /// <summary>The next attempt to connect the device fails.</summary>
    public void RefuseOnce(string address) => Find(address).RefusesOnce = true;

    /// <summary>The dive computer has forgotten all pairings, and wants a new one. This side remembers.</summary>
    /// <param name="compares">The PIN is to be compared, not typed.</param>
    public void DemandPin(string address, string pin, bool compares) => Find(address).DemandPin(pin, compares);

    /// <summary>A device that nobody here asked for wants to be paired. Answers whether it is.</summary>
    /// <param name="question">What the agent is asked for it.</param>
    public async Task<bool> Intrude(string address, string question)
    {
        var device = Find(address);
        device.Hear(computers.InReach().Single(broadcast => broadcast.Address == address), onlyNews: true);
        try
        {
            await AskFirst(device.Path, question, question == "RequestConfirmation" ? 4711u : null);
            device.Bond();
            return true;
        }
        catch (DBusErrorReplyException)
        {
            return false;
        }
        finally
        {
            await LeaveBusThread();
        }
    }

    public ValueTask DisposeAsync() => new(Stop());

    public ValueTask HandleMethodAsync(MethodContext context)
    {
        context.DisposesAsynchronously = true;
        _ = Handle(context);
        return ValueTask.CompletedTask;
    }

    private static void Reply(MethodContext context, string? signature = null, WriteAnswer? answer = null)
    {
        var writer = context.CreateReplyWriter(signature);
        try
        {
            answer?.Invoke(ref writer);
            context.Reply(writer.CreateMessage());
        }
        finally
        {
            writer.Dispose();
        }
    }

    /// <summary>Goes on elsewhere than on the thread that reads the bus, which the caller might hold up.</summary>
    private static async Task LeaveBusThread() => await Task.Yield();

    private async Task Handle(MethodContext context)
    {
        using var end = context;
        try
        {
            var caller = context.Request.SenderAsString!;
            var path = context.Request.PathAsString!;
            switch (context.Request.MemberAsString)
            {
                case "GetManagedObjects":
                    Reply(context, "a{oa{sa{sv}}}", _objects!.WriteAll);
                    return;
                case "RegisterAgent":
                    if (!_agents.TryAdd(caller, context.Request.GetBodyReader().ReadObjectPathAsString())) throw new DBusErrorReplyException("org.bluez.Error.AlreadyExists", "Already Exists");
                    break;
                case "UnregisterAgent":
                    if (!_agents.TryRemove(caller, out _)) throw new DBusErrorReplyException("org.bluez.Error.DoesNotExist", "Does Not Exist");
                    break;
                case "RegisterProfile":
                    if (!_serialPorts.TryAdd(caller, context.Request.GetBodyReader().ReadObjectPathAsString())) throw new DBusErrorReplyException("org.bluez.Error.AlreadyExists", "Already Exists");
                    break;
                case "SetDiscoveryFilter":
                    var filter = context.Request.GetBodyReader().ReadDictionaryOfStringToVariantValue();
                    _filters[caller] = new(filter.ContainsKey("RSSI"), filter["Transport"].GetString() switch
                    {
                        "bredr" => ConnectionKinds.Classic,
                        "le" => ConnectionKinds.LowEnergy,
                        _ => ConnectionKinds.DualMode,
                    });
                    break;
                case "StartDiscovery":
                    if (!IsOn) throw new DBusErrorReplyException("org.bluez.Error.NotReady", "Resource Not Ready");
                    if (!_searches.TryAdd(caller, _filters.GetValueOrDefault(caller, new()))) throw new DBusErrorReplyException("org.bluez.Error.InProgress", "Operation already in progress");
                    break;
                case "StopDiscovery":
                    if (!_searches.TryRemove(caller, out _)) throw new DBusErrorReplyException("org.bluez.Error.Failed", "No discovery started");
                    if (_searches.IsEmpty) foreach (var device in _devices.Values) device.LoseSignal();
                    break;
                case "RemoveDevice":
                    FindAt(context.Request.GetBodyReader().ReadObjectPathAsString()).LoseBond();
                    break;
                case "GetAll":
                    var type = context.Request.GetBodyReader().ReadString();
                    Reply(context, "a{sv}", (ref MessageWriter writer) => _objects!.Write(ref writer, path, type));
                    return;
                case "Connect":
                    await FindAt(path).Connect();
                    break;
                case "ConnectProfile":
                    await HandOver(caller, path, await FindAt(path).ConnectSerialPort());
                    break;
                case "Disconnect":
                    await FindAt(path).HangUp(TimeToHangUp);
                    break;
                case "Pair":
                    await FindAt(path).Pair((question, number) => Ask(caller, path, question, number));
                    break;
                case "StartNotify":
                    var speaking = FindAt(path);
                    await speaking.Subscribe(caller, path, (question, number) => AskFirst(speaking.Path, question, number));
                    break;
                case "WriteValue":
                    var (value, kind) = ReadWrite(context);
                    await FindAt(path).Write(path, value, kind);
                    break;
                default:
                    context.ReplyUnknownMethodError();
                    return;
            }

            Reply(context);
        }
        catch (DBusErrorReplyException ex)
        {
            context.ReplyError(ex.ErrorName, ex.ErrorMessage);
        }

        static (byte[] Value, string Type) ReadWrite(MethodContext context)
        {
            var reader = context.Request.GetBodyReader();
            return (reader.ReadArrayOfByte(), reader.ReadDictionaryOfStringToVariantValue()["type"].GetString());
        }
    }

    /// <summary>A device that was in reach some day.</summary>
    private void Remember(string name, bool isPaired) => _objects!.Add($"{AdapterPath}/dev_{name}", (BlueZObject.Device, new()
    {
        ["Address"] = name,
        ["Adapter"] = new ObjectPath(AdapterPath),
        ["Name"] = name,
        ["Paired"] = isPaired,
    }));

    /// <summary>Asks the agent that was there first.</summary>
    private Task<uint> AskFirst(string device, string question, uint? number)
        => Ask(HasOtherAgent ? "nobody" : _agents.Keys.FirstOrDefault("nobody"), device, question, number);

    /// <summary>Asks the caller's agent for a number, or to confirm the one that is given.</summary>
    private Task<uint> Ask(string caller, string device, string question, uint? number)
    {
        if (!_agents.TryGetValue(caller, out var agent)) throw new DBusErrorReplyException("org.bluez.Error.AuthenticationRejected", "Authentication Rejected");
        var writer = _connection.GetMessageWriter();
        try
        {
            writer.WriteMethodCallHeader(caller, agent, "org.bluez.Agent1", question, number is null ? "o" : "ou");
            writer.WriteObjectPath(device);
            if (number is { } shown) writer.WriteUInt32(shown);
            return _connection.CallMethodAsync(writer.CreateMessage(), (answer, _) => question == "RequestPasskey" ? answer.GetBodyReader().ReadUInt32() : number ?? 0);
        }
        finally
        {
            writer.Dispose();
        }
    }

    private Task HandOver(string caller, string device, SafeHandle line)
    {
        if (!_serialPorts.TryGetValue(caller, out var port)) throw new DBusErrorReplyException("org.bluez.Error.DoesNotExist", "Does Not Exist");
        var writer = _connection.GetMessageWriter();
        try
        {
            writer.WriteMethodCallHeader(caller, port, "org.bluez.Profile1", "NewConnection", "oha{sv}");
            writer.WriteObjectPath(device);
            writer.WriteHandle(line);
            writer.WriteDictionary(Array.Empty<KeyValuePair<string, VariantValue>>());
            return _connection.CallMethodAsync(writer.CreateMessage());
        }
        finally
        {
            writer.Dispose();
        }
    }

    private PlayedDevice Find(string address) => _devices.GetOrAdd(address, _ => new(_objects!, AdapterPath, address, computers));

    /// <summary>The device whose path, or whose characteristic's path, this is.</summary>
    private PlayedDevice FindAt(string path) => _devices.Values.FirstOrDefault(device => path == device.Path || path.StartsWith(device.Path + "/", StringComparison.Ordinal))
        ?? throw new DBusErrorReplyException("org.freedesktop.DBus.Error.UnknownObject", "Method doesn't exist");

    private void Broadcast()
    {
        foreach (var searches in _searches.Values.GroupBy(search => search.Kind))
        {
            foreach (var broadcast in computers.InReach(searches.Key))
            {
                if (Find(broadcast.Address) is { IsAway: false, IsConnected: false } device) device.Hear(broadcast, onlyNews: !searches.Any(search => search.HearsAll));
            }
        }

        foreach (var device in _devices.Values.Where(device => device is { IsConnected: false, IsBonded: false } && DateTime.UtcNow - device.LastHeard > Memory)) device.Forget();
    }

    private void DropAll()
    {
        _searches.Clear();
        foreach (var device in _devices.Values) device.Drop();
    }

    /// <param name="HearsAll">Also that a signal has stayed the same.</param>
    /// <param name="Kind">One of <see cref="ConnectionKinds"/>.</param>
    private sealed record Search(bool HearsAll = false, int Kind = ConnectionKinds.DualMode);
}
