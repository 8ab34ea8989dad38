using System.Text;
using System.Text.RegularExpressions;

namespace Corvane.Foundation;

/// <summary>Reads and writes the texts and addresses of the realtime service.</summary>
public static partial class Utils
{
    /// <summary>The text of a field, or the empty text. Finds it only in JSON that has no blanks around its colons.</summary>
    public static string GetValueFromJson(string json, string field) => field switch
    {
        "type" => TypeField().Match(json).Groups[1].Value,
        "id" => IdField().Match(json).Groups[1].Value,
        "payload" => PayloadField().Match(json).Groups[1].Value,
        _ => Regex.Match(json, $"(?:\"{Regex.Escape(field)}\":\")(.*?)(?:\")").Groups[1].Value,
    };

    /// <summary>Reads service and region from the provider's host names. Any other host is that of the status records.</summary>
    /// <param name="region">The region for a host that names none.</param>
    public static UrlParseData ParseUrlParts(string url, string region = "us-east-1")
    {
        var address = new Uri(url);
        var labels = address.Host.Split('.');
        return labels.Length > 3 && labels[1].EndsWith("-api", StringComparison.Ordinal)
            ? new(address.Authority, address.AbsolutePath, labels[1].Replace("-api", "", StringComparison.Ordinal), labels[2])
            : new(address.Authority, address.AbsolutePath, "appsync", region);
    }

    public static string Base64Encode(string plainText) => Convert.ToBase64String(Encoding.UTF8.GetBytes(plainText));

    [GeneratedRegex("(?:\"type\":\")(.*?)(?:\")")]
    private static partial Regex TypeField();

    [GeneratedRegex("(?:\"id\":\")(.*?)(?:\")")]
    private static partial Regex IdField();

    [GeneratedRegex("(?:\"payload\":\")(.*?)(?:\")")]
    private static partial Regex PayloadField();

    public sealed record UrlParseData(string Host, string Path, string Service, string Region);
}
