using System.Collections.Concurrent;
using System.Text.RegularExpressions;

namespace Corvane.LogBook.Accounts;

/// <summary>The users folder: a file "user_NAME.json" and a folder for each account, and the name of the active one.</summary>
public static partial class UserAccountsPersistence
{
    public const string USER_ACCOUNT_FILE_CORRUPT_SUFFIX = "_corrupt";
    public const string USER_ACCOUNT_DISPLAYNAME_CORRUPT_SUFFIX = " (corrupt)";

    /// <summary>Holds the name of the active account.</summary>
    public const string FILE_ACTIVE_USER = "active_account";

    private const string PATH_USERS = "users";

    private static readonly ConcurrentDictionary<string, UserAccountConfigModel> Loaded = new();

    private static ActiveAccount? _activeUser;

    /// <summary>The name of the new active account, or an empty text.</summary>
    public static event Action<string>? OnActiveUserChanged;

    public static string DefaultUsersPath => Path.Combine(PersistentData.Folder, PATH_USERS);

    /// <summary>Empty when no account is active.</summary>
    public static string ActiveUser
    {
        get
        {
            var path = ActiveUserFilePath;
            var known = _activeUser;
            if (known?.Path == path) return known.Name;
            var read = new ActiveAccount(path, KeptText.Read(path).Or(""));
            // Unless another thread has made another one active meanwhile.
            Interlocked.CompareExchange(ref _activeUser, read, known);
            return read.Name;
        }
    }

    public static bool HasActiveUser => ActiveUser.Length > 0;

    public static UserAccountConfigModel? ActiveUserConfig => ActiveUser is { Length: > 0 } name ? LoadUserProfile(name) : null;

    private static string ActiveUserFilePath => Path.Combine(DefaultUsersPath, FILE_ACTIVE_USER);

    /// <summary>
    /// Trimmed and in lower case. The name becomes that of a file and of a folder that is deleted with the account, so
    /// whatever could mean another place is refused. Older accounts may have names that no new one gets.
    /// </summary>
    public static string ToAccountName(string? name)
    {
        var accountName = (name ?? "").Trim().ToLowerInvariant();
        return IsAccountName(accountName) ? accountName : throw new ArgumentException($"\"{accountName}\" cannot be the name of an account.", nameof(name));
    }

    /// <summary>The name for a new account of somebody who is called so, or has this address: one that every system takes for a folder.</summary>
    public static string ToNewName(string text) => SafeFileName.FromText(text.Trim().ToLowerInvariant(), whenEmpty: "account");

    /// <summary>The same, with a number behind it when an account's folder or file has that name.</summary>
    /// <param name="users">The folder of all accounts.</param>
    public static string FindFreeName(string text, string users)
    {
        var name = ToNewName(text);
        for (var number = 1; ; number++)
        {
            var accountName = number == 1 ? name : $"{name} {number}";
            if (IsAccountName(accountName) && !Path.Exists(Path.Combine(users, accountName)) && !File.Exists(Path.Combine(users, GetFileName(accountName)))) return accountName;
        }
    }

    public static string GetFilePath(string accountName) => Path.Combine(DefaultUsersPath, GetFileName(accountName));

    public static string GetFileName(string accountName) => $"user_{accountName.ToLowerInvariant()}.json";

    /// <summary>The account whose file is called so; empty when it is none.</summary>
    public static string NameOf(string path) => FileName().Match(Path.GetFileName(path)).Groups["name"].Value;

    public static bool DoesUserAccountExist(string accountName) => File.Exists(GetFilePath(accountName));

    public static UserAccountConfigModel? LoadUserProfile(string accountName) => Load(GetFilePath(accountName));

    /// <summary>The one object of the account; none without a file, or when that makes no sense. Fails while it cannot be read.</summary>
    public static UserAccountConfigModel? Load(string path) => Loaded.TryGetValue(path, out var known) && File.Exists(path) ? known : LoadAnew(path);

    /// <summary>Every account, the first of those that share a folder. Reads the files anew, and fails while one cannot be read.</summary>
    public static IReadOnlyList<UserAccountConfigModel> LoadAllUserProfiles()
    {
        var known = _activeUser;
        if (KeptText.Read(ActiveUserFilePath) is { IsUnreadable: false } read) Interlocked.CompareExchange(ref _activeUser, new(ActiveUserFilePath, read.Or("")), known);
        return Directory.Exists(DefaultUsersPath)
            ? [.. Directory.GetFiles(DefaultUsersPath, "*.json").Select(LoadAnew).OfType<UserAccountConfigModel>().DistinctBy(config => Path.GetFullPath(config.DataPath))]
            : [];
    }

