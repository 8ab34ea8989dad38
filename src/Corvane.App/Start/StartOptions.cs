using System.Globalization;

namespace Corvane.App.Start;

/// <summary>
/// What the command line asks for: <c>--size 1280x720</c>, <c>--data FOLDER</c> in place of the user's own log book,
/// <c>--picture FILE</c>, which shows a new installation unless a data folder is named too, <c>--simulate FOLDER</c> for
/// the connector, which then plays the dive computers whose log files are there.
/// </summary>
public sealed record StartOptions(double Width = 1440, double Height = 900, string? DataFolder = null, string? PicturePath = null)
{
    public static StartOptions Read(IReadOnlyList<string> args)
    {
        var options = new StartOptions();
        for (var i = 0; i + 1 < args.Count; i++)
        {
            if (args[i] == "--picture") options = options with { PicturePath = Path.GetFullPath(args[++i]) };
            else if (args[i] == "--data") options = options with { DataFolder = Path.GetFullPath(args[++i]) };
            else if (args[i] == "--simulate") Environment.SetEnvironmentVariable("CORVANE_SIMULATE", Path.GetFullPath(args[++i]));
            else if (args[i] == "--size" && TryReadSize(args[++i], out var width, out var height))
                options = options with { Width = width, Height = height };
        }

        return options;
    }

    private static bool TryReadSize(string text, out double width, out double height)
    {
        height = 0;
        var sides = text.Split('x');
        return double.TryParse(sides[0], NumberStyles.None, CultureInfo.InvariantCulture, out width)
            && sides.Length == 2
            && double.TryParse(sides[1], NumberStyles.None, CultureInfo.InvariantCulture, out height)
            && width > 0 && height > 0;
    }
}
