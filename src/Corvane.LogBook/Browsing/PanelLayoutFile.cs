using Newtonsoft.Json;

namespace Corvane.LogBook.Browsing;

/// <summary>An arrangement of the panels as a file: that of an account, one that ships with the application, or one that the diver saved.</summary>
public static class PanelLayoutFile
{
    public const string Extension = "layout";

    /// <summary>Far more than a layout ever needs. A longer file is something else, and isn't read.</summary>
    private const int LongestFile = 100_000;

    /// <summary>The layout of the account whose files lie in the folder.</summary>
    public static string PathInAccount(string folder) => Path.Combine(folder, "currentLayout.Layout");

    public static string PathOfPreset(string name) => Path.Combine(FileUtil.ShippedFolder, "Layouts", name + ".Layout");

    /// <summary>Fails with an <see cref="InvalidDataException"/> for a file that is no layout.</summary>
    /// <param name="panels">All panels. Those that the file lacks are added.</param>
    public static PanelArrangement Read(string path, IEnumerable<string> panels)
    {
        try
        {
            if (!FileUtil.IsEmpty(path) && new FileInfo(path).Length <= LongestFile && KeptText.Read(path).Value.FromJson<PanelArrangement>()?.Complete(panels) is { } arrangement) return arrangement;
        }
        catch (JsonException ex)
        {
            throw new InvalidDataException($"{path} is no panel layout.", ex);
        }

        throw new InvalidDataException($"{path} is no panel layout.");
    }

    /// <summary>The arrangement of the account whose files lie in the folder. A file that is none is kept beside the next one.</summary>
    public static PanelArrangement ReadInAccount(string folder, IEnumerable<string> panels)
    {
        try
        {
            return Read(PathInAccount(folder), panels);
        }
        catch (InvalidDataException)
        {
            KeptText.SetAside(PathInAccount(folder));
            throw;
        }
    }

    /// <summary>The arrangement for an account that has none yet. Earlier versions had only this one, and kept its two splitters as preferences.</summary>
    public static PanelArrangement ReadFirst(IEnumerable<string> panels)
    {
        var first = Divide(Read(PathOfPreset("CorvaneDesktop"), panels), "ProfileShareOfScreen");
        return first with { Parts = [first.Parts![0], Divide(first.Parts[1], "TableShareOfScreen")] };
    }

    /// <summary>Keeps the arrangement with the account whose files lie in the folder.</summary>
    public static void Keep(string folder, PanelArrangement arrangement) => KeptText.Write(PathInAccount(folder), arrangement.ToJson(Formatting.Indented));

    public static void Write(string path, PanelArrangement arrangement) => WholeFile.WriteText(path, arrangement.ToJson(Formatting.Indented));

    private static PanelArrangement Divide(PanelArrangement split, string preference) => Preferences.GetFloat(preference) is > 0 and < 1 and var share
        ? split with { Parts = [split.Parts![0] with { Share = share }, split.Parts[1] with { Share = 1 - share }] }
        : split;
}
