/*
 * Parses in one pass over a span that shrinks from the front: Read takes a key up to the comma,
 * then ReadQuoted or ReadLine takes the text and moves the span on to the next line.
 */
namespace Corvane.Foundation;

/// <summary>Reads a table of two columns, key and text, written as CSV with a heading line and plain line feeds.</summary>
internal static class TextTable
{
    public static Dictionary<string, string> Read(ReadOnlySpan<char> csv)
    {
        var texts = new Dictionary<string, string>();
        ReadLine(ref csv);
        while (!csv.IsEmpty)
        {
            var comma = csv.IndexOf(',');
            if (comma < 0) throw new FormatException($"A line has no text: {csv.Trim()}");
            var key = csv[..comma].ToString();
            csv = csv[(comma + 1)..];
            if (!texts.TryAdd(key, csv is ['"', ..] ? ReadQuoted(ref csv) : ReadLine(ref csv).ToString()))
                throw new FormatException($"Two texts have the key {key}");
        }

        return texts;
    }

    /// <summary>
    /// A last line without a line feed takes all that is left, which ends the loop in Read.
    /// </summary>
    private static ReadOnlySpan<char> ReadLine(ref ReadOnlySpan<char> csv)
    {
        var end = csv.IndexOf('\n');
        var line = end < 0 ? csv : csv[..end];
        csv = end < 0 ? [] : csv[(end + 1)..];
        return line;
    }

    /// <summary>A quoted text may hold commas, line breaks and doubled quotes.</summary>
    private static string ReadQuoted(ref ReadOnlySpan<char> csv)
    {
        // For "a""b" the first inner quote sets end to 3, its double moves it to 4 and the closing
        // quote to 6, so csv[1..5] is a""b, which becomes a"b.
        var end = 1;
        while (csv[end..].IndexOf('"') is >= 0 and var next)
        {
            end += next + 1;
            if (csv[end..] is ['"', ..])
            {
                end++;
                continue;
            }

            var text = csv[1..(end - 1)].ToString().Replace("\"\"", "\"", StringComparison.Ordinal);
            csv = csv[end..];
            // Skips to the end of the line, where the next key starts.
            ReadLine(ref csv);
            return text;
        }

        throw new FormatException($"A quoted text has no end: {csv}");
    }
}
