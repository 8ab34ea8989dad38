using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.TestKit;

/// <summary>
/// Plays BlueZ on a bus, with simulated dive computers in reach of its one adapter. As BlueZ it tells of devices only while
/// somebody searches, soon forgets those that aren't paired, and leaves questions about PINs to the agent of whoever pairs a
/// device. When that is BlueZ itself, or the device, it asks the agent that was there first. What it takes its time for, refuses
/// and doesn't survive was seen with the real one.
/// </summary>
public sealed class PlayedBlueZ(string busAddress, SimulatedComputers computers) : IPathMethodHandler, IAsyncDisposable
{
    private const string Root = "/org/bluez";
    private const string AdapterPath = Root + "/hci0";

    private static readonly TimeSpan BetweenLooks = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan Memory = TimeSpan.FromSeconds(30);

    private readonly ConcurrentDictionary<string, PlayedDevice> _devices = new();

    /// <summary>Paths of the profiles by which programs take serial lines, by the programs' names on the bus.</summary>
    private readonly ConcurrentDictionary<string, string> _serialPorts = new();

    /// <summary>Who searches, and how.</summary>
    private readonly ConcurrentDictionary<string, Search> _searches = new();
    private readonly ConcurrentDictionary<string, Search> _filters = new();
    private DBusConnection _connection = new(busAddress);
    private ServedObjects? _objects;
    private PlayedAgents? _agents;
    private Timer? _memory;

    private delegate void WriteAnswer(ref MessageWriter writer);

    public bool HandlesChildPaths => true;

    public string Path => "/";

    public bool IsOn { get; private set; } = true;

    public bool IsSearching => !_searches.IsEmpty;

    /// <summary>Another program was there first with an agent. That one refuses whatever it is asked.</summary>
    public bool HasOtherAgent { get; set; }

    /// <summary>A program has brought it down, and all Bluetooth of the machine with it. <see cref="Start"/> has it back.</summary>
    public bool HasFallen { get; private set; }

    /// <summary>Questions about devices that a program has left open.</summary>
    public int Unanswered => _agents!.Unanswered;

    /// <summary>How often programs have asked for a connection.</summary>
    public int Connections { get; private set; }

    public PlayedPace Pace { get; set; } = new();

    public async Task Start()
    {
        HasFallen = false;
        _connection = new(busAddress);
        await _connection.ConnectAsync();
        _objects = new(_connection);
        _agents = new(_connection, Pace, () => HasOtherAgent, Fall);
        _objects.Add(Root, ("org.bluez.AgentManager1", []), ("org.bluez.ProfileManager1", []));
        _objects.Add(AdapterPath, (BlueZObject.Adapter, new() { ["Powered"] = IsOn }));
        Remember("headphones", isPaired: false);
        Remember("mouse", isPaired: true);
        _connection.AddMethodHandler(this);
        await _connection.AddMatchAsync(
            new() { Type = MessageType.Signal, Sender = "org.freedesktop.DBus", Member = "NameOwnerChanged" },
            (message, _) => ReadOwner(message),
            change =>
            {
                if (change is { HasValue: true, Value: { IsThere: false, Name: var name } }) ForgetProgram(name);
            },
            emitOnCapturedContext: false,
            ObserverFlags.None);
        await _connection.RequestNameAsync("org.bluez", RequestNameOptions.None);
        _memory = new(_ => ForgetSilent(), null, TimeSpan.Zero, BetweenLooks);
        await LeaveBusThread();
    }

    /// <summary>All links drop.</summary>
    public async Task Stop()
    {
        if (_memory is not null) await _memory.DisposeAsync();
        DropAll();
        _connection.Dispose();
        _devices.Clear();
        _serialPorts.Clear();
    }

    public void Switch(bool on)
    {
        IsOn = on;
        if (!on) DropAll();
        _objects!.Set(AdapterPath, BlueZObject.Adapter, ("Powered", on));
    }

    /// <summary>Whether it has heard of the device lately.</summary>
    public bool Knows(string address) => _objects!.Has(Find(address).Path);

    public bool IsConnected(string address) => Find(address).IsConnected;

    public void Let(string address, PlayedManner manner)
    {
        var device = Find(address);
        device.Manner = manner;
        if (manner is PlayedManner.Away or PlayedManner.Far) device.Drop();
    }

    /// <summary>The next attempt to connect the device fails.</summary>
    public void RefuseOnce(string address) => Find(address).RefusesOnce = true;

    /// <summary>The dive computer has forgotten all pairings, and wants a new one. This side remembers.</summary>
    public void DemandPin(string address, PinDemand demand) => Find(address).Demand(demand);

