namespace Corvane.LogBook.DiveComputers;

/// <summary>Something that is being done with a dive computer or waits for its turn, as the diver sees it: a run of dives is one thing.</summary>
/// <param name="Text">In the diver's language.</param>
/// <param name="Cancel">None when it has gone too far for that.</param>
public sealed record DiveComputerTask(string Text, Action? Cancel)
{
    /// <summary>The running one first. None when nothing runs.</summary>
    public static IReadOnlyList<DiveComputerTask> GetAll(DiveComputerQueue queue)
    {
        if (queue.CurrentCommand()?.SubjectId is not { } running) return [];
        var cancel = IsRunOfDives(running) && queue.Contains(running) ? () => queue.RemoveCommandsById(running) : (Action?)null;
        var waiting = queue.GetAllUpcomingCommands().FindAll(id => !queue.IsPartOfDownloadCollapse(id));
        return
        [
            new(Describe(queue, running), cancel),
            .. waiting.Select((id, index) => new DiveComputerTask(Describe(queue, id), () => Drop(id, waiting.Take(index + 1)))),
        ];

        void Drop(string id, IEnumerable<string> upToIt)
        {
            if (IsRunOfDives(id)) queue.RemoveCommandsById(id);
            else queue.RemoveCommandByOccurrence(id, upToIt.Count(other => other == id));
        }
    }

    /// <summary>In a few words what runs, or else what comes next; none when neither is the diver's matter.</summary>
    public static string? Summarize(DiveComputerQueue queue)
    {
        var id = queue.CurrentCommand()?.SubjectId is { } running && queue.IsCommandUserFacing(running) ? running : queue.GetNextUserShowingCommand();
        return id is null ? null
            : IsRunOfDives(id) ? LocalizeHelper.Format("dc_bt/f_remaining_dives_0", queue.GetNumCommandsWithId(id))
            : Describe(queue, id);
    }

    /// <summary>A run of dives with their number.</summary>
    public static string Describe(DiveComputerQueue queue, string id)
    {
        var text = LocalizeHelper.Get(CommandEvent.CommandDisplayStrings.GetValueOrDefault(id, id));
        return IsRunOfDives(id) ? $"{text} ({queue.GetNumCommandsWithId(id)})" : text;
    }

    private static bool IsRunOfDives(string id) => id is CommandEvent.DOWNLOAD_LOG or CommandEvent.DOWNLOAD_DIAG_LOG;
}
