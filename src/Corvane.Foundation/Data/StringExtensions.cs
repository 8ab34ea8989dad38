using System.Text;

namespace Corvane.Foundation;

public static class StringExtensions
{
    /// <summary>A text small enough, and plain enough, to travel inside JSON.</summary>
    public static string ToCompressedString(this string text)
        => Convert.ToBase64String(CompressedBlob.Pack(Encoding.UTF8.GetBytes(text), blockSize: 1));

    /// <summary>The empty text when the compressed one is damaged.</summary>
    public static string FromCompressedString(this string? compressedText)
    {
        try
        {
            return Encoding.UTF8.GetString(CompressedBlob.Unpack(Convert.FromBase64String(compressedText!)));
        }
        catch (Exception e)
        {
            LogManager.Trace("Exception in StringExtensions.FromCompressedString() -- " + e.Message, LogManager.LOGLEVEL.ERROR);
            return "";
        }
    }
}
