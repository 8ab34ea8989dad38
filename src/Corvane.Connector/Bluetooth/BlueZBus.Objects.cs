/*
 * Keeps a map of BlueZ's objects, one entry for each pair of path and interface, and tells
 * listeners what changes in it. Signals and the answers to GetManagedObjects and GetAll are read
 * from the message first and then go through Add, Change or Remove. All of that runs on the thread
 * that reads the bus, so the map needs no lock, and other threads read whichever immutable
 * snapshot is current. Watch has to be set up before ReadAll, or a change between the two would be
 * missed.
 */
using System.Collections.Immutable;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <content>BlueZ's objects as they are now.</content>
internal sealed partial class BlueZBus
{
    /// <summary>Only the thread that reads the bus changes it.</summary>
    private volatile ImmutableDictionary<(string Path, string Interface), BlueZObject> _objects = ImmutableDictionary<(string, string), BlueZObject>.Empty;

    /// <summary>BlueZ has told of the object, or what is new about it. Comes from one thread, in BlueZ's order.</summary>
    public event Action<BlueZObject, IReadOnlyDictionary<string, VariantValue>>? Changed;

    /// <summary>
    /// Raised once the object has left the map, so Find no longer returns it. The argument is its
    /// last known state.
    /// </summary>
    public event Action<BlueZObject>? Removed;

    /// <summary>
    /// Becomes true when the connection closes or fails, and stays so. When only BlueZ ends, it
    /// remains false, as BlueZ may come back on the same bus.
    /// </summary>
    public bool IsClosed { get; private set; }

    /// <summary>All objects that have the interface.</summary>
    public IEnumerable<BlueZObject> All(string type) => _objects.Values.Where(found => found.Interface == type);

    /// <summary>Asks for an object's properties, as BlueZ doesn't tell every change by itself. Fails with its refusal.</summary>
    public Task ReadAgain(string path, string type) => Ask(
        path,
        "org.freedesktop.DBus.Properties",
        "GetAll",
        "s",
        (ref MessageWriter writer) => writer.WriteString(type),
        (message, _) =>
        {
            // Merged into what is known: a property that the answer lacks is kept, because nothing
            // is passed as gone.
            Change(path, type, message.GetBodyReader().ReadDictionaryOfStringToVariantValue(), []);
            return true;
        });

    public BlueZObject? Find(string path, string type) => _objects.GetValueOrDefault((path, type));

    /// <summary>
    /// The reader is passed by reference so that the caller goes on behind the dictionary that was
    /// read here.
    /// </summary>
    private static Dictionary<string, ImmutableDictionary<string, VariantValue>> ReadInterfaces(ref Reader reader)
    {
        var interfaces = new Dictionary<string, ImmutableDictionary<string, VariantValue>>();
        var end = reader.ReadDictionaryStart();
        while (reader.HasNext(end)) interfaces[reader.ReadString()] = reader.ReadDictionaryOfStringToVariantValue().ToImmutableDictionary();
        return interfaces;
    }

    private async Task Watch(MatchRule rule, Func<Message, Action> read) => await _connection.AddMatchAsync(
        rule,
        (message, _) => read(message),
        notification =>
        {
            // A notification without a value means that the connection has closed or failed. No
            // signal can follow, so all objects go.
            if (notification.HasValue) notification.Value();
            else RemoveAll(closed: true);
        },
        emitOnCapturedContext: false,
        ObserverFlags.EmitOnConnectionClosed | ObserverFlags.EmitOnConnectionFailed).ConfigureAwait(false);

    private async Task ReadAll()
    {
        try
        {
            await Ask("/", "org.freedesktop.DBus.ObjectManager", "GetManagedObjects", null, null, (message, _) =>
            {
                // The objects are added while the answer is being read, not after the await. A
                // signal that arrives behind the answer thus finds them in the map.
                var reader = message.GetBodyReader();
                var end = reader.ReadDictionaryStart();
                while (reader.HasNext(end)) Add(reader.ReadObjectPathAsString(), ReadInterfaces(ref reader));
                return true;
            }).ConfigureAwait(false);
        }
        catch (DBusErrorReplyException ex)
        {
            // An error reply, as when nobody owns BlueZ's name, leaves the map empty and lets Open
            // succeed. Other failures pass through to the caller.
            LogManager.Trace($"BlueZ doesn't answer: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    private Action ReadOwner(Message message)
    {
        var reader = message.GetBodyReader();
        // The name and its old owner are skipped. The third string is the new owner, and it is
        // empty when BlueZ has gone.
        reader.ReadString();
        reader.ReadString();
        var isThere = reader.ReadString().Length > 0;
        return () =>
        {
            // A restarted BlueZ starts afresh, so the old objects go before the new ones are read.
            // ReadAll isn't waited for: its answer comes in on this very thread.
            RemoveAll(closed: false);
            if (isThere) _ = ReadAll();
        };
    }

    private Action ReadSignal(Message message)
    {
        // All values are taken out of the message here. The returned actions hold only those
        // values, not the message.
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
            // The rule lets every signal of BlueZ through, so those of no interest get an action
            // that does nothing.
            default:
                return () => { };
        }
    }

    private void Add(string path, Dictionary<string, ImmutableDictionary<string, VariantValue>> interfaces)
    {
        foreach (var (type, properties) in interfaces) Set(new(path, type, properties), properties);
    }

    /// <summary>
    /// Does nothing for an object that isn't in the map. Example: with the name "A" known, news of
    /// "B" without RSSI leaves "A". With RSSI, "B" is taken, unless the device was connected
    /// already. Listeners get the news as it came, so the name that counts is the object's.
    /// </summary>
    private void Change(string path, string type, Dictionary<string, VariantValue> news, string[] gone)
    {
        if (Find(path, type) is not { } known) return;
        var now = known.Properties.SetItems(news).RemoveRange(gone);
        // The name that a device broadcasts tells what it is. Once it is connected, BlueZ asks it for another.
        if (known.Properties.TryGetValue("Name", out var name) && (!news.ContainsKey("RSSI") || known.Is("Connected"))) now = now.SetItem("Name", name);
        Set(new(path, type, now), news);
    }

    private void Set(BlueZObject now, IReadOnlyDictionary<string, VariantValue> news)
    {
        // Stored before the event is raised, so that listeners who call Find or All see the new
        // state.
        _objects = _objects.SetItem((now.Path, now.Interface), now);
        Changed.Raise(now, news);
    }

    private void Remove(IEnumerable<(string Path, string Interface)> keys)
    {
        foreach (var key in keys)
        {
            // A key that is already gone is skipped, so Removed isn't raised for it again.
            if (!_objects.TryGetValue(key, out var removed)) continue;
            _objects = _objects.Remove(key);
            Removed.Raise(removed);
        }
    }

    private void RemoveAll(bool closed)
    {
        IsClosed |= closed;
        // The keys belong to the snapshot taken here, so Remove can replace the map while it walks
        // through them.
        Remove(_objects.Keys);
    }
}
