namespace Corvane.LogBook.Accounts;

/// <summary>The accounts known on this installation, by name.</summary>
public sealed class UserAccounts
{
    /// <summary>Folder of the database that stands open while no account is active.</summary>
    public const string LOADING_USERNAME = "loadinguser";

    /// <summary>Has the folders of accounts that are being deleted, each called like the account's file.</summary>
    internal const string DeletedFolder = "deleted account";

    public UserAccounts() => ReloadProfileAccounts();

    public static string ActiveProfileName => UserAccountsPersistence.ActiveUser;

    public Dictionary<string, UserAccount> KnownAccounts { get; private set; } = [];

    /// <summary>All but those that only keep a damaged log book.</summary>
    public IReadOnlyList<UserAccount> SoundAccounts => [.. KnownAccounts.Values.Where(account => !account.Config.IsCorruptAccount)];

    /// <summary>Sorted by the name that the diver sees.</summary>
    public static UserAccount[] InOrder(IEnumerable<UserAccount> accounts)
        => [.. accounts.OrderBy(account => account.Config.DisplayName, StringComparer.CurrentCultureIgnoreCase)];

    /// <summary>Accounts that are known already stay the same objects: one of them may be open.</summary>
    public void ReloadProfileAccounts() => KnownAccounts = UserAccountsPersistence.LoadAllUserProfiles().ToDictionary(
        config => config.AccountName,
        config => KnownAccounts.GetValueOrDefault(config.AccountName) is { } known && known.Config == config ? known : new UserAccount(config.AccountName, config));

    /// <summary>None when nobody is signed in. Where the stored name is damaged, it is the account whose log book was written last.</summary>
    public UserAccount? GetLastActiveUser() => !UserAccountsPersistence.HasActiveUser
        ? null
        : KnownAccounts.GetValueOrDefault(ActiveProfileName) ?? SoundAccounts.MaxBy(account => File.GetLastWriteTimeUtc(account.Config.DatabaseFilePath));

    public UserAccount? GetLocalAccount(string accountName) => KnownAccounts.GetValueOrDefault(accountName);

    public UserAccount? GetProfileByEmail(string email)
        => KnownAccounts.Values.FirstOrDefault(account => email.Length > 0 && string.Equals(account.Config.Email, email, StringComparison.OrdinalIgnoreCase));

    public void UpsertUserAccount(UserAccount account) => KnownAccounts[account.Username] = account;

    /// <summary>Without an e-mail address it is a local account, which never reaches the cloud.</summary>
    public UserAccount CreateAccount(string accountName, string displayName, string? email)
    {
        var account = CreateNewUserAccount(accountName, displayName, email);
        UpsertUserAccount(account);
        return account;
    }

    public static UserAccount CreateNewUserAccount(string accountName, string displayName, string? email)
    {
        var config = UserAccountsPersistence.CreateNewUser(accountName, displayName, email);
        return new UserAccount(config.AccountName, config);
    }

    public static UserAccount CreateNewUserFromEmail(string email) => CreateNewUserAccount(email, email.Split('@')[0], email);

    /// <summary>Brings what a sign-in has changed into the account's file.</summary>
    public static UserAccountConfigModel UpdateAccountConfigFile(UserAccount account)
    {
        var signedIn = account.Config;
        var config = UserAccountsPersistence.LoadUserProfile(signedIn.AccountName)
            ?? UserAccountsPersistence.CreateNewUser(signedIn.AccountName, signedIn.DisplayName, signedIn.Email);
        config.AuthWebToken = signedIn.AuthWebToken;
        config.IdentityId = signedIn.IdentityId;
        config.LastSignInTimeStamp = signedIn.LastSignInTimeStamp;
        return config;
    }

    /// <summary>Deletes the account with all its dives. Answers what went wrong, or nothing.</summary>
    public static string? DeleteAccount(string accountName)
    {
        try
        {
            var name = UserAccountsPersistence.ToAccountName(accountName);
            var folder = Path.Combine(UserAccountsPersistence.DefaultUsersPath, name);
            var deleted = Path.Combine(PersistentData.Folder, DeletedFolder, UserAccountsPersistence.GetFileName(name));
            RemoveDeleted();
            Directory.CreateDirectory(folder);
            Directory.CreateDirectory(Path.GetDirectoryName(deleted)!);
            // A folder moves whole or not at all. Deleted file by file, it might lose some and then fail.
            PatientFile.Move(folder, deleted);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException or ArgumentException)
        {
            LogManager.Trace($"Failed to delete user {accountName} with error {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return ex.Message;
        }

        RemoveDeleted();
        return null;
    }

    /// <summary>Takes a deleted account off the list.</summary>
    internal void Forget(UserAccount account) => KnownAccounts.Remove(account.Username);

    /// <summary>Brings every deletion that has begun to its end. What cannot be deleted now goes with the next account, or at the next start.</summary>
    internal static void RemoveDeleted()
    {
        var deleted = Path.Combine(PersistentData.Folder, DeletedFolder);
        if (!Directory.Exists(deleted)) return;
        try
        {
            foreach (var name in Directory.GetDirectories(deleted).Select(UserAccountsPersistence.NameOf))
            {
                // There may be a new account of that name by now.
                if (name.Length > 0 && !Directory.Exists(Path.Combine(UserAccountsPersistence.DefaultUsersPath, name))) UserAccountsPersistence.DeleteUser(name);
            }

            PatientFile.Delete(deleted);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"Files of a deleted account are left: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }
}
