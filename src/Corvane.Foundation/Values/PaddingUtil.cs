namespace Corvane.Foundation;

public static class PaddingUtil
{
    /// <summary>The first <paramref name="minSize"/> bytes, with zeros behind them where there are fewer.</summary>
    public static byte[] PadBytes(ReadOnlySpan<byte> bytes, int minSize)
    {
        var padded = new byte[minSize];
        bytes[..Math.Min(bytes.Length, minSize)].CopyTo(padded);
        return padded;
    }

    public static string AddZerosToString(string numText, int minSize) => numText.PadLeft(minSize, '0');
}
