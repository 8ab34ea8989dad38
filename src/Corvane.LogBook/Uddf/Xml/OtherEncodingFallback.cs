using System.Text;

namespace Corvane.LogBook.Uddf;

/// <summary>Reads bytes that are invalid in a text's encoding by another one, which has a character for each byte.</summary>
internal sealed class OtherEncodingFallback(Encoding other) : DecoderFallback
{
    /// <summary>One for each invalid byte, of which UTF-8 never reports more than four at once.</summary>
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
