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
/// An operator that lacks an operand makes a filter without a predicate. But the diver types one letter after the other: what
/// only begins at the end of the text is no term yet, and changes nothing.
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

    private DiveLogFilterParser(IReadOnlyList<FilterToken> tokens, Func<string, Func<DiveLog, bool>> find) => (_tokens, _find) = (tokens, find);

    private bool HasNext => _next < _tokens.Count;

    /// <summary>None when the text holds no comparison that can be made, nor one that is being typed: it is plain words then.</summary>
    /// <param name="find">Makes the filter for words.</param>
    public static ParsedFilter? Parse(string text, Func<string, Func<DiveLog, bool>> find)
    {
        if (FilterTokenizer.Scan(text) is not { Count: <= MostTokens } tokens) return null;
        var parser = new DiveLogFilterParser(tokens, find);
        var filter = parser.ParseGroup();
        if (parser._hasComparison) return filter;
        return tokens.Any(IsMemberBegun) ? filter ?? new ParsedFilter(_ => true) : null;
    }

    /// <summary>None when there is no term yet.</summary>
    private ParsedFilter? ParseGroup()
    {
        ParsedFilter? group = null;
        while (HasNext && _tokens[_next].Kind != FilterTokenKind.Close)
        {
            var kind = _tokens[_next].Kind;
            var isOperator = kind is FilterTokenKind.And or FilterTokenKind.Or;
            if (isOperator) _next++;
            if (ParseTerm() is not { } term) continue;
            group = group is null && !isOperator ? term : Combine(kind, group?.Predicate, term.Predicate);
        }

        _next++;
        return group;
    }

    /// <summary>None when there is no term yet.</summary>
    private ParsedFilter? ParseTerm()
    {
        if (!HasNext) return null;
        if (_tokens[_next].Kind == FilterTokenKind.Value) return IsCompared(_next) ? ParseComparison() : ParseWords();
        switch (_tokens[_next++].Kind)
        {
            case FilterTokenKind.Open:
                return ParseGroup();
            case FilterTokenKind.Not:
                return ParseTerm() is { } term ? new ParsedFilter(term.Predicate is { } holds ? dive => !holds(dive) : null) : null;
            case FilterTokenKind.And or FilterTokenKind.Or when HasNext:
                return new ParsedFilter(null);
            case FilterTokenKind.Close:
                _next--;
                return null;
            default:
                return null;
        }
    }

    private ParsedFilter? ParseComparison()
    {
        var (member, comparison) = (_tokens[_next++].Text, _tokens[_next++].Kind);
        if (!HasNext) return null;
        var filter = _tokens[_next].Kind == FilterTokenKind.Value ? DiveLogComparison.Make(member, comparison, _tokens[_next++]) : null;
        _hasComparison |= filter is not null;
        return filter ?? new ParsedFilter(null);
    }

    /// <summary>Words that no comparison takes are looked for together, as they stand.</summary>
    private ParsedFilter? ParseWords()
    {
        var words = new List<string>();
        for (; HasNext && _tokens[_next].Kind == FilterTokenKind.Value && !IsCompared(_next); _next++)
        {
            if (!WillBeComparison(_next)) words.Add(_tokens[_next].Written);
        }

        return words.Count > 0 ? new ParsedFilter(_find(string.Join(' ', words))) : null;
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

    private static ParsedFilter Combine(FilterTokenKind kind, Func<DiveLog, bool>? left, Func<DiveLog, bool>? right)
    {
        if (left is null || right is null) return new ParsedFilter(null);
        return new ParsedFilter(kind == FilterTokenKind.Or ? dive => left(dive) || right(dive) : dive => left(dive) && right(dive));
    }
}

/// <summary>An expression that was understood; without a predicate when an operator lacks its operand.</summary>
internal sealed record ParsedFilter(Func<DiveLog, bool>? Predicate);
