using Newtonsoft.Json;

namespace Corvane.Foundation;

/// <summary>
/// What differs from one deployment to another: the hosts, addresses and keys of the services around the log book.
/// Read once from "deployment.json" beside the program, an object of names and texts, which docs/deployment.md explains.
/// </summary>
public static class Deployment
{
    private static readonly Lazy<Dictionary<string, string>> Stored = new(() => Read(Path.Combine(AppContext.BaseDirectory, "deployment.json")));

    /// <summary>The value of <paramref name="name"/>, or <paramref name="otherwise"/> where this deployment has none.</summary>
    public static string Get(string name, string otherwise = "")
        => Stored.Value.GetValueOrDefault(name) is { Length: > 0 } value ? value : otherwise;

    private static Dictionary<string, string> Read(string path)
    {
        try
        {
            return JsonConvert.DeserializeObject<Dictionary<string, string>>(PatientFile.ReadText(path).Or("")) ?? [];
        }
        catch (Exception ex) when (ex is JsonException or IOException or UnauthorizedAccessException)
        {
            // The error would quote what the file holds, and that may be a key.
            LogManager.Trace($"{path} cannot be read; the services it names stay unknown.", LogManager.LOGLEVEL.ERROR);
            return [];
        }
    }
}
