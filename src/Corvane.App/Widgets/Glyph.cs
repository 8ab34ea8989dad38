using Material.Icons;

namespace Corvane.App.Widgets;

/// <summary>The icons by the names that notices and rows give them: "cloud_upload", "hourglass_empty".</summary>
public static class Glyph
{
    public static MaterialIconKind? Find(string name) => name switch
    {
        "times" => MaterialIconKind.Close,
        "hourglass" => MaterialIconKind.TimerSand,
        "cloud_downloaded" => MaterialIconKind.CloudDownload,
        _ => Enum.TryParse<MaterialIconKind>(name.Replace("_", "", StringComparison.Ordinal), ignoreCase: true, out var kind) ? kind : null,
    };
}
