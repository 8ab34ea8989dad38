using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Corvane.LogBook.Browsing;

/// <summary>How the parts of a split stand.</summary>
public enum PanelSplit
{
    SideBySide,
    OneAboveTheOther,
}

/// <summary>
/// Where the panels of the log book stand: either a place with one or more of them as <see cref="Tabs"/>, or a
/// <see cref="Split"/> into parts. Its JSON is a layout file.
/// </summary>
[JsonObject(ItemNullValueHandling = NullValueHandling.Ignore)]
public sealed record PanelArrangement
{
    /// <summary>How much of the split's room this part takes; all parts together take 1.</summary>
    public double Share { get; init; } = 1;

    /// <summary>Names of panels, in the order of their tabs.</summary>
    public IReadOnlyList<string>? Tabs { get; init; }

    /// <summary>The panel that is seen, where there are several.</summary>
    public string? InFront { get; init; }

    [JsonConverter(typeof(StringEnumConverter))]
    public PanelSplit? Split { get; init; }

    public IReadOnlyList<PanelArrangement>? Parts { get; init; }

    /// <summary>
    /// The same with each of the <paramref name="panels"/> in one place: others and empty places are left out, missing ones
    /// join the last place. None when not one of the panels stands in it.
    /// </summary>
    public PanelArrangement? Complete(IEnumerable<string> panels)
    {
        var missing = panels.ToList();
        return Keep(missing) is { } kept ? kept.Add(missing) with { Share = 1 } : null;
    }

    /// <summary>Takes the panels that it finds off the list, so that none stands in two places.</summary>
    private PanelArrangement? Keep(List<string> missing)
    {
        if (Parts is null)
        {
            List<string> tabs = [.. (Tabs ?? []).Where(missing.Remove)];
            return tabs.Count == 0 ? null : new() { Share = Share, Tabs = tabs, InFront = InFront is not null && tabs.Contains(InFront) ? InFront : tabs[0] };
        }

        List<PanelArrangement> parts = [.. Parts.Select(part => part?.Keep(missing)).OfType<PanelArrangement>()];
        if (parts.Count < 2) return parts.Count == 0 ? null : parts[0] with { Share = Share };
        var split = Split ?? PanelSplit.SideBySide;
        parts = [.. ShareOut(parts).SelectMany(part => part.Split == split ? part.Parts!.Select(inner => inner with { Share = inner.Share * part.Share }) : [part])];
        return new() { Share = Share, Split = split, Parts = parts };
    }

    private PanelArrangement Add(IReadOnlyList<string> panels) => Parts is null
        ? this with { Tabs = [.. Tabs!, .. panels] }
        : this with { Parts = [.. Parts.SkipLast(1), Parts[^1].Add(panels)] };

    /// <summary>A share that makes no sense becomes an equal one.</summary>
    private static IEnumerable<PanelArrangement> ShareOut(List<PanelArrangement> parts)
    {
        var shares = parts.ConvertAll(part => part.Share is > 0 and <= 1 ? part.Share : 1.0 / parts.Count);
        return parts.Zip(shares, (part, share) => part with { Share = share / shares.Sum() });
    }
}
