using System.Text;
using System.Text.RegularExpressions;

namespace Corvane.Foundation;

/// <summary>
/// Makes one part of a path out of text that comes from outside: a device, another program's file, the cloud.
/// The result is a valid name on Windows, macOS and Linux alike and never leads out of its folder.
/// </summary>
public static partial class SafeFileName
{
    /// <summary>Linux allows 255 bytes; the rest is room for what callers add, such as ".temp" or a number.</summary>
    public const int MaxBytes = 200;

    private const int MaxExtensionBytes = 20;

    /// <summary>For a file name or path from elsewhere: only what stands behind the last slash or backslash counts.</summary>
    public static string FromPath(string? path, string whenEmpty = "unnamed")
        => FromText(path?[(path.LastIndexOfAny(['/', '\\']) + 1)..], whenEmpty);

    /// <summary>For a name put together from texts, where a slash is a character like any other ("Wreck N/S").</summary>
    public static string FromText(string? text, string whenEmpty = "unnamed")
    {
        // Windows drops dots and blanks from the end of a name, so two names would mean one file.
        var name = Shorten(Forbidden().Replace((text ?? "").Trim(), "_")).TrimEnd('.', ' ');
        if (name.Length == 0) return whenEmpty;
        return ReservedByWindows().IsMatch(name) ? "_" + name : name;
    }

    private static string Shorten(string name)
    {
        if (Encoding.UTF8.GetByteCount(name) <= MaxBytes) return name;
        var extension = Path.GetExtension(name);
        if (Encoding.UTF8.GetByteCount(extension) > MaxExtensionBytes) extension = "";

        var room = MaxBytes - Encoding.UTF8.GetByteCount(extension);
        var stem = new StringBuilder();
        foreach (var character in name.EnumerateRunes())
        {
            room -= character.Utf8SequenceLength;
            if (room < 0) break;
            stem.Append(character);
        }

        return stem + extension;
    }

    [GeneratedRegex("""[<>:"/\\|?*\p{Cc}]""")]
    private static partial Regex Forbidden();

    [GeneratedRegex(@"^(con|prn|aux|nul|conin\$|conout\$|(com|lpt)[0-9¹²³]) *(\.|$)", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex ReservedByWindows();
}
