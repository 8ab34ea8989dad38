using System.Text.RegularExpressions;

namespace Corvane.Foundation;

/// <summary>The one log call. Tags each text with its level and hands it to <see cref="Sink"/>; never throws.</summary>
public static partial class LogManager
{
    public enum LOGLEVEL
    {
        DEBUG = 0,
        GENERAL = 1,
        WARNING = 2,
        ERROR = 3,
    }

    public static class ColourStrings
    {
        public const string DEBUG = "00FFFF";
        public const string GENERAL = "E8E8E8";
        public const string WARNING = "BBBB00";
        public const string ERROR = "FF0000";
    }

    /// <summary>Where the lines go; must accept them from any thread. Starts as the standard error stream.</summary>
    public static Action<LOGLEVEL, string> Sink { get; set; } = (_, line) => Console.Error.WriteLine(line);

    public static void Trace(string? input, LOGLEVEL logLevel) => TraceNative(input, logLevel);

    public static void TraceNative(string? input, LOGLEVEL logLevel)
    {
        switch (logLevel)
        {
            case LOGLEVEL.GENERAL:
                Write(LOGLEVEL.GENERAL, "[GENERAL]: " + input);
                break;
            case LOGLEVEL.WARNING:
                Write(LOGLEVEL.WARNING, "[WARNING]: " + input);
                break;
            case LOGLEVEL.ERROR:
                Write(LOGLEVEL.ERROR, "[ERROR]: " + input);
                break;
        }
    }

    /// <summary>The coloured variant of a developer's console: no prefix, no line breaks, debug lines too.</summary>
    public static void TraceEditor(string? input, LOGLEVEL logLevel)
    {
        var text = Unprintable().Replace(input ?? "", "");
        switch (logLevel)
        {
            case LOGLEVEL.DEBUG:
                Write(LOGLEVEL.GENERAL, ApplyColour(ColourStrings.DEBUG, text));
                break;
            case LOGLEVEL.GENERAL:
                Write(LOGLEVEL.GENERAL, ApplyColour(ColourStrings.GENERAL, text));
                break;
            case LOGLEVEL.WARNING:
                Write(LOGLEVEL.WARNING, ApplyColour(ColourStrings.WARNING, text));
                break;
            case LOGLEVEL.ERROR:
                Write(LOGLEVEL.ERROR, ApplyColour(ColourStrings.ERROR, text));
                break;
        }
    }

    public static string ApplyColour(string colour, string text) => UIStandards.ApplyColour(colour, text);

    private static void Write(LOGLEVEL channel, string line)
    {
        try
        {
            // The text may be from a file or a device, and a terminal obeys such characters.
            Sink(channel, Controls().Replace(line, ""));
        }
        catch (Exception)
        {
            // A log that cannot be written must not stop the work it tells of.
        }
    }

    /// <summary>All but line breaks and tabs.</summary>
    [GeneratedRegex(@"[\p{Cc}-[\r\n\t]]|\r(?!\n)")]
    private static partial Regex Controls();

    [GeneratedRegex(@"\p{C}+")]
    private static partial Regex Unprintable();
}
