namespace Corvane.LogBook.DiveComputers;

/// <summary>What a firmware image tells. Only its last 24 bytes are not enciphered.</summary>
public static class FirmwareAESUtil
{
    private const int TrailerLength = 24;

    /// <summary>
    /// The firmware id for which the image is made, such as "02-0A"; none when it is no image: too short, or a text, such as
    /// the page of a network that wants its users to sign in.
    /// </summary>
    public static string? GetTargetId(byte[] image)
        => image.Length < TrailerLength || IsText(image) ? null : BitConverter.ToString(image, image.Length - 7, 2);

    // What is enciphered has all bytes, and texts have none of the first nine.
    private static bool IsText(ReadOnlySpan<byte> file) => !file.ContainsAnyInRange((byte)0, (byte)8);

    /// <summary>A path as some systems' choosers give it, as the path that it means.</summary>
    public static string NormalizeFirmwarePath(string path)
    {
        if (path.StartsWith("/content:/", StringComparison.OrdinalIgnoreCase)) path = path[1..];
        const string Content = "content:/";
        if (!path.StartsWith(Content, StringComparison.OrdinalIgnoreCase)) return Uri.UnescapeDataString(path);
        return path.StartsWith(Content + "/", StringComparison.OrdinalIgnoreCase) ? path : $"{Content}/{path[Content.Length..]}";
    }
}
