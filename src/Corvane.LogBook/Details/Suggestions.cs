using System.Text.RegularExpressions;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Details;

/// <summary>Suggests what the diver wrote earlier, and keeps up with changes of the dives.</summary>
public sealed partial class Suggestions : IDisposable
{
    private readonly ILocalCache _localCache;
    private SuggestionIndex _index = new([]);
    private int _newest;

    public Suggestions(ILocalCache localCache)
    {
        _localCache = localCache;
        localCache.Invalidated += Renew;
        _ = Renew();
    }

    public void Dispose() => _localCache.Invalidated -= Renew;

    /// <summary>
    /// The typed text with the suggestion in place of what stands behind its last comma. Names before it stay, unless the suggestion has
    /// them as well.
    /// </summary>
    public static string Complete(string typed, string suggestion)
    {
        var names = Comma().Split(typed)[..^1].Select(name => name.Trim()).ToList();
        var suggested = Comma().Split(suggestion).Select(name => name.Trim());
        return string.Join(", ", [.. names.Where(name => name.Length > 0 && !suggested.Contains(name, StringComparer.CurrentCultureIgnoreCase)), suggestion]);
    }

    /// <summary>Whether earlier texts of the field are suggested at all.</summary>
    public bool Has(string field) => _index.Has(field);

    public IReadOnlyList<string> For(string field, string typed) => _index.Suggest(field, typed);

    /// <summary>Not the decimal mark of a number.</summary>
    [GeneratedRegex("(?<![0-9]),|,(?![0-9]|$)")]
    private static partial Regex Comma();

    private void Renew(object? sender, InvalidateEvent e) => _ = Renew();

    private async Task Renew()
    {
        var number = ++_newest;
        // Edits often come in a row: the index is made once, after the last of them.
        await MachinePorts.MainLoop.Delay(TimeSpan.FromMilliseconds(250));
        if (number != _newest) return;
        var index = await Task.Run(() => new SuggestionIndex(_localCache.GetDiveLogList()));
        if (number == _newest) _index = index;
    }
}
