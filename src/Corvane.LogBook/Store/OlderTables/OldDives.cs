namespace Corvane.LogBook.Store;

/// <summary>Dives of older installations that a log book still holds in rows of their own kind, and not as raw logs like all others.</summary>
public static class OldDives
{
    /// <summary>Beside the log book. Names those that cannot be read, about which the diver has been told.</summary>
    private const string ReportedFile = "unconverted_dives.txt";

    public static string[] Find(DatabaseConnection logBook) => [.. logBook.QueryValues<string>("SELECT diveId FROM dive_logs").OfType<string>()];

    /// <summary>Whether there are some that this version can turn into logs. The diver doesn't see them before.</summary>
    public static bool Wait(DatabaseConnection logBook)
        => Find(logBook) is { Length: > 0 } ids && !DataServicePatcher.IsOfLaterVersion(logBook) && IsNews(logBook.DatabasePath, ids);

    /// <summary>Notes that the diver hears of these. Answers whether any of them is news.</summary>
    public static bool Report(string pathToDatabase, IReadOnlyList<string> ids)
    {
        if (!IsNews(pathToDatabase, ids)) return false;
        WholeFile.WriteText(GetReportedPath(pathToDatabase), string.Join('\n', ids));
        return true;
    }

    /// <summary>Not while the file can't be read: the next opening asks again.</summary>
    private static bool IsNews(string pathToDatabase, IEnumerable<string> ids)
        => PatientFile.ReadText(GetReportedPath(pathToDatabase)) is { IsUnreadable: false } reported && ids.Except(reported.Or("").Split('\n')).Any();

    private static string GetReportedPath(string pathToDatabase) => Path.Combine(Path.GetDirectoryName(pathToDatabase)!, ReportedFile);
}
