namespace Corvane.LogBook.Accounts;

/// <summary>Copies of log books that were made for a moment, by work that was killed: each as large as the log book, and of no use.</summary>
internal static class AccountLeftovers
{
    /// <summary>An archive of an account that was still to be saved elsewhere.</summary>
    private const string Archives = "*_????-??-*.zip";

    /// <summary>The same as a single file, and a database on its way into an archive.</summary>
    private static readonly string[] Databases = ["Corvane Cloud (*) *.db", "*.db.temp"];

    /// <summary>Only for the start of the application, when none of these files can be in use.</summary>
    public static void Remove()
    {
        var users = UserAccountsPersistence.DefaultUsersPath;
        if (!Directory.Exists(users)) return;
        foreach (var folder in Directory.GetDirectories(users).Append(users).Append(PersistentData.Folder)) WholeFile.RemoveLeftovers(folder);
        string[] files = [.. Directory.GetFiles(users, Archives), .. Directory.GetDirectories(users).SelectMany(folder => Databases.SelectMany(name => Directory.GetFiles(folder, name)))];
        Array.ForEach(files, FileUtil.Discard);
    }
}
