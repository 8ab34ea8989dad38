using Corvane.LogBook.Accounts;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Accounts;

public sealed class UserAccountPersistencePatcherTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly string _formerFolder = PersistentData.Folder;
    private readonly FreshSettings _settings = new();

    public UserAccountPersistencePatcherTests() => PersistentData.Folder = _folder.Path;

    public void Dispose()
    {
        _settings.Dispose();
        PersistentData.Folder = _formerFolder;
        _folder.Dispose();
    }

    [Fact]
    public void Profiles_become_accounts_once_and_leave_no_secrets_behind()
    {
        Write("Ines.Sol@Example.org", "CorvaneDesktop.db", "CorvaneDesktop.db-journal", "icon.png");
        using var zone = new LocalTimeZone("Asia/Kathmandu");
        Write("Reef", "CorvaneDesktop.db");
        Write("reef", "CorvaneDesktop.db");
        Write("firmware", "cache.db");
        Write("pictures", "one.png");
        var profile = _folder.File("Ines.Sol@Example.org");
        Preferences.SetText("savedAuthToken_" + profile, "secret token");
        Preferences.SetText("savedpasswordHash_Reef", "secret hash");
        Preferences.SetInt("SYNC_USER_CHANGE_COUNT_Ines.Sol@Example.org", 4);
        Preferences.SetText("Ines.Sol@Example.orgSyncLastKnownModifiedDateTime", "1970-01-2 00:00:05");
        Preferences.SetInt("userProfileDataVersion", 2);

        UserAccountPersistencePatcher.StartPatch();

        var accounts = new UserAccounts();
        Assert.Equal(["ines.sol@example.org", "reef", "reef 2"], accounts.KnownAccounts.Keys.Order());
        Assert.Null(accounts.GetLastActiveUser());
        var ines = accounts.GetLocalAccount("ines.sol@example.org")!.Config;
        Assert.Equal(("Ines Sol", "secret token", 4, 86405u, true), (ines.DisplayName, ines.AuthWebToken, ines.SyncChangeCount, ines.LastModifiedSyncTimeStamp, ines.WorkOnline));
        Assert.Equal(["dive_data.db", "dive_data.db-journal", "icon.png"], Directory.GetFiles(ines.DataPath).Select(Path.GetFileName).Order());
        Assert.Equal(["Reef", "reef"], new[] { "reef", "reef 2" }.Select(name => File.ReadAllText(accounts.GetLocalAccount(name)!.Config.DatabaseFilePath)).Order(StringComparer.Ordinal));
        Assert.False(accounts.GetLocalAccount("reef")!.Config.WorkOnline);
        Assert.DoesNotContain(new[] { "savedAuthToken_" + profile, "savedpasswordHash_Reef", "userProfileDataVersion" }, Preferences.Has);
        Assert.True(Directory.Exists(profile));

        Write("Later", "CorvaneDesktop.db");
        UserAccountPersistencePatcher.StartPatch();
        Assert.Equal(3, new UserAccounts().KnownAccounts.Count);
    }

    [Fact]
    public void A_single_profile_becomes_the_active_account_also_when_no_new_one_would_get_its_name()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows makes no folder of such a name.");
        Write("Con.Rad@Example.org", "CorvaneDesktop.db");
        UserAccountPersistencePatcher.StartPatch();
        var accounts = new UserAccounts();
        var account = Assert.Single(accounts.KnownAccounts.Values);
        Assert.Equal(account, accounts.GetLastActiveUser());
        Assert.Equal(("_con.rad@example.org", "Con.Rad@Example.org"), (account.Username, account.Config.Email));
        Assert.True(File.Exists(account.Config.DatabaseFilePath));
    }

    [Fact]
    public void An_account_whose_file_is_cut_in_half_returns_under_its_name()
    {
        var path = UserAccountsPersistence.GetFilePath("tomasz@example.org");
        Directory.CreateDirectory(_folder.File("users", "tomasz@example.org"));
        File.WriteAllText(path, """{"AccountName":"tomasz@exam""");
        File.WriteAllText(_folder.File("users", "user_loadinguser.json"), "{");

        var account = Assert.Single(new UserAccounts().KnownAccounts.Values);

        Assert.Equal(("tomasz@example.org", "tomasz@example.org", "Tomasz"), (account.Username, account.Config.Email, account.Config.DisplayName));
        Assert.Contains("tomasz@example.org", File.ReadAllText(path));
    }

    private void Write(string folder, params string[] files)
    {
        Directory.CreateDirectory(_folder.File(folder));
        foreach (var file in files) File.WriteAllText(_folder.File(folder, file), folder);
    }
}
