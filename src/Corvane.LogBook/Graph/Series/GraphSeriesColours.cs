using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>Colours of the series by their colour keys.</summary>
public static class GraphSeriesColours
{
    private const string SeriesKeyColours = "SeriesKeyColours";

    private static readonly IReadOnlyDictionary<string, OxyColor> OnScreen = Load(SeriesKeyColours);

    public static OxyColor Depth => Get("depth");

    /// <summary>On the screen; no colour for an unknown key.</summary>
    public static OxyColor Get(string key) => OnScreen.GetValueOrDefault(key);

    /// <summary>One of the lists that ship with the program, each with all colour keys.</summary>
    public static IReadOnlyDictionary<string, OxyColor> Load(string name)
        => FileUtil.LoadStringResource(name + ".json", out var json)
            ? json.FromJson<Dictionary<string, string>>()!.ToDictionary(colour => colour.Key, colour => OxyColor.Parse(colour.Value))
            : new Dictionary<string, OxyColor>();
}
