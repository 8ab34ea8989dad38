using System.Buffers.Binary;

namespace Corvane.DeviceProtocol;

/// <summary>Makes the picture that a dive computer shows when it is turned on into what the dive computer takes.</summary>
/// <remarks>
/// <code>
/// 0-3        format
/// 4-5        width
/// 6-7        height
/// 8-11       length of header, colour table and pixels, as the format counts them
/// 12-15      length of the colour table
/// 16 …       pixels by column from the left, each from the bottom up: 5 bits red, 6 green, 5 blue; low byte first
/// last 4     CRC
/// </code>
/// </remarks>
public static class SplashScreenHelper
{
    /// <summary>16-bit colours, which all dive computers with a colour screen take.</summary>
    public const int SixteenBitFormat = 2;

    private const int EightBitFormat = 1;
    private const int HeaderLength = 16;
    private const uint CrcPolynomial = 0x04C11DB7;

    /// <param name="pixels">As 0xAARRGGBB, row after row from the left, the bottom row first. Missing ones are black.</param>
    public static byte[] GetUpdateImage(ReadOnlySpan<uint> pixels, int width, int height, int format = SixteenBitFormat)
    {
        var image = FormatImageForDiveComputer(pixels, width, height, (byte)format);
        return [.. image, .. CalculateImageFileCRC(image)];
    }

    private static byte[] FormatImageForDiveComputer(ReadOnlySpan<uint> pixels, int width, int height, byte format)
    {
        var image = new byte[HeaderLength + (2 * width * height)];
        var colourTable = format == EightBitFormat ? 1024 : 0;
        var pixelLength = format == SixteenBitFormat ? 2 : 1;
        image[3] = format;
        BinaryPrimitives.WriteUInt16BigEndian(image.AsSpan(4), (ushort)width);
        BinaryPrimitives.WriteUInt16BigEndian(image.AsSpan(6), (ushort)height);
        BinaryPrimitives.WriteInt32BigEndian(image.AsSpan(8), HeaderLength + colourTable + (pixelLength * width * height));
        BinaryPrimitives.WriteInt32BigEndian(image.AsSpan(12), colourTable);

        for (var i = 0; i < Math.Min(pixels.Length, width * height); i++)
        {
            var (row, column) = Math.DivRem(i, width);
            BinaryPrimitives.WriteUInt16LittleEndian(image.AsSpan(HeaderLength + (2 * ((column * height) + row))), ToRgb565(pixels[i]));
        }

        return image;
    }

    private static ushort ToRgb565(uint pixel) => (ushort)(((pixel >> 8) & 0xF800) | ((pixel >> 5) & 0x07E0) | ((pixel >> 3) & 0x001F));

    /// <summary>CRC-32/MPEG-2 of the bytes, each four of them in reverse: the dive computer reads them as numbers.</summary>
    internal static byte[] CalculateImageFileCRC(ReadOnlySpan<byte> image)
    {
        var crc = uint.MaxValue;
        for (; image.Length >= 4; image = image[4..])
        {
            crc ^= BinaryPrimitives.ReadUInt32LittleEndian(image);
            for (var bit = 0; bit < 32; bit++) crc = (crc << 1) ^ (crc >> 31 == 1 ? CrcPolynomial : 0);
        }

        return BitBuddy.ToQuad(crc);
    }
}
