using System.Text;

namespace Corvane.LogBook.Uddf;

/// <summary>Reads the bytes that a text's encoding doesn't have as those of another one, which has a character for each byte.</summary>
internal sealed class OtherEncodingFallback(Encoding other) : DecoderFallback
{
    /// <summary>UTF-8 has no longer letters.</summary>
    public override int MaxCharCount => 4;

    public override DecoderFallbackBuffer CreateFallbackBuffer() => new Characters(other);

    private sealed class Characters(Encoding other) : DecoderFallbackBuffer
    {
        private string _text = "";
        private int _next;

        public override int Remaining => _text.Length - _next;

        public override bool Fallback(byte[] bytesUnknown, int index)
        {
            (_text, _next) = (other.GetString(bytesUnknown), 0);
            return true;
        }

        public override char GetNextChar() => Remaining > 0 ? _text[_next++] : '\0';

        public override bool MovePrevious()
        {
            if (_next == 0) return false;
            _next--;
            return true;
        }

        public override void Reset() => (_text, _next) = ("", 0);
    }
}
