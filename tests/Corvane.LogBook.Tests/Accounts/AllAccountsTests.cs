using Corvane.LogBook.Accounts;
using Corvane.LogBook.Start;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Accounts;

public sealed class AllAccountsTests : AccountTests
{
    private readonly AllAccounts _all;

    public AllAccountsTests() => _all = new AllAccounts(Profile.UserAccounts);

    [Fact]
    public void Without_a_yes_nothing_happens()
    {
        Create("ines", "1");
        foreach (var action in new[] { _all.Backup, _all.PatchOld, _all.Wipe, SettingsReset.Ask }) Loop.PumpUntil(action());
        Assert.Equal(4, Ports.Alerts.Count);
        Assert.Equal(["users"], Directory.GetDirectories(Folder.Path).Select(Path.GetFileName));
    }

    [Fact]
    public void A_restore_replaces_whole_accounts_keeps_newer_ones_and_puts_the_former_state_aside()
    {
        Create("ines", "1");
        Confirm(_all.Backup);
        Confirm(_all.Backup);
        Create("ines", "2");
        File.WriteAllText(Folder.File("users", "ines", "dive_data.db-journal"), "2");
        Create("tomasz", "2");

        Confirm(_all.Restore);

        Assert.Equal(["ines", "tomasz"], Profile.UserAccounts.KnownAccounts.Keys.Order());
        Assert.Equal(("1", "2"), (Read("users", "ines"), Read("users", "tomasz")));
        Assert.False(File.Exists(Folder.File("users", "ines", "dive_data.db-journal")));
        Assert.Equal("2", Read("users_replaced_1", "ines"));
        Assert.Contains("users_replaced_1", Ports.Alerts[^1].Text);
    }

    [Fact]
    public void A_restore_brings_back_no_sign_in()
    {
        Create("ines", "1");
        var ines = Profile.UserAccounts.GetLocalAccount("ines")!;
        ines.Config.AuthWebToken = "token";
        Confirm(_all.Backup);
        ines.ForgetSignIn();
        Confirm(_all.Restore);
        Assert.False(ines.Config.HasAuthWebToken);
        Assert.DoesNotContain("protected:", File.ReadAllText(Folder.File("users", "user_ines.json")));
    }

    [Fact]
    public void A_copy_that_fails_leaves_accounts_and_backup_as_they_are_and_says_so()
    {
        Create("ines", "1");
        Confirm(_all.Backup);
        Create("ines", "2");
        TemporaryFolder.Link(Folder.File("users", "ines", "gone"), Folder.File("nowhere"));
        Confirm(_all.Backup);
        Assert.Equal(("common/error", "1", "2"), (Ports.Alerts[^1].Title, Read("users_backup", "ines"), Read("users", "ines")));
        // The disk may be full.
        Assert.Equal(["users", "users_backup"], Directory.GetDirectories(Folder.Path).Select(Path.GetFileName).Order());
    }

    [Fact]
    public void Old_profiles_become_accounts_and_without_any_all_stays()
    {
        Create("ines", "1");
        Confirm(_all.PatchOld);
        Assert.Equal("1", Read("users", "ines"));

        Directory.CreateDirectory(Folder.File("Tomasz"));
        File.WriteAllText(Folder.File("Tomasz", "dive_data.db"), "old");
        Confirm(_all.PatchOld);
        Assert.Equal(["tomasz"], Profile.UserAccounts.KnownAccounts.Keys);
        Assert.Equal(("old", "1"), (Read("users", "tomasz"), Read("users_replaced_1", "ines")));

        Confirm(_all.Wipe);
        Assert.Empty(Profile.UserAccounts.KnownAccounts);
        Assert.Equal(["Tomasz", "users", "users_replaced_1"], Directory.GetDirectories(Folder.Path).Select(Path.GetFileName).Order());
    }

    /// <param name="left">The folders that a killed application has left, each with an account of that name.</param>
    [Theory]
    [InlineData("users_replaced_1", "users_replaced_1", "users")]
    [InlineData("users.complete users_replaced_1", "users.complete", "users users_replaced_1")]
    [InlineData("users users.complete users_replaced_1", "users", "users users_replaced_1")]
    [InlineData("users users.old users.new", "users", "users")]
    [InlineData("users users_backup.old users_backup.new", "users", "users users_backup")]
    public void A_start_ends_what_was_cut_short_while_all_accounts_were_replaced(string left, string account, string folders)
    {
        foreach (var folder in left.Split(' '))
        {
            Directory.CreateDirectory(Folder.File(folder, folder));
            File.WriteAllText(Folder.File(folder, $"user_{folder}.json"), $$"""{"AccountName":"{{folder}}"}""");
        }

        AppFixups.Fixup();

        Assert.Equal([account], new UserAccounts().KnownAccounts.Keys);
        Assert.Equal(folders.Split(' '), Directory.GetDirectories(Folder.Path).Select(Path.GetFileName).Order());
    }

    [Fact]
    public void Cleared_settings_leave_the_accounts_and_the_id_of_the_device()
    {
        Restart();
        var device = Settings.DeviceUniqueIdentifier;
        Create("ines", "1");
        UserAccountsPersistence.SetActiveAccount("ines", notify: false);
        Settings.SetTemperatureUnit(1);
        CVCVersion.LastUserInfoExaminedVersion = CVCVersion.Version;

        Confirm(SettingsReset.Ask);

        Restart();
        Assert.Equal((device, false, false), (Settings.DeviceUniqueIdentifier, UserAccountsPersistence.HasActiveUser, CVCVersion.HasUserLookedAtWhatsNew));
        Assert.Equal((SettingDefinitions.TemperatureUnits.Celcius, "1"), (Settings.TemperatureUnit, Read("users", "ines")));
        Assert.Equal("common/restart_app", Ports.Alerts[^1].Text);
    }

    private void Restart()
    {
        Preferences.Open(Folder.Path);
        Settings.Initialize();
    }

    private void Confirm(Func<Task> action)
    {
        Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Loop.PumpUntil(action());
    }

    private void Create(string name, string logBook)
    {
        Profile.UserAccounts.CreateAccount(name, name, email: null);
        File.WriteAllText(Folder.File("users", name, "dive_data.db"), logBook);
    }

    private string Read(string users, string name) => File.ReadAllText(Folder.File(users, name, "dive_data.db"));
}
