/*
 * Joins the items on storing and splits them on reading, so an item that contains the separator
 * comes back as several.
 */
namespace Corvane.Foundation;

/// <summary>Lists of texts as one preference.</summary>
public static class PreferencesUtility
{
    public static List<string> GetList(string key, char separator)
        => Preferences.GetText(key) is { Length: > 0 } text ? [.. text.Split(separator)] : [];

    public static void SetList(string key, IEnumerable<string> list, char separator)
        => Preferences.SetText(key, string.Join(separator, list));
}
