using System.Globalization;
using System.Text.RegularExpressions;
using Corvane.DeviceProtocol;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>
/// What a connector program says in one line, such as "[Info #521] 31-32-33" or "[receive] 512/4096".
/// </summary>
/// <param name="Code">One of <see cref="LinkStatusCode"/>; 0 for a line without one.</param>
/// <param name="Text">What stands behind the first bracket.</param>
internal sealed partial record ProgramLine(int Code, string Text)
{
    /// <summary>How far a transfer is: bytes done and all bytes.</summary>
    public (int Complete, int Total)? Progress { get; private init; }

    /// <summary>The text in the last of several pairs of brackets: with the details of a connection, that is the device's id.</summary>
    public string LastBracket { get; private init; } = "";

    public static ProgramLine Read(string line)
    {
        line = line.Replace("\0", "", StringComparison.Ordinal);
        var text = DcMessageParser.ReturnStringAfterChar(line, ']').Trim();
        return new(GetCode(line), text)
        {
            Progress = Fraction().Match(text) is { Success: true } fraction ? (ReadNumber(fraction.Groups[1]), ReadNumber(fraction.Groups[2])) : null,
            LastBracket = Brackets().Match(line).Groups[1].Value,
        };
    }

    private static int GetCode(string line)
    {
        if (Has("[bluetoothconnection]")) return 0;
        if (Has("[send]")) return LinkStatusCode.SENDING;
        if (Has("[receive]")) return LinkStatusCode.RECEIVING;
        return Number().Match(line) is { Success: true } number ? ReadNumber(number.Groups[1]) : 0;

        bool Has(string mark) => line.Contains(mark, StringComparison.OrdinalIgnoreCase);
    }

    private static int ReadNumber(Group digits) => int.TryParse(digits.ValueSpan, NumberStyles.None, CultureInfo.InvariantCulture, out var number) ? number : 0;

    [GeneratedRegex(@"#([0-9]{2,3})\]")]
    private static partial Regex Number();

    [GeneratedRegex(@"^([0-9]+)/([0-9]+)")]
    private static partial Regex Fraction();

    [GeneratedRegex(@"\[.*?\].*\[(.*?)\]")]
    private static partial Regex Brackets();
}
