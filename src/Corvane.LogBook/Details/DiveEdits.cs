using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Details;

/// <summary>Writes what the diver edits into the dives.</summary>
public static class DiveEdits
{
    /// <summary>The diver has ended an edit of a text field, whether or not it changed anything.</summary>
    public static event Action? DiveEdited;

    /// <summary>
    /// How long after its first change a text is saved while the diver goes on typing. None if the diver doesn't want that.
    /// </summary>
    public static TimeSpan? SaveDelay
        => SettingsSelectionDisplayInformation.AutoSaveNoteDelayData.TimeSecondsFromIndex(Settings.AutoSaveNoteIntervalIndex) is > 0 and var seconds
            ? TimeSpan.FromSeconds(seconds)
            : null;

    /// <summary>False when notes about one of the dives were not found where they belong. What is written then would win over them.</summary>
    public static bool MayEdit(IEnumerable<DiveLog> dives) => !dives.Any(dive => dive.AreNotesLocked);

    public static void RaiseDiveEdited() => DiveEdited.Raise();

    /// <summary>Asks the diver whether one entry may replace the different ones of these dives.</summary>
    public static async Task<bool> MayReplaceDifferent(int dives)
    {
        // "Delete" gives the harmless button the focus. A diver who types on while the question comes up presses it with the space bar.
        var question = new Alert(
            LocalizeHelper.Format("dive_details/f_replace_different_0", dives), "dive_details/replace_different", AlertIcon.Delete, "dive_details/replace", "common/cancel");
        return await MachinePorts.Dialogs.Show(question) == AlertAnswer.Affirmed;
    }

    /// <summary>
    /// Writes the text into each dive as the cache holds it now. Blanks around it never count as an edit, and a dive
    /// that has the text already keeps its edit time. Answers whether any dive changed.
    /// </summary>
    public static bool Apply(ILocalCache cache, IEnumerable<string> diveIds, Func<DiveLogDetails, XMLNode> field, string? text)
    {
        text = text?.Trim() ?? "";
        var hasChanged = false;
        foreach (var id in diveIds)
        {
            if (cache.GetDiveToEdit(id)?.DiveLogDetails is not { } details) continue;
            var node = field(details);
            if (text == (node.Value ?? "").Trim()) continue;
            node.Value = text;
            node.UpdateTimestamp();
            cache.UpdateDiveLogDetails(details);
            hasChanged = true;
        }

        return hasChanged;
    }

    /// <summary>Moves the dives to another day, each at its own time of day.</summary>
    public static void SetDate(ILocalCache cache, IEnumerable<string> diveIds, DateTime date)
        => SetStart(cache, diveIds, start => date.Date + start.TimeOfDay);

    /// <summary>Moves the dives to another minute of the day, each on its own day. A dive that began in that minute already keeps its seconds.</summary>
    public static void SetTimeOfDay(ILocalCache cache, IEnumerable<string> diveIds, TimeSpan time)
        => SetStart(cache, diveIds, start => (start.Hour, start.Minute) == (time.Hours, time.Minutes) ? start : start.Date + time);

    private static void SetStart(ILocalCache cache, IEnumerable<string> diveIds, Func<DateTime, DateTime> change)
    {
        foreach (var id in diveIds)
        {
            if (cache.GetDiveToEdit(id)?.DiveLogDetails is not { } details || change(details.DiveDate) is var start && start == details.DiveDate) continue;
            DiveStart.Edit(details, start);
            cache.UpdateDiveLogDetails(details);
        }
    }
}
