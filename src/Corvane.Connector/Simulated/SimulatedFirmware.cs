using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using Corvane.Dives;

namespace Corvane.Connector;

/// <summary>What a simulated dive computer runs. Real images are enciphered; one made for it may begin with plain words, such as "v36 French".</summary>
internal sealed partial record SimulatedFirmware(uint Version, int Language)
{
    /// <summary>An image that says nothing is one version newer, in the same language.</summary>
    public SimulatedFirmware Update(ReadOnlySpan<byte> image)
        => Read(Encoding.Latin1.GetString(image[..Math.Min(image.Length, 40)])) ?? this with { Version = Version + 1 };

    /// <summary>None when the text begins otherwise.</summary>
    public SimulatedFirmware? Read(string text)
    {
        if (Words().Match(text) is not { Success: true } words) return null;
        var language = FirmwareLanguage.FirmwareLanguages.Index().Where(language => words.Groups["language"].Value.StartsWith(language.Item, StringComparison.Ordinal));
        return new(uint.Parse(words.Groups["version"].ValueSpan, CultureInfo.InvariantCulture), language.Select(known => known.Index).FirstOrDefault(Language));
    }

    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"v{Version} {FirmwareLanguage.FromInt(Language)}");

    [GeneratedRegex(@"^v(?<version>\d{1,5})\b ?(?<language>[A-Za-z ]*)")]
    private static partial Regex Words();
}
