using System.Text;

namespace Corvane.Foundation;

/// <summary>
/// A long text that is seldom needed. It stays in UTF-8, as the database holds it: that takes half the memory of a string, which
/// counts where thousands are read.
/// </summary>
public sealed class Utf8Text(byte[] utf8)
{
    public Utf8Text(string text)
        : this(Encoding.UTF8.GetBytes(text))
    {
    }

    internal ReadOnlySpan<byte> Bytes => utf8;

    /// <summary>Decodes the text, each time anew.</summary>
    public override string ToString() => Encoding.UTF8.GetString(utf8);
}
