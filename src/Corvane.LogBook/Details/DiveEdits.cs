using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Details;

/// <summary>Writes what the diver edits into the dives.</summary>
public static class DiveEdits
{
    /// <summary>The diver has ended an edit of a text field, whether or not it changed anything.</summary>
    public static event Action? DiveEdited;

    public static void RaiseDiveEdited() => DiveEdited.Raise();

    /// <summary>
    /// Writes the text into each dive as the cache holds it now. Blanks around it never count as an edit, and a dive
    /// that has the text already keeps its edit time.
    /// </summary>
    public static void Apply(ILocalCache cache, IEnumerable<string> diveIds, Func<DiveLogDetails, XMLNode> field, string? text)
    {
        text = text?.Trim() ?? "";
        foreach (var id in diveIds)
        {
            if (cache.GetDiveLog(id)?.DiveLogDetails is not { } details) continue;
            var node = field(details);
            if (text == (node.Value ?? "")) continue;
            node.Value = text;
            node.UpdateTimestamp();
            cache.UpdateDiveLogDetails(details);
        }
    }
}
