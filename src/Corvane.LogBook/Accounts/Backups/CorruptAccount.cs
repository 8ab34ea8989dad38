namespace Corvane.LogBook.Accounts;

/// <summary>Keeps a damaged log book as an account of its own, perhaps the last copy of some dives.</summary>
internal static class CorruptAccount
{
    /// <summary>
    /// For the main thread, when nobody uses the damaged file. An account that keeps another log book stays, and the next gets
    /// a number.
    /// </summary>
    /// <returns>Where the file itself belongs, as the disk could not read all of it; none when the copy is whole.</returns>
    public static async Task<string?> KeepAsync(UserAccounts userAccounts, UserAccount damaged)
    {
        var source = damaged.Config.DatabaseFilePath;
        for (var number = 1; ; number++)
        {
            var suffix = number == 1 ? "" : $"{number}";
            var name = damaged.Config.AccountName + UserAccountsPersistence.USER_ACCOUNT_FILE_CORRUPT_SUFFIX + suffix;
            var copy = Path.Combine(UserAccountsPersistence.DefaultUsersPath, name, ProfileDirectory.DATABASE_FILE_NAME);
            if (File.Exists(copy) && !await Task.Run(() => IsSame(source, copy))) continue;

            var displayName = damaged.Config.DisplayName + UserAccountsPersistence.USER_ACCOUNT_DISPLAYNAME_CORRUPT_SUFFIX + (number == 1 ? "" : " " + suffix);
            var known = userAccounts.GetLocalAccount(name);
            var account = known ?? userAccounts.CreateAccount(name, displayName, email: null);
            account.Config.IsCorruptAccount = true;
            try
            {
                return await Task.Run(() => Copy(damaged.Config, copy)) ? null : copy;
            }
            catch when (known is null)
            {
                UserAccounts.DeleteAccount(name);
                userAccounts.Forget(account);
                throw;
            }
        }
    }

    /// <summary>The log book itself comes last: only with it the copy counts.</summary>
    private static bool Copy(UserAccountConfigModel damaged, string copy)
    {
        var marker = Path.Combine(damaged.DataPath, CorruptionMarker.FileName);
        if (File.Exists(marker)) WholeFile.Replace(Path.Combine(Path.GetDirectoryName(copy)!, CorruptionMarker.FileName), beside => PatientFile.Copy(marker, beside));
        return DatabaseFile.CopyAsItIs(damaged.DatabaseFilePath, copy);
    }

    /// <summary>A repair that did not come to its end has kept it already.</summary>
    private static bool IsSame(string path, string other)
    {
        if (new FileInfo(path).Length != new FileInfo(other).Length) return false;
        using var first = new DamagedFile(path);
        using var second = new DamagedFile(other);
        return first.ReadParts().Zip(second.ReadParts()).All(parts => parts.First.Span.SequenceEqual(parts.Second.Span));
    }
}
