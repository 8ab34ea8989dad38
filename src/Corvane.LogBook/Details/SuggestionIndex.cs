using Corvane.Dives;

namespace Corvane.LogBook.Details;

/// <summary>
/// What the diver wrote earlier into each field, to be suggested while they type. Never changes: after every change
/// of the dives a new one is made and takes its place.
/// </summary>
internal sealed class SuggestionIndex
{
    public const int MaxSuggestions = 5;

    /// <summary>Longer texts are not suggested, since no diver writes them again.</summary>
    private const int LongestText = 200;

    /// <summary>How similar a word has to be to the typed one: more than half of it must be right.</summary>
    private const double LeastSimilarity = 0.5;

    private static readonly IReadOnlyList<DetailsField> Fields =
    [
        .. DetailsField.All.Where(field => field.Name
            is nameof(DiveLogDetails.Apparatus) or nameof(DiveLogDetails.Buddy) or nameof(DiveLogDetails.Conditions)
            or nameof(DiveLogDetails.Dress) or nameof(DiveLogDetails.Environment) or nameof(DiveLogDetails.ExposureToAltitude)
            or nameof(DiveLogDetails.Location) or nameof(DiveLogDetails.Malfunctions) or nameof(DiveLogDetails.Platform)
            or nameof(DiveLogDetails.Problems) or nameof(DiveLogDetails.Site) or nameof(DiveLogDetails.Symptoms)
            or nameof(DiveLogDetails.TankSize) or nameof(DiveLogDetails.ThermalComfort) or nameof(DiveLogDetails.Visibility)
            or nameof(DiveLogDetails.Weather) or nameof(DiveLogDetails.Weight) or nameof(DiveLogDetails.Workload)),
    ];

    private readonly Dictionary<string, IReadOnlyList<Entry>> _entries;

    public SuggestionIndex(IEnumerable<DiveLog> dives)
    {
        var details = dives.Select(dive => dive.DiveLogDetails).OfType<DiveLogDetails>().ToList();
        _entries = Fields.ToDictionary(field => field.Name, field => LatestFirst(field, details));
    }

    public bool Has(string field) => _entries.ContainsKey(field);

    /// <summary>
    /// Earlier texts of the field that have words like those typed, the best first, among equals the latest. All of
    /// them match an empty text. <paramref name="field"/> is the name of a member of <see cref="DiveLogDetails"/>.
    /// </summary>
    public IReadOnlyList<string> Suggest(string field, string typed)
    {
        var words = Words(typed);
        return
        [
            .. _entries[field]
                .Select(entry => (entry.Text, Hits: words.Sum(word => entry.Words.Select(candidate => Hits(word, candidate)).DefaultIfEmpty().Max())))
                .Where(entry => entry.Hits > 0 || words.Count == 0)
                .OrderByDescending(entry => entry.Hits)
                .Take(MaxSuggestions)
                .Select(entry => entry.Text),
        ];
    }

    private static IReadOnlyList<Entry> LatestFirst(DetailsField field, List<DiveLogDetails> details) =>
    [
        .. details
            .Select(dive => (Node: field.Of(dive), dive.DiveDate))
            .Where(entry => entry.Node.Value is { Length: > 0 and <= LongestText })
            .OrderByDescending(entry => entry.Node.Timestamp)
            .ThenByDescending(entry => entry.DiveDate)
            .Select(entry => entry.Node.Value!)
            .Distinct()
            .Select(text => new Entry(text, Words(text))),
    ];

    private static List<string> Words(string text)
    {
        var words = new List<string>();
        for (var i = 0; i < text.Length; i++)
        {
            var start = i;
            while (i < text.Length && char.IsLetterOrDigit(text[i])) i++;
            if (i > start) words.Add(text[start..i].WithOneI().ToLowerInvariant());
        }

        return words;
    }

    /// <summary>2 when the word begins with the typed one, 1 when it is only similar to it, else 0.</summary>
    private static int Hits(string typed, string word)
    {
        if (word.StartsWith(typed, StringComparison.Ordinal)) return 2;
        var shorter = Math.Min(typed.Length, word.Length);
        return Math.Abs(typed.Length - word.Length) < shorter && 1 - (double)EditDistance(typed, word) / shorter > LeastSimilarity ? 1 : 0;
    }

    private static int EditDistance(string a, string b)
    {
        Span<int> row = b.Length < 64 ? stackalloc int[b.Length + 1] : new int[b.Length + 1];
        for (var j = 0; j <= b.Length; j++) row[j] = j;
        for (var i = 1; i <= a.Length; i++)
        {
            var diagonal = row[0];
            row[0] = i;
            for (var j = 1; j <= b.Length; j++)
            {
                var replaced = diagonal + (a[i - 1] == b[j - 1] ? 0 : 1);
                diagonal = row[j];
                row[j] = Math.Min(replaced, Math.Min(row[j], row[j - 1]) + 1);
            }
        }

        return row[b.Length];
    }

    private sealed record Entry(string Text, IReadOnlyList<string> Words);
}
