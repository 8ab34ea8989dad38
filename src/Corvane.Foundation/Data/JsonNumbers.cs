namespace Corvane.Foundation;

/// <summary>
/// Reads JSON objects of numbers, in the form in which <see cref="ObjectExtensions.ToJson"/> writes them. Opening a log book
/// reads thousands of them, which would take longer with the general JSON reader.
/// </summary>
public static class JsonNumbers
{
    /// <summary>Receives one member of the object; answers false for a number that it can't use.</summary>
    public delegate bool Take(ReadOnlySpan<char> name, ReadOnlySpan<char> number);

    /// <summary>False for any other form, which must then be read as JSON. Some members may have been taken by then.</summary>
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
