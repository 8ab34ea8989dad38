using System.Runtime.InteropServices;
using Corvane.DeviceProtocol;
using SkiaSharp;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Turns a picture into the one that a dive computer shows when it is turned on.</summary>
public static class DiveComputerImageProcessor
{
    public const int DIVECOMPUTER_STARTUP_IMAGE_WIDTH = 320;
    public const int DIVECOMPUTER_STARTUP_IMAGE_HEIGHT = 240;

    /// <summary>The start-up picture as older dive computers are sent it.</summary>
    public static string IMAGE_DATA_PATH => Path.Combine(PersistentData.Folder, "splashScreen");

    /// <summary>The start-up picture as a PNG that people can look at.</summary>
    public static string DEBUG_PNG_DATA_PATH => IMAGE_DATA_PATH + ".png";

    /// <summary>None when there is no such file, or it is no picture or one too large.</summary>
    public static SKBitmap? LoadImageFromFile(string path)
        => !FileUtil.IsEmpty(path) && PatientFile.ReadBytes(path).ValueOrDefault is { } content ? PictureFile.Decode(content) : null;

    /// <summary>The picture in its own size, ready to be sent; none when the bytes are no picture.</summary>
    /// <param name="picture">As in a picture file.</param>
    public static byte[]? GetUpdateImageFromTexture(byte[] picture)
    {
        using var decoded = PictureFile.Decode(picture);
        return decoded is null ? null : GetUpdateImage(decoded);
    }

    /// <summary>The picture of a file in the size of most screens, ready to be sent; none when there is none.</summary>
    public static byte[]? GetUpdateImageFromFile(string path)
    {
        using var picture = LoadImageFromFile(path);
        using var scaled = picture is null ? null : Scale(picture);
        return scaled is null ? null : GetUpdateImage(scaled);
    }

    /// <summary>Puts the picture of a file where older dive computers are sent it from. When that fails, nothing lies there.</summary>
    /// <param name="path">Of a picture file.</param>
    /// <param name="reply">What the dive computer said about its pictures: 1 first when it takes some, and their format as the sixth byte.</param>
    /// <returns>The picture as it will be seen; none when there is none, or none that the dive computer takes.</returns>
    public static SKBitmap? GetUpdateImageForFile(string path, byte[] reply)
    {
        PatientFile.Delete(IMAGE_DATA_PATH);
        PatientFile.Delete(DEBUG_PNG_DATA_PATH);
        if (reply is not [1, _, _, _, _, SplashScreenHelper.SixteenBitFormat, ..]) return null;
        using var picture = LoadImageFromFile(path);
        if (picture is null) return null;
        var scaled = Scale(picture);
        using var png = scaled.Encode(SKEncodedImageFormat.Png, 100);
        WholeFile.Write(DEBUG_PNG_DATA_PATH, png.ToArray());
        WholeFile.Write(IMAGE_DATA_PATH, GetUpdateImage(scaled));
        return scaled;
    }

    /// <summary>Each pixel is the nearest of the original, whatever shape that has.</summary>
    private static SKBitmap Scale(SKBitmap picture)
    {
        var scaled = new SKBitmap(picture.Info.WithSize(DIVECOMPUTER_STARTUP_IMAGE_WIDTH, DIVECOMPUTER_STARTUP_IMAGE_HEIGHT));
        picture.ScalePixels(scaled, SKSamplingOptions.Default);
        return scaled;
    }

    private static byte[] GetUpdateImage(SKBitmap picture)
    {
        var rows = MemoryMarshal.Cast<byte, uint>(picture.GetPixelSpan());
        var fromBelow = new uint[rows.Length];
        for (var row = 0; row < picture.Height; row++) rows.Slice(row * picture.Width, picture.Width).CopyTo(fromBelow.AsSpan((picture.Height - 1 - row) * picture.Width));
        return SplashScreenHelper.GetUpdateImage(fromBelow, picture.Width, picture.Height);
    }
}
