using Corvane.LogBook.Accounts;
using Corvane.LogBook.Start;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Accounts;

public sealed class AllAccountsTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly string _formerFolder = PersistentData.Folder;
    private readonly FreshSettings _settings = new();
    private readonly CapturedLog _log = new();
    private readonly ScriptedPorts _ports = new();
    private readonly UserAccounts _accounts;
    private readonly AllAccounts _all;

    public AllAccountsTests()
    {
        PersistentData.Folder = _folder.Path;
        _accounts = new UserAccounts();
        _all = new AllAccounts(_accounts);
    }

    public void Dispose()
    {
        _ports.Dispose();
        _log.Dispose();
        _settings.Dispose();
        PersistentData.Folder = _formerFolder;
        _folder.Dispose();
    }

    [Fact]
    public async Task Without_a_yes_nothing_happens()
    {
        Create("ines", "1");
        foreach (var action in new[] { _all.Backup, _all.PatchOld, _all.Wipe, SettingsReset.Ask }) await action();
        Assert.Equal(4, _ports.Alerts.Count);
        Assert.Equal(["users"], Directory.GetDirectories(_folder.Path).Select(Path.GetFileName));
    }

    [Fact]
    public async Task A_restore_replaces_whole_accounts_keeps_newer_ones_and_puts_the_former_state_aside()
    {
        Create("ines", "1");
        await Confirm(_all.Backup);
        await Confirm(_all.Backup);
        Create("ines", "2");
        File.WriteAllText(_folder.File("users", "ines", "dive_data.db-journal"), "2");
        Create("tomasz", "2");

        await Confirm(_all.Restore);

        Assert.Equal(["ines", "tomasz"], _accounts.KnownAccounts.Keys.Order());
        Assert.Equal(("1", "2"), (Read("users", "ines"), Read("users", "tomasz")));
        Assert.False(File.Exists(_folder.File("users", "ines", "dive_data.db-journal")));
        Assert.Equal("2", Read("users_replaced_1", "ines"));
        Assert.Contains("users_replaced_1", _ports.Alerts[^1].Text);
    }

    [Fact]
    public async Task A_copy_that_fails_leaves_accounts_and_backup_as_they_are_and_says_so()
    {
        Create("ines", "1");
        await Confirm(_all.Backup);
        Create("ines", "2");
        File.CreateSymbolicLink(_folder.File("users", "ines", "gone"), _folder.File("nowhere"));
        await Confirm(_all.Backup);
        Assert.Equal(("common/error", "1", "2"), (_ports.Alerts[^1].Title, Read("users_backup", "ines"), Read("users", "ines")));
    }

    [Fact]
    public async Task Old_profiles_become_accounts_and_without_any_all_stays()
    {
        Create("ines", "1");
        await Confirm(_all.PatchOld);
        Assert.Equal("1", Read("users", "ines"));

        Directory.CreateDirectory(_folder.File("Tomasz"));
        File.WriteAllText(_folder.File("Tomasz", "dive_data.db"), "old");
        await Confirm(_all.PatchOld);
        Assert.Equal(["tomasz"], _accounts.KnownAccounts.Keys);
        Assert.Equal(("old", "1"), (Read("users", "tomasz"), Read("users_replaced_1", "ines")));

        await Confirm(_all.Wipe);
        Assert.Empty(_accounts.KnownAccounts);
        Assert.Equal(["Tomasz", "users", "users_replaced_1"], Directory.GetDirectories(_folder.Path).Select(Path.GetFileName).Order());
    }

    [Fact]
    public async Task Cleared_settings_leave_the_accounts_and_the_id_of_the_device()
    {
        _settings.Restart(_folder.Path);
        var device = Settings.DeviceUniqueIdentifier;
        Create("ines", "1");
        UserAccountsPersistence.SetActiveAccount("ines", notify: false);
        Settings.SetTemperatureUnit(1);
        CVCVersion.LastUserInfoExaminedVersion = CVCVersion.Version;

        await Confirm(SettingsReset.Ask);

        _settings.Restart(_folder.Path);
        Assert.Equal((device, false, false), (Settings.DeviceUniqueIdentifier, UserAccountsPersistence.HasActiveUser, CVCVersion.HasUserLookedAtWhatsNew));
        Assert.Equal((SettingDefinitions.TemperatureUnits.Celcius, "1"), (Settings.TemperatureUnit, Read("users", "ines")));
        Assert.Equal("common/restart_app", _ports.Alerts[^1].Text);
    }

    private async Task Confirm(Func<Task> action)
    {
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        await action();
    }

    private void Create(string name, string logBook)
    {
        _accounts.CreateAccount(name, name, email: null);
        File.WriteAllText(_folder.File("users", name, "dive_data.db"), logBook);
    }

    private string Read(string users, string name) => File.ReadAllText(_folder.File(users, name, "dive_data.db"));
}
