using System.Text.RegularExpressions;

namespace Corvane.LogBook.Browsing;

/// <summary>How a number and its unit stand together wherever the diver reads them: "17.3 m", with a small space.</summary>
public static partial class NumberWithUnit
{
    /// <summary>No line ends in it.</summary>
    public const string Space = "\u202F";

    /// <summary>Puts the small space into a text of figures, "17.3m 5min 30s", in place of whatever stands there.</summary>
    public static string SetApart(string figures) => BeforeUnit().Replace(figures, Space);

    [GeneratedRegex(@"(?<=\d)[^\S\n]*(?=[\p{L}°%])")]
    private static partial Regex BeforeUnit();
}
