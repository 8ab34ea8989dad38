using Corvane.Dives;

namespace Corvane.LogBook.Browsing;

/// <summary>
/// Reads expressions over the members of a dive: <c>DiveLogFooter.MaxDiveDepth &gt; 30 and not DiveLogDetails.Site.Value : Reef</c>.
/// </summary>
/// <remarks>
/// <code>
/// filter      term { (and | or) term }                 equal in rank, from left to right
/// term        comparison | not term | ( filter )
/// comparison  member (&lt; | &gt; | = | contains) value
/// </code>
/// Operators take the operands found last. One that lacks an operand makes a filter without a predicate.
/// </remarks>
internal sealed class DiveLogFilterParser
{
    /// <summary>Groups and "not" nest; a pasted text full of them must not use up the stack.</summary>
    private const int MostTokens = 500;

    private readonly IReadOnlyList<FilterToken> _tokens;
    private int _next;
    private bool _hasComparison;

    private DiveLogFilterParser(IReadOnlyList<FilterToken> tokens) => _tokens = tokens;

    private bool HasNext => _next < _tokens.Count;

    /// <summary>None when the text holds no comparison that can be made: it is plain words then.</summary>
    public static ParsedFilter? Parse(string text)
    {
        if (FilterTokenizer.Scan(text) is not { Count: <= MostTokens } tokens) return null;
        var parser = new DiveLogFilterParser(tokens);
        var filter = parser.ParseGroup();
        return parser._hasComparison ? filter : null;
    }

    private ParsedFilter? ParseGroup()
    {
        var found = new Stack<ParsedFilter?>();
        while (HasNext)
        {
            var token = _tokens[_next++];
            if (token.Kind == FilterTokenKind.Close) break;
            ParseTerm(token, found);
        }

        return found.TryPop(out var last) ? last : null;
    }

    private void ParseTerm(FilterToken token, Stack<ParsedFilter?> found)
    {
        switch (token.Kind)
        {
            case FilterTokenKind.Value when token is { Number: null, Date: null } && HasNext && IsComparison(_tokens[_next].Kind):
                var comparison = _tokens[_next++].Kind;
                var hasValue = HasNext && _tokens[_next].Kind == FilterTokenKind.Value;
                found.Push(hasValue ? DiveLogComparison.Make(token.Text, comparison, _tokens[_next++]) : null);
                _hasComparison |= found.Peek() is not null;
                break;

            case FilterTokenKind.Open when HasNext:
                found.Push(ParseGroup());
                break;

            // A word behind the last operator is no term yet: the diver is still typing.
            case FilterTokenKind.And or FilterTokenKind.Or or FilterTokenKind.Not when _next + 1 < _tokens.Count:
                ParseTerm(_tokens[_next++], found);
                found.Push(Combine(token.Kind, found));
                break;
        }
    }

    private static ParsedFilter Combine(FilterTokenKind kind, Stack<ParsedFilter?> found)
    {
        var right = Pop();
        if (kind == FilterTokenKind.Not) return new ParsedFilter(right is null ? null : dive => !right(dive));

        var left = Pop();
        if (left is null || right is null) return new ParsedFilter(null);
        return new ParsedFilter(kind == FilterTokenKind.And ? dive => left(dive) && right(dive) : dive => left(dive) || right(dive));

        Func<DiveLog, bool>? Pop() => found.TryPop(out var filter) ? filter?.Predicate : null;
    }

    private static bool IsComparison(FilterTokenKind kind)
        => kind is FilterTokenKind.LessThan or FilterTokenKind.GreaterThan or FilterTokenKind.EqualTo or FilterTokenKind.Contains;
}

/// <summary>An expression that was understood; without a predicate when an operator lacks its operand.</summary>
internal sealed record ParsedFilter(Func<DiveLog, bool>? Predicate);
