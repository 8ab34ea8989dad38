using System.Globalization;

namespace Corvane.Foundation;

/// <summary>
/// Preferences as a text file: one line each, made of type, key and value with tabs between them. A line counts
/// only with its line break, so what a file lacks at its end is missing but never wrong.
/// </summary>
internal static class PreferenceFile
{
    /// <summary>Fails when the file cannot be read.</summary>
    public static Dictionary<string, object> Read(string path)
    {
        var values = new Dictionary<string, object>();
        var lines = KeptText.Read(path).Or("").Split('\n');
        var isDamaged = lines[^1].Length > 0;
        foreach (var line in lines[..^1])
        {
            if (line.Split('\t') is [var type, var key, var text] && ReadValue(type, text) is { } value) values[Uri.UnescapeDataString(key)] = value;
            else isDamaged = true;
        }

        if (isDamaged)
        {
            KeptText.SetAside(path);
            LogManager.Trace($"{path} has lines that are no preferences. It is kept as it was.", LogManager.LOGLEVEL.WARNING);
        }

        return values;
    }

    public static void Write(string path, IEnumerable<KeyValuePair<string, object>> values) => KeptText.Write(path, string.Concat(
        from entry in values
        select $"{TypeOf(entry.Value)}\t{Escape(entry.Key)}\t{Escape(Convert.ToString(entry.Value, CultureInfo.InvariantCulture)!)}\n"));

    private static object? ReadValue(string type, string text) => type switch
    {
        "int" when int.TryParse(text, CultureInfo.InvariantCulture, out var number) => number,
        "float" when float.TryParse(text, CultureInfo.InvariantCulture, out var number) => number,
        "text" => Uri.UnescapeDataString(text),
        _ => null,
    };

    private static string TypeOf(object value) => value switch
    {
        int => "int",
        float => "float",
        _ => "text",
    };

    private static string Escape(string text) => text
        .Replace("%", "%25", StringComparison.Ordinal)
        .Replace("\t", "%09", StringComparison.Ordinal)
        .Replace("\n", "%0A", StringComparison.Ordinal);
}
