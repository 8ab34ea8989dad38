using System.Collections.Immutable;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>
/// BlueZ on the system bus: its objects as they are now, and calls to them. When BlueZ ends, or the bus with it, all its
/// objects are removed.
/// </summary>
internal sealed class BlueZBus : IDisposable
{
    private const string BlueZ = "org.bluez";
    private const string ObjectManager = "org.freedesktop.DBus.ObjectManager";

    private readonly DBusConnection _connection;

    /// <summary>Only the thread that reads the bus changes it.</summary>
    private volatile ImmutableDictionary<(string Path, string Interface), BlueZObject> _objects = ImmutableDictionary<(string, string), BlueZObject>.Empty;

    private BlueZBus(DBusConnection connection) => _connection = connection;

    /// <summary>Writes a call's arguments.</summary>
    public delegate void WriteArguments(ref MessageWriter writer);

    /// <summary>BlueZ has told of the object, or what is new about it. Comes from one thread, in BlueZ's order.</summary>
    public event Action<BlueZObject, IReadOnlyDictionary<string, VariantValue>>? Changed;

    public event Action<BlueZObject>? Removed;

    public bool IsClosed { get; private set; }

    /// <summary>Those with the interface.</summary>
    public IEnumerable<BlueZObject> All(string type) => _objects.Values.Where(found => found.Interface == type);

    public BlueZObject? Find(string path, string type) => _objects.GetValueOrDefault((path, type));

    /// <summary>Fails when there is no bus. Whether BlueZ is there isn't said.</summary>
    public static async Task<BlueZBus> Open(string? address)
    {
        var connection = new DBusConnection(address ?? throw new DBusConnectFailedException("This system has none."));
        var bus = new BlueZBus(connection);
        try
        {
            await connection.ConnectAsync().ConfigureAwait(false);
            await bus.Watch(new() { Type = MessageType.Signal, Sender = BlueZ }, bus.ReadSignal).ConfigureAwait(false);
            await bus.Watch(
                new() { Type = MessageType.Signal, Sender = "org.freedesktop.DBus", Member = "NameOwnerChanged", Arg0 = BlueZ },
                bus.ReadOwner).ConfigureAwait(false);
            await bus.ReadAll().ConfigureAwait(false);
            return bus;
        }
        catch
        {
            bus.Dispose();
            throw;
        }
    }

    /// <summary>Fails with BlueZ's refusal.</summary>
    public async Task Call(string path, string type, string method, string? signature = null, WriteArguments? arguments = null)
    {
        try
        {
            await _connection.CallMethodAsync(WriteCall(path, type, method, signature, arguments)).ConfigureAwait(false);
        }
        finally
        {
            // The answer comes on the thread that reads the bus. Whatever the caller does next must not hold it up.
            await Task.Yield();
        }
    }

    public void Serve(IPathMethodHandler handler) => _connection.AddMethodHandler(handler);

    /// <summary>Looks at once, and again whenever BlueZ tells something, until there is something to be found. None when that takes too long.</summary>
    /// <param name="look">What it throws ends the wait.</param>
    /// <param name="patience">So long it may take.</param>
    /// <param name="cancellation">Gives it up.</param>
    public async Task<T?> WaitFor<T>(Func<T?> look, TimeSpan patience, CancellationToken cancellation)
        where T : class
    {
        var found = new TaskCompletionSource<T>(TaskCreationOptions.RunContinuationsAsynchronously);
        Changed += LookAtChange;
        Removed += LookAtRemoval;
        try
        {
            Look();
            return await found.Task.WaitAsync(patience, MachinePorts.Clock, cancellation).ConfigureAwait(false);
        }
        catch (TimeoutException)
        {
            return null;
        }
        finally
        {
            Changed -= LookAtChange;
            Removed -= LookAtRemoval;
        }

        void LookAtChange(BlueZObject changed, IReadOnlyDictionary<string, VariantValue> news) => Look();
        void LookAtRemoval(BlueZObject removed) => Look();
        void Look()
        {
            try
            {
                if (look() is { } result) found.TrySetResult(result);
            }
            catch (RadioException ex)
            {
                found.TrySetException(ex);
            }
        }
    }

    public void Dispose() => _connection.Dispose();

