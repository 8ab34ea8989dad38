namespace Corvane.LogBook.Accounts;

/// <summary>What a repair has brought back, and from where.</summary>
internal sealed class RepairReport
{
    private const int MostNamed = 10;

    /// <summary>There was a file, which is kept.</summary>
    public bool HasDamagedFile { get; init; } = true;

    /// <summary>Dives that could still be read from the damaged file.</summary>
    public int Kept { get; set; }

    /// <summary>
    /// When each backup was made that had what the damaged file had lost: how many dives, and of how many others the notes,
    /// which lack what the diver wrote after that.
    /// </summary>
    public List<(DateTime Made, int Dives, int Notes)> FromBackups { get; } = [];

    /// <summary>Dives of which only the notes are left.</summary>
    public List<string> WithoutLog { get; } = [];

    /// <summary>Dives that no copy has whole.</summary>
    public List<string> Lost { get; } = [];

    /// <summary>For the diver.</summary>
    public string Describe()
    {
        if (Kept + FromBackups.Count + WithoutLog.Count + Lost.Count == 0) return LocalizeHelper.Get("profile/nothing_recovered");
        return string.Join(
            "\n\n",
            [
                .. HasDamagedFile
                    ? [LocalizeHelper.Get("profile/account_recovery_complete"), LocalizeHelper.Format("profile/f_repair_kept_0", Kept)]
                    : new[] { LocalizeHelper.Get("profile/log_book_restored") },
                .. FromBackups.SelectMany(backup => new[]
                {
                    Count("profile/f_repair_from_backup_0_1", backup.Dives, backup.Made),
                    Count("profile/f_repair_notes_from_backup_0_1", backup.Notes, backup.Made),
                }).OfType<string>(),
                .. List("profile/f_repair_without_log_0", WithoutLog),
                .. List("profile/f_repair_lost_0", Lost),
            ]);
    }

    private static string? Count(string term, int count, DateTime made)
        => count == 0 ? null : LocalizeHelper.Format(term, count, UnitFormatter.FormatDateString(made, Settings.DateFormat));

    private static IEnumerable<string> List(string term, List<string> dives)
    {
        if (dives.Count == 0) yield break;
        yield return string.Join('\n', [LocalizeHelper.Format(term, dives.Count), .. dives.Take(MostNamed), .. dives.Count > MostNamed ? ["…"] : Array.Empty<string>()]);
    }
}