    /// <summary>An existing account of that name is replaced: whoever asks a diver for a name looks first.</summary>
    public static UserAccountConfigModel CreateNewUser(string accountName, string? displayName, string? email)
    {
        var isCloudAccount = !string.IsNullOrEmpty(email);
        var config = new UserAccountConfigModel(accountName) { DisplayName = displayName, Email = email, IsStored = true };
        Directory.CreateDirectory(config.DataPath);
        Loaded[GetFilePath(config.AccountName)] = config;
        config.AutoSync = isCloudAccount;
        config.WorkOnline = isCloudAccount;
        return config;
    }

    public static void DeleteUser(string accountName)
    {
        var path = GetFilePath(accountName);
        Loaded.TryRemove(path, out _);
        KeptText.Delete(path);
    }

    /// <summary>An empty name signs the diver out of every account.</summary>
    public static void SetActiveAccount(string accountName, bool notify)
    {
        if (accountName != ActiveUser)
        {
            _activeUser = new(ActiveUserFilePath, accountName);
            Directory.CreateDirectory(DefaultUsersPath);
            KeptText.Write(ActiveUserFilePath, accountName);
        }

        if (notify) OnActiveUserChanged.Raise(accountName);
    }

    public static int GetNumberOfUserAccountFiles(bool leaveOutCorruptAccounts) => !Directory.Exists(DefaultUsersPath) ? 0 : Directory
        .GetFiles(DefaultUsersPath, "*.json")
        .Count(path => !leaveOutCorruptAccounts || !Path.GetFileName(path).Contains(USER_ACCOUNT_FILE_CORRUPT_SUFFIX, StringComparison.Ordinal));

    /// <summary>A damaged file must not hide a log book. Of the account its name is left, which is that of the file.</summary>
    private static UserAccountConfigModel? MakeAnew(string path)
    {
        if (Loaded.TryGetValue(path, out var known))
        {
            KeptText.SetAside(path);
            known.Save();
            return known;
        }

        var name = NameOf(path);
        if (!IsAccountName(name) || !Directory.Exists(Path.Combine(DefaultUsersPath, name))) return null;
        KeptText.SetAside(path);
        var config = CreateNewUser(name, EmailUtil.GenerateDisplayNameFromEmail(name), name.Contains('@', StringComparison.Ordinal) ? name : null);
        config.IsCorruptAccount = name.Contains(USER_ACCOUNT_FILE_CORRUPT_SUFFIX, StringComparison.Ordinal);
        return config;
    }

    /// <summary>Whether it is one plain part of a path. For Windows, one of dots and blanks alone means the folder above it.</summary>
    private static bool IsAccountName(string name)
        => name is not (UserAccounts.LOADING_USERNAME or FILE_ACTIVE_USER) && name == Path.GetFileName(name) && name.Trim('.', ' ').Length > 0 && !name.Contains('\0', StringComparison.Ordinal);

    private static UserAccountConfigModel? LoadAnew(string path)
    {
        try
        {
            return Loaded.TryGetValue(path, out var known) ? known.Update(Read) : Loaded.GetOrAdd(path, Read());
        }
        catch (Exception ex) when (ex is FileNotFoundException or DirectoryNotFoundException)
        {
            return null;
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            if (!Loaded.TryGetValue(path, out var known)) throw;
            LogManager.Trace($"{path} cannot be read, and the account stays as it is known: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return known;
        }
        catch (Exception ex)
        {
            // The text of an older file holds the sign-in token in the clear: it stays out of the log.
            LogManager.Trace($"{path} makes no sense: {ex.GetType().Name}", LogManager.LOGLEVEL.WARNING);
            return MakeAnew(path);
        }

        UserAccountConfigModel Read()
        {
            var config = KeptText.Read(path).Value.FromJson<UserAccountConfigModel>() ?? throw new InvalidDataException("The file is empty.");
            // One wrong bit in a name must not lead away from the log book.
            if (!string.Equals(config.AccountName.Normalize(), NameOf(path).Normalize(), StringComparison.OrdinalIgnoreCase)) throw new InvalidDataException("It names another account.");
            if (!File.Exists(config.DatabaseFilePath) && File.Exists(Path.Combine(config.DataPath, ProfileDirectory.DATABASE_FILE_NAME))) config.DatabaseFileName = ProfileDirectory.DATABASE_FILE_NAME;
            config.IsStored = true;
            return config;
        }
    }

    [GeneratedRegex(@"^user_(?<name>.+)\.json$")]
    private static partial Regex FileName();

    /// <summary>Content of the file that names the active account.</summary>
    private sealed record ActiveAccount(string Path, string Name);
}
