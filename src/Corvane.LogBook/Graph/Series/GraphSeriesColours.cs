using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>Colours of the series by their colour keys.</summary>
public static class GraphSeriesColours
{
    private const string SeriesKeyColours = "SeriesKeyColours";

    private static readonly IReadOnlyDictionary<string, OxyColor> OnScreen = Load(SeriesKeyColours);

    public static OxyColor Depth => Get("depth");

    /// <summary>The colour on the screen; none for an unknown key.</summary>
    public static OxyColor Get(string key) => OnScreen.GetValueOrDefault(key);

    /// <summary>Reads one of the lists of colours that ship with the program. Each has all colour keys.</summary>
    public static IReadOnlyDictionary<string, OxyColor> Load(string name)
        => FileUtil.LoadStringResource(name + ".json", out var json)
            ? json.FromJson<Dictionary<string, string>>()!.ToDictionary(colour => colour.Key, colour => OxyColor.Parse(colour.Value))
            : new Dictionary<string, OxyColor>();
}
