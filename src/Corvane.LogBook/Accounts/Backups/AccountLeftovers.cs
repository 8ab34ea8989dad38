namespace Corvane.LogBook.Accounts;

/// <summary>Copies of log books that were made for a moment, by work that was killed: each as large as the log book, and of no use.</summary>
internal static class AccountLeftovers
{
    /// <summary>Only for the start of the application, when none of these files can be in use.</summary>
    public static void Remove()
    {
        ScratchFolder.RemoveLeftovers();
        var users = UserAccountsPersistence.DefaultUsersPath;
        if (!Directory.Exists(users)) return;
        foreach (var folder in Directory.GetDirectories(users, "*", SearchOption.AllDirectories).Append(users).Append(PersistentData.Folder)) WholeFile.RemoveLeftovers(folder);
    }
}
