using System.Buffers;
using System.Text;
using System.Text.RegularExpressions;

namespace Corvane.LogBook.Uddf;

/// <summary>
/// The text of an XML file, in the encoding that it is really in. What must not be in XML is left out, since otherwise one
/// control character in a note would cost the diver the whole file.
/// </summary>
internal sealed partial class XmlFileText : StreamReader
{
    private const int LongestDeclaration = 200;

    /// <summary>Used for texts that claim to be ISO-8859-1, and for bytes that are invalid in UTF-8.</summary>
    private static readonly Encoding Windows = CodePagesEncodingProvider.Instance.GetEncoding("windows-1252")!;

    private static readonly Encoding Utf8 = Encoding.GetEncoding("utf-8", EncoderFallback.ReplacementFallback, new OtherEncodingFallback(Windows));

    private static readonly SearchValues<char> Forbidden
        = SearchValues.Create([.. Enumerable.Range(0, ' ').Select(code => (char)code).Except("\t\n\r"), '\uFFFE', '\uFFFF']);

    private bool _hasBegun;

    /// <param name="file">Must be seekable, as its beginning is read twice.</param>
    public XmlFileText(Stream file)
        : base(file, FindEncoding(file), detectEncodingFromByteOrderMarks: true)
    {
    }

    public override int Read(char[] buffer, int index, int count)
    {
        while (base.Read(buffer, index, count) is > 0 and var read)
        {
            var text = buffer.AsSpan(index, read);
            if (!_hasBegun)
            {
                // Before the declaration there must be nothing, not even a blank line.
                var start = text.IndexOf('<');
                if (start > 0 && text[..start].IsWhiteSpace()) text[..start].Clear();
                _hasBegun = true;
            }

            if (RemoveForbidden(text) is > 0 and var left) return left;
        }

        return 0;
    }

    /// <summary>Moves the allowed characters to the beginning, and returns how many there are.</summary>
    private static int RemoveForbidden(Span<char> text)
    {
        var left = text.IndexOfAny(Forbidden);
        if (left < 0) return text.Length;
        foreach (var character in text[left..])
            if (!Forbidden.Contains(character)) text[left++] = character;
        return left;
    }

    private static Encoding FindEncoding(Stream file)
    {
        Span<byte> start = stackalloc byte[LongestDeclaration];
        start = start[..file.ReadAtLeast(start, start.Length, throwOnEndOfStream: false)];
        file.Position = 0;
        if (start is [not 0, 0, ..]) return Encoding.Unicode;
        if (start is [0, not 0, ..]) return Encoding.BigEndianUnicode;
        var name = DeclaredEncoding().Match(Encoding.Latin1.GetString(start)).Groups["name"].Value;
        if (name.Equals(Encoding.Latin1.WebName, StringComparison.OrdinalIgnoreCase)) return Windows;
        // Some programs make the text in memory, where it is UTF-16 and says so, and then save it as UTF-8. That such a
        // declaration can be read at all, a byte for each character, shows that it is wrong. The provider has no UTF-16.
        return CodePagesEncodingProvider.Instance.GetEncoding(name) ?? Utf8;
    }

    [GeneratedRegex("""^\s*<\?xml[^>]*\sencoding\s*=\s*["'](?<name>[^"']+)""")]
    private static partial Regex DeclaredEncoding();
}
