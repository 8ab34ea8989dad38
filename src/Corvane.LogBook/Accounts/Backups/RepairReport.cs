using Corvane.LogBook.Store;

namespace Corvane.LogBook.Accounts;

/// <summary>What a repair has brought back, and from where.</summary>
internal sealed class RepairReport
{
    private const int MostNamed = 10;

    /// <summary>Dives that could still be read from the damaged file.</summary>
    public int Kept { get; set; }

    /// <summary>When each backup was made that had dives which the damaged file had lost, and how many.</summary>
    public List<(DateTime Made, int Dives)> FromBackups { get; } = [];

    /// <summary>Dives of which only the notes are left.</summary>
    public List<string> WithoutLog { get; } = [];

    /// <summary>Dives of which nothing is left but their keys.</summary>
    public int Lost { get; set; }

    /// <summary>For the diver.</summary>
    public string Describe()
    {
        if (Kept + FromBackups.Count + WithoutLog.Count + Lost == 0) return LocalizeHelper.Get("profile/nothing_recovered");
        var lines = new List<string> { LocalizeHelper.Get("profile/account_recovery_complete"), LocalizeHelper.Format("profile/f_repair_kept_0", Kept) };
        lines.AddRange(FromBackups.Select(backup => LocalizeHelper.Format("profile/f_repair_from_backup_0_1", backup.Dives, UnitFormatter.FormatDateString(backup.Made, Settings.DateFormat))));
        if (WithoutLog.Count > 0) lines.Add($"{LocalizeHelper.Format("profile/f_repair_without_log_0", WithoutLog.Count)}\n{string.Join('\n', WithoutLog.Take(MostNamed))}{(WithoutLog.Count > MostNamed ? "\n…" : "")}");
        if (Lost > 0) lines.Add(LocalizeHelper.Format("profile/f_repair_lost_0", Lost));
        return string.Join("\n\n", lines);
    }
}
