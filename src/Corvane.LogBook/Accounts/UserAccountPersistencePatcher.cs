using System.Globalization;
using Newtonsoft.Json;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// Turns the profiles of the first versions into accounts. Each was a folder right in the data folder, named after its diver,
/// with the rest of what it was in the preferences. The old folders stay.
/// </summary>
public static class UserAccountPersistencePatcher
{
    private const string PREF_SAVED_TOKEN_PREFIX_LEGACY = "savedAuthToken_";
    private const string SYNC_USER_CHANGE_COUNT_PREFIX = "SYNC_USER_CHANGE_COUNT_";
    private const string SYNC_IN_PROGRESS_KEY = "SYNC_IN_PROGRESS_";
    private const string SYNC_TIME_KEY = "LastTimeSynced";
    private const string LastModifiedKey = "SyncLastKnownModifiedDateTime";

    private static readonly string[] InstallationKeys = ["IsAutoSyncEnabledIndex", "userProfileDataVersion", "savedAuthToken"];
    private static readonly string[] ProfileKeys =
        ["savedpasswordHash_", PREF_SAVED_TOKEN_PREFIX_LEGACY, SYNC_USER_CHANGE_COUNT_PREFIX, "PERFORMED_METADATA_REPAIR_", SYNC_IN_PROGRESS_KEY];

    private static readonly string[] NoProfiles = [UserAccounts.LOADING_USERNAME, UserAccounts.DeletedFolder, "firmware"];

    /// <summary>Does it once, for an installation without accounts.</summary>
    public static void StartPatch()
    {
        if (!Directory.Exists(UserAccountsPersistence.DefaultUsersPath)) MakeAccounts();
        else if (Array.Exists(InstallationKeys, Preferences.Has)) ForgetPreferences();
    }

    /// <summary>
    /// Does it anew, in the place of the present accounts. Answers the folder in which these are kept; none, and changes nothing,
    /// when the first versions have left nothing.
    /// </summary>
    public static string? PatchAnew() => FindProfiles().Any() ? MakeAccounts() : null;

    /// <summary>Forgets all accounts, and who is signed in. Their folders stay.</summary>
    internal static void DeleteLocalProfileFiles()
    {
        foreach (var file in Directory.GetFiles(UserAccountsPersistence.DefaultUsersPath, "*.json")) PatientFile.Delete(file);
        UserAccountsPersistence.SetActiveAccount("", notify: false);
    }

    /// <summary>The preferences go last: after a crash, or on a full disk, the next start begins anew.</summary>
    private static string MakeAccounts()
    {
        var aside = UsersFolder.ReplaceAccounts(beside =>
        {
            string[] names = [.. FindProfiles().Select(profile => CreateProfileFromOld(profile, beside))];
            // Who had a single profile never had to choose one.
            if (names is [var only]) WholeFile.WriteText(Path.Combine(beside, UserAccountsPersistence.FILE_ACTIVE_USER), only);
        });
        ForgetPreferences();
        return aside;
    }

    private static void ForgetPreferences()
    {
        foreach (var profile in FindProfiles()) ClearOldUserProfileSettings(profile);
        Array.ForEach(InstallationKeys, Preferences.Delete);
    }

    private static IEnumerable<string> FindProfiles() => Directory.GetDirectories(PersistentData.Folder)
        .Where(folder => !NoProfiles.Contains(Path.GetFileName(folder)) && Directory.EnumerateFiles(folder, "*" + ProfileDirectory.DB_EXT).Any());

    /// <summary>Answers the name of the account.</summary>
    private static string CreateProfileFromOld(string folder, string users)
    {
        var name = Path.GetFileName(folder);
        var isCloudAccount = name.Contains('@', StringComparison.Ordinal);
        var config = new UserAccountConfigModel(UserAccountsPersistence.FindFreeName(name, users))
        {
            DisplayName = EmailUtil.GenerateDisplayNameFromEmail(name),
            Email = isCloudAccount ? name : null,
            AuthWebToken = Preferences.GetText(PREF_SAVED_TOKEN_PREFIX_LEGACY + folder),
            WorkOnline = isCloudAccount,
            AutoSync = isCloudAccount,
            SyncChangeCount = Preferences.GetInt(SYNC_USER_CHANGE_COUNT_PREFIX + name),
            SyncState = Preferences.GetInt(SYNC_IN_PROGRESS_KEY + name),
            LastModifiedSyncTimeStamp = DateTime.TryParse(Preferences.GetText(name + LastModifiedKey), CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal, out var time) ? time.ToUnixTimeStamp() : 0,
        };
        var missing = CommonFileController.CopyDirectory(folder, Path.Combine(users, config.AccountName), RenameOldDbToNewDBName);
        if (missing.Count > 0) throw new IOException($"{missing[0]} could not be copied.");
        File.WriteAllText(Path.Combine(users, UserAccountsPersistence.GetFileName(config.AccountName)), config.ToJson(Formatting.Indented));
        return config.AccountName;
    }

    /// <summary>What belongs to a database keeps its name: without it, a crash of the former version would cost dives.</summary>
    private static string RenameOldDbToNewDBName(string path)
    {
        var name = Path.GetFileName(path);
        return DatabaseFile.GetDatabase(name).EndsWith(ProfileDirectory.DB_EXT, StringComparison.Ordinal)
            ? Path.Combine(Path.GetDirectoryName(path)!, name.Replace(ProfileDirectory.DATABASE_NAME_LEGACY, ProfileDirectory.DATABASE_NAME, StringComparison.Ordinal))
            : path;
    }

    private static void ClearOldUserProfileSettings(string folder)
    {
        foreach (var key in ProfileKeys) Preferences.Delete(key + Path.GetFileName(folder));
        Preferences.Delete(PREF_SAVED_TOKEN_PREFIX_LEGACY + folder);
        Preferences.Delete(folder + SYNC_TIME_KEY);
        Preferences.Delete(Path.GetFileName(folder) + LastModifiedKey);
    }
}
