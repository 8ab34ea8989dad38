/*
 * Keeps D-Bus objects in memory by path, interface and property, and tells the bus of changes
 * through signals. Add, Remove and Set alter the store and emit their signal under one lock, so
 * signals go out in the order of the changes. Write and WriteAll take the same lock, so an answer
 * never shows half a change. SetInSilence changes the store without a signal, so only a later read
 * shows the new value.
 */
using System.Collections.Concurrent;
using Tmds.DBus.Protocol;

namespace Corvane.TestKit;

/// <summary>The objects that a service has on a bus. Everybody there hears what changes.</summary>
internal sealed class ServedObjects(DBusConnection connection)
{
    private const string ObjectManager = "org.freedesktop.DBus.ObjectManager";

    /// <summary>
    /// The outer dictionary is concurrent because Has and RemoveBelow read it without the lock. The
    /// inner ones are plain, so they are touched only under the lock.
    /// </summary>
    private readonly ConcurrentDictionary<string, Dictionary<string, Dictionary<string, VariantValue>>> _objects = new();
    private readonly Lock _lock = new();

    /// <summary>
    /// Action can't pass its argument by reference, and the lambdas must write into the very writer
    /// that Emit sends.
    /// </summary>
    private delegate void WriteBody(ref MessageWriter writer);

    public void Add(string path, params (string Type, Dictionary<string, VariantValue> Properties)[] interfaces)
    {
        lock (_lock)
        {
            // The callers' property dictionaries are kept, not copied, so Set writes into them
            // later. An object already at this path is replaced without an InterfacesRemoved.
            var added = _objects[path] = interfaces.ToDictionary(part => part.Type, part => part.Properties);
            Emit("/", ObjectManager, "InterfacesAdded", "oa{sa{sv}}", (ref MessageWriter writer) =>
            {
                writer.WriteObjectPath(path);
                WriteInterfaces(ref writer, added);
            });
        }
    }

    /// <summary>Removes an object and all below it.</summary>
    public void Remove(string path)
    {
        // What lies below goes first, so listeners hear of children before their parent.
        RemoveBelow(path);
        lock (_lock)
        {
            // RemoveBelow can come to a grandchild that went with its parent already; it is passed
            // over here, without a second signal.
            if (!_objects.Remove(path, out var removed)) return;
            Emit("/", ObjectManager, "InterfacesRemoved", "oas", (ref MessageWriter writer) =>
            {
                writer.WriteObjectPath(path);
                writer.WriteArray(removed.Keys.ToArray());
            });
        }
    }

    public void RemoveBelow(string path)
    {
        // Keys is a snapshot, so removing while walking it is fine. The added slash keeps
        // siblings: "/a/dev1" takes "/a/dev1/x" along, but not "/a/dev10".
        foreach (var below in _objects.Keys.Where(other => other.StartsWith(path + "/", StringComparison.Ordinal))) Remove(below);
    }

    public bool Has(string path) => _objects.ContainsKey(path);

    /// <summary>Changes a property without telling anybody.</summary>
    public void SetInSilence(string path, string type, string property, VariantValue value)
    {
        lock (_lock)
        {
            if (_objects.TryGetValue(path, out var known)) known[type][property] = value;
        }
    }

    /// <param name="type">The interface.</param>
    /// <param name="news">A property without a value goes.</param>
    public void Set(string path, string type, params (string Name, VariantValue? Value)[] news)
    {
        // An unknown path is ignored, but the object must have been added with this interface, or
        // the lookup throws.
        lock (_lock)
        {
            if (!_objects.TryGetValue(path, out var known)) return;
            foreach (var (name, value) in news)
            {
                if (value is { } now) known[type][name] = now;
                else known[type].Remove(name);
            }

            Emit(path, "org.freedesktop.DBus.Properties", "PropertiesChanged", "sa{sv}as", (ref MessageWriter writer) =>
            {
                writer.WriteString(type);
                // The news is split in two: for ("A", 1) and ("B", null) the dictionary carries A
                // with its value, and the array after it names B as gone.
                writer.WriteDictionary(news.Where(property => property.Value is not null).Select(property => new KeyValuePair<string, VariantValue>(property.Name, property.Value!.Value)));
                writer.WriteArray(news.Where(property => property.Value is null).Select(property => property.Name).ToArray());
            });
        }
    }

    /// <summary>The answer to GetAll.</summary>
    public void Write(ref MessageWriter writer, string path, string type)
    {
        lock (_lock) writer.WriteDictionary(_objects.TryGetValue(path, out var known) ? known[type] : []);
    }

    /// <summary>The answer to GetManagedObjects.</summary>
    public void WriteAll(ref MessageWriter writer)
    {
        lock (_lock)
        {
            var start = writer.WriteDictionaryStart();
            foreach (var (path, interfaces) in _objects)
            {
                writer.WriteDictionaryEntryStart();
                writer.WriteObjectPath(path);
                WriteInterfaces(ref writer, interfaces);
            }

            writer.WriteDictionaryEnd(start);
        }
    }

    private static void WriteInterfaces(ref MessageWriter writer, Dictionary<string, Dictionary<string, VariantValue>> interfaces)
    {
        var start = writer.WriteDictionaryStart();
        foreach (var (type, properties) in interfaces)
        {
            writer.WriteDictionaryEntryStart();
            writer.WriteString(type);
            writer.WriteDictionary(properties);
        }

        writer.WriteDictionaryEnd(start);
    }

    private void Emit(string path, string type, string signal, string signature, WriteBody write)
    {
        var writer = connection.GetMessageWriter();
        try
        {
            // Without a destination the signal is a broadcast.
            writer.WriteSignalHeader(null, path, type, signal, signature);
            write(ref writer);
            connection.TrySendMessage(writer.CreateMessage());
        }
        finally
        {
            writer.Dispose();
        }
    }
}
