using System.Collections.Concurrent;

namespace Corvane.Foundation;

/// <summary>
/// What this installation remembers: whole numbers, numbers and texts by key. Every thread may read and write.
/// A value of another type than the one asked for counts as missing.
/// </summary>
/// <remarks>Kept in memory only until <see cref="Open"/> names a folder, so that tests leave the diver's own alone.</remarks>
public static class Preferences
{
    private static readonly Lock WriteGate = new();
    private static ConcurrentDictionary<string, object> _values = new();
    private static string? _path;

    /// <summary>
    /// Takes up the preferences stored in <paramref name="folder"/> and stores every change there; none begins empty, in memory.
    /// Fails, and changes nothing, when they cannot be read.
    /// </summary>
    public static void Open(string? folder)
    {
        lock (WriteGate)
        {
            if (folder is not null) Directory.CreateDirectory(folder);
            var path = folder is null ? null : Path.Combine(folder, "preferences.txt");
            _values = new(path is null ? [] : PreferenceFile.Read(path));
            _path = path;
        }
    }

    public static int GetInt(string key, int otherwise = 0) => Get(key, otherwise);

    public static float GetFloat(string key, float otherwise = 0) => Get(key, otherwise);

    public static string GetText(string key, string otherwise = "") => Get(key, otherwise);

    public static bool Has(string key) => _values.ContainsKey(key);

    public static void SetInt(string key, int value) => Set(key, value);

    public static void SetFloat(string key, float value) => Set(key, value);

    public static void SetText(string key, string value) => Set(key, value);

    public static void Delete(string key)
    {
        lock (WriteGate)
        {
            if (_values.TryRemove(key, out _)) Save();
        }
    }

    /// <summary>Deletes all preferences in one write, so that one that stays can't get lost on the way.</summary>
    /// <param name="butKey">The key of the one preference that stays.</param>
    public static void DeleteAll(string? butKey = null)
    {
        lock (WriteGate)
        {
            _values = new(_values.Where(entry => entry.Key == butKey));
            Save();
        }
    }

    private static T Get<T>(string key, T otherwise) => _values.TryGetValue(key, out var value) && value is T known ? known : otherwise;

    private static void Set(string key, object value)
    {
        lock (WriteGate)
        {
            if (_values.TryGetValue(key, out var former) && former.Equals(value)) return;
            _values[key] = value;
            Save();
        }
    }

    private static void Save()
    {
        if (_path is not null) PreferenceFile.Write(_path, _values);
    }
}
