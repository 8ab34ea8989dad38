using System.Globalization;

namespace Corvane.LogBook.Browsing;

/// <summary>A piece of a filter expression. Only a value carries a text, and a number or date when the text is one.</summary>
internal readonly record struct FilterToken(FilterTokenKind Kind, string Written = "", double? Number = null, DateTime? Date = null)
{
    /// <summary>What texts are compared with: 12.50 is 12.5.</summary>
    public string Text => Number?.ToString(CultureInfo.CurrentCulture) ?? Date?.ToString(CultureInfo.CurrentCulture) ?? Written;
}

internal enum FilterTokenKind
{
    Value,
    LessThan,
    GreaterThan,
    EqualTo,
    Contains,
    And,
    Or,
    Not,
    Open,
    Close,
}

/// <summary>Cuts the text of the search box into tokens.</summary>
internal static class FilterTokenizer
{
    /// <summary>None when the text is no expression, for it has an unknown character.</summary>
    public static IReadOnlyList<FilterToken>? Scan(string expression)
    {
        var tokens = new List<FilterToken>();
        for (var i = 0; i < expression.Length;)
        {
            var character = expression[i];
            if (char.IsWhiteSpace(character))
            {
                i++;
            }
            else if (character is '\'' or '"')
            {
                // The end of a quote may still have to be typed.
                var end = expression.IndexOf(character, i + 1) is >= 0 and var closing ? closing : expression.Length;
                tokens.Add(new FilterToken(FilterTokenKind.Value, expression[(i + 1)..end]));
                i = end + 1;
            }
            else if (IsInWord(expression, i))
            {
                var start = i;
                while (i < expression.Length && IsInWord(expression, i)) i++;
                tokens.Add(ReadWord(expression[start..i]));
            }
            else if (ReadSign(character) is { } kind)
            {
                tokens.Add(new FilterToken(kind));
                i++;
            }
            else
            {
                return null;
            }
        }

        return tokens;
    }

    public static FilterToken ReadWord(string word) => word.ToLowerInvariant() switch
    {
        "or" => new FilterToken(FilterTokenKind.Or),
        "and" => new FilterToken(FilterTokenKind.And),
        "not" => new FilterToken(FilterTokenKind.Not),
        "contains" => new FilterToken(FilterTokenKind.Contains),
        _ when ReadNumber(word.WithPlainDigits()) is { } number => new FilterToken(FilterTokenKind.Value, word, number),
        _ when ReadDate(word.WithPlainDigits()) is { } date => new FilterToken(FilterTokenKind.Value, word, Date: date),
        _ => new FilterToken(FilterTokenKind.Value, word),
    };

    /// <summary>Any other character ends the word, but for the diver's own decimal mark behind a digit.</summary>
    private static bool IsInWord(string expression, int index)
        => char.IsLetterOrDigit(expression[index]) || expression[index] is '-' or '.'
            || (index > 0 && char.IsDigit(expression[index - 1]) && (index + 1 == expression.Length || char.IsDigit(expression[index + 1]))
                && CultureInfo.CurrentCulture.NumberFormat.NumberDecimalSeparator.AsSpan().SequenceEqual([expression[index]]));

    /// <summary>
    /// 30.5 is thirty and a half in every language, also where a dot stands between thousands. Only what is no number in
    /// that form is read as the diver writes numbers; 28.02.2024 is a date.
    /// </summary>
    private static double? ReadNumber(string word)
        => double.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out var number)
            || (word.Count(character => character == '.') != 2 && double.TryParse(word, CultureInfo.CurrentCulture, out number))
                ? number
                : null;

    /// <summary>2024-02-28 is the same day in every calendar.</summary>
    private static DateTime? ReadDate(string word)
        => DateTime.TryParseExact(word, "yyyy-M-d", CultureInfo.InvariantCulture, DateTimeStyles.None, out var date)
            || DateTime.TryParse(word, CultureInfo.CurrentCulture, out date)
                ? date
                : null;

    private static FilterTokenKind? ReadSign(char character) => character switch
    {
        '!' => FilterTokenKind.Not,
        '&' => FilterTokenKind.And,
        '|' => FilterTokenKind.Or,
        '(' => FilterTokenKind.Open,
        ')' => FilterTokenKind.Close,
        ':' => FilterTokenKind.Contains,
        '<' => FilterTokenKind.LessThan,
        '>' => FilterTokenKind.GreaterThan,
        '=' => FilterTokenKind.EqualTo,
        _ => null,
    };
}
