using System.Globalization;
using Newtonsoft.Json.Linq;

namespace Corvane.Foundation;

/// <summary>
/// Values of the look and feel that are data, not code, such as the colours of the graph: JSON objects that ship with
/// the program, read by key. A missing or unfit value is logged and counts as the default of its type.
/// </summary>
public sealed class DataObjectStore
{
    private readonly Dictionary<string, JToken> _values = [];

    /// <summary>Replaces all values by those of the named data sets; "SeriesKeyColours" is "Resources/SeriesKeyColours.json".</summary>
    public DataObjectStore Import(params string[] dataSets)
    {
        _values.Clear();
        foreach (var name in dataSets)
        {
            if (!FileUtil.LoadStringResource(name + ".json", out var json)) continue;
            try
            {
                foreach (var (key, value) in JObject.Parse(json)) _values.Add(key, value!);
            }
            catch (Exception e)
            {
                LogManager.Trace("DataObjectStoreBase.Import: " + e, LogManager.LOGLEVEL.ERROR);
            }
        }

        return this;
    }

    /// <summary>The value stored under a key, which may be a text, a number or an enumeration value.</summary>
    public T? Get<T>(object key)
    {
        try
        {
            return _values[Convert.ToString(key, CultureInfo.InvariantCulture)!].ToObject<T>();
        }
        catch (Exception e)
        {
            LogManager.Trace($"DataObjectStoreBase.Get:\nMap Error with Key[{key}]\n type[{typeof(T).Name}]\nError [{e.Message}]", LogManager.LOGLEVEL.WARNING);
            return default;
        }
    }
}
