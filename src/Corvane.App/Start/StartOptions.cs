/*
 * Turns the command line into one immutable record that decides how Main starts the program. Read
 * goes from left to right and copies the record for each switch, so a repeated one takes its last
 * value. Unknown arguments are skipped silently, and --simulate sets an environment variable
 * instead.
 */
using System.Globalization;
using Avalonia;
using Corvane.LogBook.Partner;

namespace Corvane.App.Start;

/// <summary>What the command line asks for. The switches are those of <c>Resources/help.txt</c>.</summary>
/// <param name="Link">The link in a browser that led here. Arguments after it are ignored, since somebody else wrote them.</param>
public sealed record StartOptions(Size? Size = null, string? DataFolder = null, string? PicturePath = null, string? Link = null, bool IsPhone = false, bool WantsHelp = false)
{
    public static StartOptions Read(IReadOnlyList<string> args)
    {
        var options = new StartOptions();
        for (var i = 0; i < args.Count; i++)
        {
            if (args[i].StartsWith(DeepLinkService.CORVANE_CLOUD_PROTOCOL + ":", StringComparison.OrdinalIgnoreCase)) return options with { Link = args[i] };
            // Switches without a value stand before the test for the last argument, since those
            // after it read the next one and would run past the end.
            if (args[i] == "--help") options = options with { WantsHelp = true };
            else if (args[i] == "--phone") options = options with { IsPhone = true };
            else if (i + 1 == args.Count) break;
            else if (args[i] == "--picture") options = options with { PicturePath = Path.GetFullPath(args[++i]) };
            else if (args[i] == "--data") options = options with { DataFolder = Path.GetFullPath(args[++i]) };
            else if (args[i] == "--simulate") Environment.SetEnvironmentVariable("CORVANE_SIMULATE", Path.GetFullPath(args[++i]));
            else if (args[i] == "--size") options = options with { Size = ReadSize(args[++i]) };
        }

        return options;
    }

    /// <summary>
    /// "1440x900" gives 1440 by 900; "1440" or "0x900" gives null, as if no size were asked for.
    /// </summary>
    private static Size? ReadSize(string text)
        => text.Split('x') is [var width, var height] && ReadSide(width) is { } x && ReadSide(height) is { } y ? new Size(x, y) : null;

    /// <summary>
    /// NumberStyles.None admits digits only, so a sign or space gives null.
    /// </summary>
    private static int? ReadSide(string text) => int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var side) && side > 0 ? side : null;
}
