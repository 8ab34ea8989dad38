namespace Corvane.LogBook.Accounts;

/// <summary>
/// Copies and replaces the folder of all accounts at once, while none of them is open. The new folder is made beside the old one,
/// which goes last, or is kept.
/// </summary>
internal static class UsersFolder
{
    private static string Users => UserAccountsPersistence.DefaultUsersPath;

    private static string BackupPath => Users + "_backup";

    public static bool HasBackup => Directory.Exists(BackupPath);

    public static bool HasAccounts => UserAccountsPersistence.GetNumberOfUserAccountFiles(leaveOutCorruptAccounts: false) > 0;

    public static void Backup()
    {
        var beside = MakeBeside();
        Copy(Users, beside);
        Replace(BackupPath, beside);
    }

    /// <summary>Accounts that the backup lacks stay. Answers the folder in which all is kept as it was.</summary>
    public static string Restore()
    {
        var beside = MakeBeside();
        Copy(Users, beside);
        // An account is replaced as a whole: a journal of one log book would ruin another.
        foreach (var entry in Directory.GetFileSystemEntries(BackupPath)) Delete(Path.Combine(beside, Path.GetFileName(entry)));
        Copy(BackupPath, beside);
        return KeepAside(() => Directory.Move(beside, Users));
    }

    /// <summary>Makes the accounts anew out of what the first versions left. Answers the folder in which the present ones are kept; none when nothing was left.</summary>
    public static string? Patch()
    {
        var aside = KeepAside(UserAccountPersistencePatcher.StartPatch);
        if (HasAccounts) return aside;
        Delete(Users);
        Directory.Move(aside, Users);
        return null;
    }

    public static void Wipe()
    {
        // All are gone at once, also when a file can't be deleted.
        var aside = KeepAside(() => Directory.CreateDirectory(Users));
        Delete(aside);
    }

    private static string MakeBeside()
    {
        var beside = Users + ".new";
        Delete(beside);
        return beside;
    }

    private static void Copy(string folder, string target)
    {
        var missing = CommonFileController.CopyDirectory(folder, target);
        if (missing.Count > 0) throw new IOException(LocalizeHelper.Format("file/f_not_copied_0", missing[0]));
    }

    private static void Replace(string folder, string beside)
    {
        var former = folder + ".old";
        if (Directory.Exists(folder))
        {
            Delete(former);
            Directory.Move(folder, former);
        }

        Directory.Move(beside, folder);
        Delete(former);
    }

    /// <summary>Puts the present accounts back if there are no new ones in their place.</summary>
    private static string KeepAside(Action makeNew)
    {
        var aside = Enumerable.Range(1, int.MaxValue).Select(number => $"{Users}_replaced_{number}").First(path => !Directory.Exists(path));
        Directory.Move(Users, aside);
        try
        {
            makeNew();
            return aside;
        }
        catch
        {
            Delete(Users);
            Directory.Move(aside, Users);
            throw;
        }
    }

    private static void Delete(string path)
    {
        if (Directory.Exists(path)) Directory.Delete(path, recursive: true);
        else File.Delete(path);
    }
}
