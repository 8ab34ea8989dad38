using System.Globalization;

namespace Corvane.DeviceProtocol;

/// <summary>The texts in which older dive computers are told bytes, and answer with them.</summary>
public static class DcMessageParser
{
    /// <summary>The codes of the characters, filled up with zeros. Fails with a character that has no code of one byte.</summary>
    public static string StringToPaddedHexString(string input, int length)
        => string.Join(' ', input.Select(character => checked((byte)character))
            .Concat(Enumerable.Repeat((byte)0, Math.Max(0, length - input.Length)))
            .Select(code => code.ToString("x2", CultureInfo.InvariantCulture)));

    /// <summary>The whole text when it hasn't the character.</summary>
    public static string ReturnStringAfterChar(string? diveComputerMessage, char splitCharacter)
        => diveComputerMessage is null ? "" : diveComputerMessage[(diveComputerMessage.IndexOf(splitCharacter, StringComparison.Ordinal) + 1)..];

    public static string RemoveAllDashesAndBlankSpace(string diveComputerMessage)
        => diveComputerMessage.Replace("-", "", StringComparison.Ordinal).Replace(" ", "", StringComparison.Ordinal);

    /// <summary>Four bytes, the highest first.</summary>
    public static string SystemTimestampToWdbi(long timestamp) => Pairs(timestamp.ToString("X8", CultureInfo.InvariantCulture));

    /// <summary>Four bytes, the highest first.</summary>
    public static string SystemTimeZoneToWdbi(int timestamp) => Pairs(timestamp.ToString("X8", CultureInfo.InvariantCulture));

    private static string Pairs(string digits) => string.Join(' ', digits.Chunk(2).Take(4).Select(pair => new string(pair)));
}
