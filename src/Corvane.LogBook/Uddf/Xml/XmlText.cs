using System.Xml;

namespace Corvane.LogBook.Uddf;

internal static class XmlText
{
    /// <summary>XML can't hold control characters but line ends and tabs. Half a surrogate pair becomes U+FFFD.</summary>
    public static string WithoutControlCharacters(string text)
    {
        var isClean = true;
        for (var i = 0; i < text.Length && isClean; i++) isClean = XmlConvert.IsXmlChar(text[i]);
        if (isClean) return text;
        return string.Concat(text.EnumerateRunes().Where(rune => rune.Value > char.MaxValue || XmlConvert.IsXmlChar((char)rune.Value)));
    }
}