    private static Dictionary<string, ImmutableDictionary<string, VariantValue>> ReadInterfaces(ref Reader reader)
    {
        var interfaces = new Dictionary<string, ImmutableDictionary<string, VariantValue>>();
        var end = reader.ReadDictionaryStart();
        while (reader.HasNext(end)) interfaces[reader.ReadString()] = reader.ReadDictionaryOfStringToVariantValue().ToImmutableDictionary();
        return interfaces;
    }

    private MessageBuffer WriteCall(string path, string type, string method, string? signature = null, WriteArguments? arguments = null)
    {
        var writer = _connection.GetMessageWriter();
        try
        {
            // Where there is no Bluetooth, the system would try for half a minute to start BlueZ.
            writer.WriteMethodCallHeader(BlueZ, path, type, method, signature, MessageFlags.NoAutoStart);
            arguments?.Invoke(ref writer);
            return writer.CreateMessage();
        }
        finally
        {
            writer.Dispose();
        }
    }

    private async Task Watch(MatchRule rule, Func<Message, Action> read) => await _connection.AddMatchAsync(
        rule,
        (message, _) => read(message),
        notification =>
        {
            if (notification.HasValue) notification.Value();
            else RemoveAll(closed: true);
        },
        emitOnCapturedContext: false,
        ObserverFlags.EmitOnConnectionClosed | ObserverFlags.EmitOnConnectionFailed).ConfigureAwait(false);

    /// <summary>Its answer stands in one order with what BlueZ tells by itself, so it is taken in where it is read.</summary>
    private async Task ReadAll()
    {
        try
        {
            await _connection.CallMethodAsync(
                WriteCall("/", ObjectManager, "GetManagedObjects"),
                (message, _) =>
                {
                    var reader = message.GetBodyReader();
                    var end = reader.ReadDictionaryStart();
                    while (reader.HasNext(end)) Add(reader.ReadObjectPathAsString(), ReadInterfaces(ref reader));
                    return true;
                }).ConfigureAwait(false);
        }
        catch (DBusErrorReplyException ex)
        {
            LogManager.Trace($"BlueZ doesn't answer: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    private Action ReadOwner(Message message)
    {
        var reader = message.GetBodyReader();
        reader.ReadString();
        reader.ReadString();
        var isThere = reader.ReadString().Length > 0;
        return () =>
        {
            RemoveAll(closed: false);
            if (isThere) _ = ReadAll();
        };
    }

    private Action ReadSignal(Message message)
    {
        var reader = message.GetBodyReader();
        switch (message.MemberAsString)
        {
            case "InterfacesAdded":
                var added = reader.ReadObjectPathAsString();
                var interfaces = ReadInterfaces(ref reader);
                return () => Add(added, interfaces);
            case "InterfacesRemoved":
                var removed = reader.ReadObjectPathAsString();
                var types = reader.ReadArrayOfString();
                return () => Remove(types.Select(type => (removed, type)));
            case "PropertiesChanged":
                var path = message.PathAsString!;
                var changed = reader.ReadString();
                var news = reader.ReadDictionaryOfStringToVariantValue();
                var gone = reader.ReadArrayOfString();
                return () => Change(path, changed, news, gone);
            default:
                return () => { };
        }
    }

    private void Add(string path, Dictionary<string, ImmutableDictionary<string, VariantValue>> interfaces)
    {
        foreach (var (type, properties) in interfaces) Set(new(path, type, properties), properties);
    }

    private void Change(string path, string type, Dictionary<string, VariantValue> news, string[] gone)
    {
        if (Find(path, type) is { } known) Set(new(path, type, known.Properties.SetItems(news).RemoveRange(gone)), news);
    }

    private void Set(BlueZObject now, IReadOnlyDictionary<string, VariantValue> news)
    {
        _objects = _objects.SetItem((now.Path, now.Interface), now);
        Changed.Raise(now, news);
    }

    private void Remove(IEnumerable<(string Path, string Interface)> keys)
    {
        foreach (var key in keys)
        {
            if (!_objects.TryGetValue(key, out var removed)) continue;
            _objects = _objects.Remove(key);
            Removed.Raise(removed);
        }
    }

    private void RemoveAll(bool closed)
    {
        IsClosed |= closed;
        Remove(_objects.Keys);
    }
}