    /// <summary>The dive computer has forgotten its pairing, and wants the same again. This side remembers.</summary>
    public void LosePairing(string address) => Find(address).LosePairing();

    /// <summary>The diver types on the dive computer what BlueZ has had shown to them.</summary>
    public void Type(string address) => Find(address).Type();

    /// <summary>A device that nobody here asked for wants to be paired. Answers whether it is.</summary>
    /// <param name="question">What the agent is asked for it.</param>
    public async Task<bool> Intrude(string address, string question)
    {
        var device = Find(address);
        device.Hear(computers.InReach().Single(broadcast => broadcast.Address == address), onlyNews: true);
        try
        {
            await _agents!.Ask(caller: null, device.Path, question, question == "RequestConfirmation" ? 4711u : null, Task.Delay(Timeout.Infinite));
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

    private static (string Name, bool IsThere) ReadOwner(Message message)
    {
        var reader = message.GetBodyReader();
        var name = reader.ReadString();
        reader.ReadString();
        return (name, reader.ReadString().Length > 0);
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
                    _agents!.Register(caller, context.Request.GetBodyReader().ReadObjectPathAsString());
                    break;
                case "UnregisterAgent":
                    if (!_agents!.Unregister(caller)) throw new DBusErrorReplyException("org.bluez.Error.DoesNotExist", "Does Not Exist");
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
                    var search = _filters.GetValueOrDefault(caller, new());
                    if (!_searches.TryAdd(caller, search)) throw new DBusErrorReplyException("org.bluez.Error.InProgress", "Operation already in progress");
                    _ = Listen(caller, search);
                    break;
                case "StopDiscovery":
                    if (!EndSearch(caller)) throw new DBusErrorReplyException("org.bluez.Error.Failed", "No discovery started");
                    break;
                case "RemoveDevice":
                    FindAt(context.Request.GetBodyReader().ReadObjectPathAsString()).LoseBond();
                    break;
                case "GetAll":
                    var type = context.Request.GetBodyReader().ReadString();
                    Reply(context, "a{sv}", (ref MessageWriter writer) => _objects!.Write(ref writer, path, type));
                    return;
                case "Connect":
                    Connections++;
                    await FindAt(path).Connect();
                    break;
                case "ConnectProfile":
                    await HandOver(caller, path, await FindAt(path).ConnectSerialPort());
                    break;
                case "Disconnect":
                    await FindAt(path).HangUp();
                    break;
                case "Pair":
                    await FindAt(path).Pair(caller);
                    break;
                case "StartNotify":
                    await FindAt(path).Subscribe(caller, path);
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

    private PlayedDevice Find(string address) => _devices.GetOrAdd(address, _ => new(_objects!, _agents!, Pace, AdapterPath, address, computers));

    /// <summary>The device whose path, or whose characteristic's path, this is.</summary>
    private PlayedDevice FindAt(string path) => _devices.Values.FirstOrDefault(device => path == device.Path || path.StartsWith(device.Path + "/", StringComparison.Ordinal))
        ?? throw new DBusErrorReplyException("org.freedesktop.DBus.Error.UnknownObject", "Method doesn't exist");

    /// <summary>An adapter that filters duplicates passes on what it hears only now and then.</summary>
    private async Task Listen(string caller, Search search)
    {
        for (var pause = 0.3; ; pause = 10.4)
        {
            await Pace.Pause(pause);
            if (!ReferenceEquals(_searches.GetValueOrDefault(caller), search)) return;
            foreach (var broadcast in computers.InReach(search.Kind)) Find(broadcast.Address).Hear(broadcast, onlyNews: !search.HearsAll);
        }
    }

    private bool EndSearch(string caller)
    {
        if (!_searches.TryRemove(caller, out _)) return false;
        if (_searches.IsEmpty) foreach (var device in _devices.Values) device.LoseSignal();
        return true;
    }

    private void ForgetSilent()
    {
        foreach (var device in _devices.Values.Where(device => device is { IsConnected: false, IsBonded: false } && DateTime.UtcNow - device.LastHeard > Memory)) device.Forget();
    }

    private void ForgetProgram(string name)
    {
        EndSearch(name);
        _agents!.Unregister(name);
        _serialPorts.TryRemove(name, out _);
    }

    private void Fall()
    {
        HasFallen = true;
        LogManager.Trace("A program has gone with an open question. BlueZ has ended, and all Bluetooth of this machine with it.", LogManager.LOGLEVEL.ERROR);
        _ = Task.Run(Stop);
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
