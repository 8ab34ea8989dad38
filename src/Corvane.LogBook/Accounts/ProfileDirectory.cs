namespace Corvane.LogBook.Accounts;

/// <summary>Where an account keeps its files.</summary>
internal static class ProfileDirectory
{
    public const string DATABASE_FILE_NAME = "dive_data.db";
    public const string DATABASE_NAME = "dive_data";

    /// <summary>Database name of the older desktop application.</summary>
    public const string DATABASE_NAME_LEGACY = "CorvaneDesktop";

    public const string DB_EXT = ".db";

    /// <summary>The users folder itself when there is no such account.</summary>
    public static string GetDataPath(string accountName)
        => UserAccountsPersistence.LoadUserProfile(accountName)?.DataPath ?? UserAccountsPersistence.DefaultUsersPath;

    /// <summary>The active account's folder, or that of the placeholder database; made when it is missing.</summary>
    public static string GetCurrentDataPath()
    {
        var path = UserAccountsPersistence.ActiveUser is { Length: > 0 } name
            ? GetDataPath(name)
            : Path.Combine(UserAccountsPersistence.DefaultUsersPath, UserAccounts.LOADING_USERNAME);
        Directory.CreateDirectory(path);
        return path;
    }
}
