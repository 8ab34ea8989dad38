using System.Collections.Immutable;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>
/// One interface of one of BlueZ's objects, with its properties. It never changes: whenever BlueZ speaks of it there is a
/// new one, even if nothing differs.
/// </summary>
internal sealed class BlueZObject(string path, string type, ImmutableDictionary<string, VariantValue> properties)
{
    public const string Adapter = "org.bluez.Adapter1";
    public const string Device = "org.bluez.Device1";
    public const string Service = "org.bluez.GattService1";
    public const string Characteristic = "org.bluez.GattCharacteristic1";

    public string Path => path;

    public string Interface => type;

    public ImmutableDictionary<string, VariantValue> Properties => properties;

    public bool Has(string property) => Properties.ContainsKey(property);

    /// <summary>False, too, when the object doesn't have the property.</summary>
    public bool Is(string property) => Get(property, VariantValueType.Bool)?.GetBool() ?? false;

    public string? GetText(string property) => Get(property, VariantValueType.String)?.GetString();

    public string? GetPath(string property) => Get(property, VariantValueType.ObjectPath)?.GetObjectPathAsString();

    public string[] GetTexts(string property) => Get(property, VariantValueType.Array)?.GetArray<string>() ?? [];

    public VariantValue? Get(string property, VariantValueType kind)
        => Properties.TryGetValue(property, out var value) && value.Type == kind ? value : (VariantValue?)null;
}
