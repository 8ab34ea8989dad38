namespace Corvane.Foundation;

/// <summary>
/// JSON objects of numbers, in the form in which <see cref="ObjectExtensions.ToJson"/> writes them. A log book opens with
/// thousands of these texts, so they are read where they stand.
/// </summary>
public static class JsonNumbers
{
    /// <summary>Answers false for a number that it can't take.</summary>
    public delegate bool Take(ReadOnlySpan<char> name, ReadOnlySpan<char> number);

    /// <summary>False, with some of the members taken, for any other form: it has to be read as JSON.</summary>
    public static bool TryRead(ReadOnlySpan<char> json, Take take)
    {
        if (json is not ['{', .. var members, '}']) return false;
        foreach (var range in members.Split(','))
        {
            var member = members[range];
            var colon = member.IndexOf(':');
            if (colon < 0 || member[..colon] is not ['"', .. var name, '"'] || !take(name, member[(colon + 1)..])) return false;
        }

        return true;
    }
}
