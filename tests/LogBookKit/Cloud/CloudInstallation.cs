/*
 * Writes the cloud's deployment values into deployment.json in a program's folder when made, and
 * takes them out again when disposed. Both go through Write, which drops the entries under its own
 * names, keeps the others and deletes the file when nothing is left.
 */
namespace Corvane.TestKit;

/// <summary>Tells the program in a folder of a cloud, for as long as it lives. Whatever else its deployment names stays.</summary>
public sealed class CloudInstallation : IDisposable
{
    private readonly string _path;
    private readonly IReadOnlyDictionary<string, string> _names;

    public CloudInstallation(string programFolder, LocalCloud cloud)
    {
        _path = Path.Combine(Directory.CreateDirectory(programFolder).FullName, "deployment.json");
        // A property Region would become the entry "CloudRegion"; a null value becomes an empty
        // text.
        _names = typeof(CloudDeployment).GetProperties()
            .Where(property => property.CanWrite)
            .ToDictionary(property => "Cloud" + property.Name, property => $"{property.GetValue(cloud.Deployment)}");
        Write(others => others.Concat(_names));
    }

    public void Dispose() => Write(others => others);

    private void Write(Func<IEnumerable<KeyValuePair<string, string>>, IEnumerable<KeyValuePair<string, string>>> change)
    {
        var written = File.Exists(_path) ? File.ReadAllText(_path).FromJson<Dictionary<string, string>>() ?? [] : [];
        // The own names go first, because ToDictionary throws when the constructor adds a key that
        // is still there.
        var names = change(written.Where(entry => !_names.ContainsKey(entry.Key))).ToDictionary();
        if (names.Count > 0) WholeFile.WriteText(_path, names.ToJson(Newtonsoft.Json.Formatting.Indented));
        else File.Delete(_path);
    }
}
