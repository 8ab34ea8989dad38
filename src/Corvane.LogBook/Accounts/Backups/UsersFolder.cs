namespace Corvane.LogBook.Accounts;

/// <summary>
/// Copies and replaces the folder of all accounts at once, while none of them is open. The new folder is complete before the old
/// one moves, so that the next start can end what was cut short.
/// </summary>
internal static class UsersFolder
{
    private static string Users => UserAccountsPersistence.DefaultUsersPath;

    private static string BackupPath => Users + "_backup";

    public static bool HasBackup => Directory.Exists(BackupPath);

    public static bool HasAccounts => UserAccountsPersistence.GetNumberOfUserAccountFiles(leaveOutCorruptAccounts: false) > 0;

    public static void Backup() => ReplaceForGood(BackupPath, beside => Copy(Users, beside));

    /// <summary>Accounts that the backup lacks stay. Answers the folder in which all is kept as it was.</summary>
    public static string Restore() => ReplaceAccounts(beside =>
    {
        Copy(Users, beside);
        // An account is replaced as a whole: a journal of one log book would ruin another.
        foreach (var entry in Directory.GetFileSystemEntries(BackupPath)) PatientFile.Delete(Path.Combine(beside, Path.GetFileName(entry)));
        Copy(BackupPath, beside);
    });

    /// <summary>All accounts are gone at once, also when a file can't be deleted.</summary>
    public static void Wipe() => ReplaceForGood(Users, _ => { });

    /// <summary>Puts other accounts in the place of those that there may be, and answers the folder in which these are kept.</summary>
    /// <param name="fill">Gets the path of a new folder.</param>
    public static string ReplaceAccounts(Action<string> fill)
    {
        var aside = Enumerable.Range(1, int.MaxValue).Select(number => $"{Users}_replaced_{number}").First(path => !Directory.Exists(path));
        Replace(Users, fill, aside);
        return aside;
    }

    /// <summary>Completes a replacement that was interrupted. Called at the start, before accounts are looked for.</summary>
    public static void FinishReplacing()
    {
        foreach (var folder in new[] { Users, BackupPath })
        {
            if (!Directory.Exists(folder) && FindSuccessor(folder) is { } successor) PatientFile.Move(successor, folder);
            foreach (var leftover in new[] { UnfinishedOf(folder), CompleteOf(folder), FormerOf(folder) }) FileUtil.Discard(leftover);
        }
    }

    private static string UnfinishedOf(string folder) => folder + ".new";

    private static string CompleteOf(string folder) => folder + ".complete";

    private static string FormerOf(string folder) => folder + ".old";

    /// <summary>The new folder or, where an earlier version had moved the old one before there was a new one, that one.</summary>
    private static string? FindSuccessor(string folder) => new[] { CompleteOf(folder), FormerOf(folder) }.FirstOrDefault(Directory.Exists)
        ?? Directory.GetDirectories(PersistentData.Folder, Path.GetFileName(folder) + "_replaced_*").MaxBy(Directory.GetLastWriteTimeUtc);

    private static void ReplaceForGood(string folder, Action<string> fill)
    {
        PatientFile.Delete(FormerOf(folder));
        Replace(folder, fill, FormerOf(folder));
        FileUtil.Discard(FormerOf(folder));
    }

    private static void Replace(string folder, Action<string> fill, string former)
    {
        // What is still to be written belongs to the old accounts.
        KeptText.Finish();
        var (unfinished, complete) = (UnfinishedOf(folder), CompleteOf(folder));
        PatientFile.Delete(unfinished);
        PatientFile.Delete(complete);
        try
        {
            Directory.CreateDirectory(unfinished);
            fill(unfinished);
            PatientFile.Move(unfinished, complete);
            if (Directory.Exists(folder)) PatientFile.Move(folder, former);
            PatientFile.Move(complete, folder);
        }
        catch
        {
            if (!Directory.Exists(folder) && Directory.Exists(former)) PatientFile.Move(former, folder);
            // It may have filled the disk.
            FileUtil.Discard(unfinished);
            FileUtil.Discard(complete);
            throw;
        }
    }

    private static void Copy(string folder, string target)
    {
        var missing = CommonFileController.CopyDirectory(folder, target);
        if (missing.Count > 0) throw new IOException(LocalizeHelper.Format("file/f_not_copied_0", DisplayText.OneLine(missing[0])));
    }
}
