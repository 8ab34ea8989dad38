using Corvane.Dives;

namespace Corvane.LogBook.Browsing;

/// <summary>
/// Reads expressions over the members of a dive, and words among them: <c>DiveLogFooter.MaxDiveDepth &gt; 30 and turtle</c>.
/// </summary>
/// <remarks>
/// <code>
/// filter      term { [and | or] term }                 equal in rank, from left to right; side by side means "and"
/// term        comparison | words | not term | ( filter )
/// comparison  member (&lt; | &gt; | = | contains) value
/// </code>
/// A comparison that can't be made leaves no expression, but plain words. But the diver types one letter after the other: what
/// only begins at the end of the text is no term yet, and changes nothing. Nor does an operator that lacks an operand.
/// </remarks>
internal sealed class DiveLogFilterParser
{
    /// <summary>Groups and "not" nest; a pasted text full of them must not use up the stack.</summary>
    private const int MostTokens = 500;

    /// <summary>Most members in comparisons begin like this, but no word that a diver looks for.</summary>
    private const string BeginOfMember = "DiveL";

    private static readonly string[] Operators = ["and", "or", "not", "contains"];

    private readonly IReadOnlyList<FilterToken> _tokens;
    private readonly Func<string, Func<DiveLog, bool>> _find;
    private int _next;
    private bool _hasComparison;
    private bool _isPlain;

    private DiveLogFilterParser(IReadOnlyList<FilterToken> tokens, Func<string, Func<DiveLog, bool>> find) => (_tokens, _find) = (tokens, find);

    private bool HasNext => _next < _tokens.Count;

    /// <summary>None when the text is plain words: it holds no comparison, not even one that is being typed, or one that can't be made.</summary>
    /// <param name="find">Makes the filter for words.</param>
    public static Func<DiveLog, bool>? Parse(string text, Func<string, Func<DiveLog, bool>> find)
    {
        if (FilterTokenizer.Scan(text) is not { Count: <= MostTokens } tokens) return null;
        var parser = new DiveLogFilterParser(tokens, find);
        var filter = parser.ParseGroup();
        return !parser._isPlain && (parser._hasComparison || tokens.Any(IsMemberBegun)) ? filter ?? (_ => true) : null;
    }

    /// <summary>None when there is no term yet.</summary>
    private Func<DiveLog, bool>? ParseGroup()
    {
        Func<DiveLog, bool>? group = null;
        while (HasNext && _tokens[_next].Kind != FilterTokenKind.Close)
        {
            var kind = _tokens[_next].Kind;
            if (kind is FilterTokenKind.And or FilterTokenKind.Or) _next++;
            if (ParseTerm() is { } term) group = group is null ? term : Combine(kind, group, term);
        }

        _next++;
        return group;
    }

    /// <summary>None when there is no term yet.</summary>
    private Func<DiveLog, bool>? ParseTerm()
    {
        if (!HasNext) return null;
        if (_tokens[_next].Kind == FilterTokenKind.Value) return IsCompared(_next) ? ParseComparison() : ParseWords();
        switch (_tokens[_next++].Kind)
        {
            case FilterTokenKind.Open:
                return ParseGroup();
            case FilterTokenKind.Not:
                return ParseTerm() is { } term ? dive => !term(dive) : null;
            case FilterTokenKind.And or FilterTokenKind.Or:
                return ParseTerm();
            case FilterTokenKind.Close:
                _next--;
                return null;
            default:
                // A comparison of nothing.
                _isPlain = true;
                return null;
        }
    }

    private Func<DiveLog, bool>? ParseComparison()
    {
        var (member, comparison) = (_tokens[_next++].Text, _tokens[_next++].Kind);
        if (!HasNext) return null;
        var value = _tokens[_next++];
        var filter = DiveLogComparison.Make(member, comparison, value);
        _hasComparison |= filter is not null;
        // With one more digit "2024-0" is a date.
        _isPlain |= filter is null && (HasNext || DiveLogComparison.Make(member, comparison, FilterTokenizer.ReadWord(value.Written + "1")) is null);
        return filter;
    }

    /// <summary>Words that no comparison takes are looked for together, as they stand.</summary>
    private Func<DiveLog, bool>? ParseWords()
    {
        var words = new List<string>();
        for (; HasNext && _tokens[_next].Kind == FilterTokenKind.Value && !IsCompared(_next); _next++)
        {
            if (!WillBeComparison(_next)) words.Add(_tokens[_next].Written);
        }

        return words.Count > 0 ? _find(string.Join(' ', words)) : null;
    }

    /// <summary>A member that waits for its comparison, or the last word while it may become a member or an operator.</summary>
    private bool WillBeComparison(int index)
    {
        var word = _tokens[index].Written;
        return DiveMembers.Find(word) is not null
            || (index == _tokens.Count - 1 && (DiveMembers.IsBegun(word) || Operators.Any(name => name.StartsWith(word, StringComparison.OrdinalIgnoreCase))));
    }

    private static bool IsMemberBegun(FilterToken token)
        => token.Kind == FilterTokenKind.Value && token.Written.StartsWith(BeginOfMember, StringComparison.OrdinalIgnoreCase) && DiveMembers.IsBegun(token.Written);

    private bool IsCompared(int index) => _tokens[index] is { Number: null, Date: null } && index + 1 < _tokens.Count
        && _tokens[index + 1].Kind is FilterTokenKind.LessThan or FilterTokenKind.GreaterThan or FilterTokenKind.EqualTo or FilterTokenKind.Contains;

    private static Func<DiveLog, bool> Combine(FilterTokenKind kind, Func<DiveLog, bool> left, Func<DiveLog, bool> right)
        => kind == FilterTokenKind.Or ? dive => left(dive) || right(dive) : dive => left(dive) && right(dive);
}
