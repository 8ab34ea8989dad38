using System.Globalization;
using System.Text.RegularExpressions;

namespace Corvane.Foundation;

/// <summary>A part of a display text that has one colour, size and link. A colour is "#RRGGBB" or a name.</summary>
public sealed record DisplayRun(string Text, string? Colour = null, double? Size = null, DisplayLink? Link = null);

/// <summary>What a phrase leads to: "url" to a web address; "mail" and "moreinfo" to what the text's owner makes of them.</summary>
public sealed record DisplayLink(string Kind, string Target);

/// <summary>
/// Texts with markup for the screen: <c>&lt;color=#00FFFF&gt;m&lt;/color&gt;</c>, <c>&lt;size=20&gt;…&lt;/size&gt;</c>,
/// <c>&lt;url="https://…"&gt;…&lt;/url&gt;</c> and likewise mail and moreinfo. Anything else in angle brackets is text.
/// </summary>
public static partial class DisplayText
{
    private const string WordJoiner = "\u2060";

    /// <summary>
    /// Makes a text that the diver, a file or a server wrote stand in a display text as it is, whatever tags it holds. For a message as
    /// a whole: what others call things goes into it through <see cref="OneLine"/>.
    /// </summary>
    public static string Escape(string text) => DirectionMarks().Replace(text, "").Replace("<", "<" + WordJoiner, StringComparison.Ordinal);

    /// <summary>Makes a name or path stand in a display text: <see cref="OneLine"/> and <see cref="Escape"/>.</summary>
    public static string EscapeName(string? name) => Escape(OneLine(name));

    /// <summary>
    /// What a dive computer, a file or a server calls something, for a place that has one line for it. With breaks in it, or marks that
    /// turn letters round, a name could pass for what the application itself says.
    /// </summary>
    public static string OneLine(string? name) => Breaks().Replace(DirectionMarks().Replace(name ?? "", ""), " ");

    /// <summary>The beginning of such a name, for a list or a title.</summary>
    public static string Beginning(string? name, int length = 200) => OneLine(Shorten(name ?? "", length));

    /// <summary>Shortens a text, and keeps its lines. One from a file may have millions of letters, and hold up the window.</summary>
    public static string Shorten(string text, int length) => text.Length <= length
        ? text
        : text[..(char.IsHighSurrogate(text[length - 1]) ? length - 1 : length)] + "…";

    /// <summary>The text without its markup.</summary>
    public static string Plain(string text) => string.Concat(Read(text).Select(run => run.Text));

    public static IReadOnlyList<DisplayRun> Read(string text)
    {
        var runs = new List<DisplayRun>();
        var open = new Stack<(string Tag, DisplayRun Outside)>();
        var look = new DisplayRun("");
        var start = 0;
        foreach (Match tag in Tags().Matches(text))
        {
            var name = tag.Groups["name"].Value;
            var closes = tag.Groups["value"] is { Success: false };
            if (closes && open.All(other => other.Tag != name)) continue;

            AddUpTo(tag.Index);
            start = tag.Index + tag.Length;
            if (closes)
            {
                while (open.Peek().Tag != name) open.Pop();
                look = open.Pop().Outside;
            }
            else
            {
                open.Push((name, look));
                look = Apply(look, name, tag.Groups["value"].Value);
            }
        }

        AddUpTo(text.Length);
        return runs;

        void AddUpTo(int end)
        {
            if (end > start) runs.Add(look with { Text = text[start..end].Replace("<" + WordJoiner, "<", StringComparison.Ordinal) });
        }
    }

    private static DisplayRun Apply(DisplayRun look, string name, string value) => name switch
    {
        "color" => look with { Colour = value },
        "size" => double.TryParse(value, NumberStyles.Float, CultureInfo.InvariantCulture, out var size) && size > 0 ? look with { Size = size } : look,
        _ => look with { Link = new DisplayLink(name, value.Replace("<" + WordJoiner, "<", StringComparison.Ordinal)) },
    };

    [GeneratedRegex("""<(?:/(?<name>color|size|url|mail|moreinfo)|(?<name>color|size)=["']?(?<value>[#\w.]+)["']?|(?<name>url|mail|moreinfo)=(?:"(?<value>[^"]*)"|'(?<value>[^']*)'))>""")]
    private static partial Regex Tags();

    /// <summary>A single blank of any width is none: figures have such ones before their units.</summary>
    [GeneratedRegex(@"[\s\p{Cc}]{2,}|[\p{Cc}\u2028\u2029]")]
    private static partial Regex Breaks();

    /// <summary>They turn round what follows them. Hebrew and Arabic run from right to left without.</summary>
    [GeneratedRegex(@"[\u202A-\u202E\u2066-\u2069]")]
    private static partial Regex DirectionMarks();
}
