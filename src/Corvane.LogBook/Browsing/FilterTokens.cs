using System.Globalization;

namespace Corvane.LogBook.Browsing;

/// <summary>A piece of a filter expression. Only a value carries a text, and a number or date when the text is one.</summary>
internal readonly record struct FilterToken(FilterTokenKind Kind, string Text = "", double? Number = null, DateTime? Date = null);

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

/// <summary>Cuts the text of the search box into tokens; numbers and dates are read as the diver writes them.</summary>
internal static class FilterTokenizer
{
    /// <summary>None when the text is no expression: an unknown character, or a quote without its end.</summary>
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
                var end = expression.IndexOf(character, i + 1);
                if (end < 0) return null;
                tokens.Add(new FilterToken(FilterTokenKind.Value, expression[(i + 1)..end]));
                i = end + 1;
            }
            else if (IsWordCharacter(character))
            {
                var start = i;
                while (i < expression.Length && IsWordCharacter(expression[i])) i++;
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

    private static bool IsWordCharacter(char character) => char.IsLetterOrDigit(character) || character is '-' or '.';

    private static FilterToken ReadWord(string word) => word.ToLowerInvariant() switch
    {
        "or" => new FilterToken(FilterTokenKind.Or),
        "and" => new FilterToken(FilterTokenKind.And),
        "not" => new FilterToken(FilterTokenKind.Not),
        "contains" => new FilterToken(FilterTokenKind.Contains),
        _ when double.TryParse(word, CultureInfo.CurrentCulture, out var number)
            => new FilterToken(FilterTokenKind.Value, number.ToString(CultureInfo.CurrentCulture), number),
        _ when DateTime.TryParse(word, CultureInfo.CurrentCulture, out var date)
            => new FilterToken(FilterTokenKind.Value, date.ToString(CultureInfo.CurrentCulture), Date: date),
        _ => new FilterToken(FilterTokenKind.Value, word),
    };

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
