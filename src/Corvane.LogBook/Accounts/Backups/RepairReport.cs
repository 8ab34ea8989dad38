namespace Corvane.LogBook.Accounts;

/// <summary>What a repair has brought back, and from where.</summary>
internal sealed class RepairReport
{
    /// <summary>Whether there was a damaged file, which is kept, or none at all.</summary>
    public bool HasDamagedFile { get; init; } = true;

    /// <summary>Dives that could still be read from the damaged file.</summary>
    public int Kept { get; set; }

    /// <summary>
    /// When each backup was made that had what the damaged file had lost: how many dives, and of how many others the notes,
    /// which lack what the diver wrote after that.
    /// </summary>
    public List<(DateTime Made, int Dives, int Notes)> FromBackups { get; } = [];

    /// <summary>When each backup was made that could not be read, and why it couldn't.</summary>
    public List<(DateTime Made, string Reason)> UnreadableBackups { get; } = [];

    /// <summary>Dives of which only the notes are left.</summary>
    public List<string> WithoutLog { get; } = [];

    /// <summary>Dives whose notes are lost, or can be read only in part.</summary>
    public List<string> WithoutNotes { get; } = [];

    /// <summary>Dives that no copy has whole.</summary>
    public List<string> Lost { get; } = [];

    /// <summary>Whether more may be lost: the damaged file no longer knows all dives that it had.</summary>
    public bool MayHaveLostMore { get; set; }

    public bool HasLosses => MayHaveLostMore || WithoutLog.Count + WithoutNotes.Count + Lost.Count > 0;

    private IEnumerable<string> Unreadable
        => UnreadableBackups.Select(backup => LocalizeHelper.Format("profile/f_repair_backup_unreadable_0_1", FormatDate(backup.Made), backup.Reason));

    /// <summary>What the diver reads whose own log book it is.</summary>
    public string Describe() => Kept + FromBackups.Count + WithoutLog.Count + Lost.Count == 0
        ? string.Join("\n\n", Unreadable.Prepend(LocalizeHelper.Get(HasDamagedFile ? "profile/nothing_recovered" : "profile/nothing_restored")))
        : $"{LocalizeHelper.Get(HasDamagedFile ? "profile/account_recovery_complete" : "profile/log_book_restored")}\n\n{DescribeDives()}";

    /// <summary>Where dives have come from, and which are lost.</summary>
    public string DescribeDives()
    {
        string?[] parts =
        [
            HasDamagedFile ? LocalizeHelper.Format("profile/f_repair_kept_0", Kept) : null,
            .. FromBackups.SelectMany(backup => new[]
            {
                Count("profile/f_repair_from_backup_0_1", backup.Dives, backup.Made),
                Count("profile/f_repair_notes_from_backup_0_1", backup.Notes, backup.Made),
            }),
            .. Unreadable,
            List("profile/f_repair_without_log_0", WithoutLog),
            List("profile/f_repair_without_notes_0", WithoutNotes),
            List(MayHaveLostMore ? "profile/f_repair_lost_at_least_0" : "profile/f_repair_lost_0", Lost),
            MayHaveLostMore && Lost.Count == 0 ? LocalizeHelper.Get("profile/repair_may_have_lost") : null,
        ];
        return string.Join("\n\n", parts.OfType<string>());
    }

    private static string? Count(string term, int count, DateTime made)
        => count == 0 ? null : LocalizeHelper.Format(term, count, FormatDate(made));

    private static string FormatDate(DateTime made) => UnitFormatter.FormatDateString(made, Settings.DateFormat);

    private static string? List(string term, List<string> dives)
        => dives.Count == 0 ? null : $"{LocalizeHelper.Format(term, dives.Count)}\n{LocalizeHelper.ListNames(dives)}";
}
