using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.Accounts;

public sealed class ProfileControllerTests : AccountTests
{
    private readonly List<string> _switches = [];

    public ProfileControllerTests()
    {
        ProfileController.OnProfileSwitch += NoteSwitch;
    }

    public override void Dispose()
    {
        ProfileController.OnProfileSwitch -= NoteSwitch;
        base.Dispose();
    }

    [Fact]
    public void Of_two_switches_at_once_the_second_counts()
    {
        var (ines, tomasz) = (UserAccounts.CreateNewUserAccount("ines", "Ines", null), UserAccounts.CreateNewUserAccount("tomasz", "Tomasz", null));
        // No file can be opened here.
        Directory.CreateDirectory(ines.Config.DatabaseFilePath);

        var (first, second) = (Profile.SwitchProfileToActive(ines), Profile.SwitchProfileToActive(tomasz));
        Loop.PumpUntil(() => first.IsCompleted && second.IsCompleted);

        Assert.True(second.IsCompletedSuccessfully, second.Exception?.ToString());
        Assert.Equal(tomasz, Profile.Session?.Account);
        Assert.Equal(tomasz.Config.DatabaseFilePath, Connection.Connection?.DatabasePath);
    }

    [Fact]
    public void A_switch_during_a_load_shows_only_the_dives_of_the_new_account()
    {
        var (ines, tomasz) = (CreateAccount("ines", SampleDives.Daily(500)), CreateAccount("tomasz", [SampleDives.UnderIce()]));
        var shown = new List<int>();
        Cache.Invalidated += (_, e) => shown.Add(e.Ids.Count);
        var loading = false;
        Cache.OnLoadingProgressUpdate += (_, _) => loading = true;

        var first = Profile.SwitchProfileToActive(ines);
        Loop.PumpUntil(() => loading);
        Loop.PumpUntil(Profile.SwitchProfileToActive(tomasz));
        Loop.PumpUntil(first);

        Assert.Equal([0, 1], shown);
        Assert.Equal(254, Assert.Single(Cache.GetDiveLogList()).DiveLogHeader.DiveNumber);
        Loop.PumpUntil(Profile.SwitchProfileToActive(ines));
        Assert.Equal(500, Cache.GetDiveLogList().Count);
    }

    [Fact]
    public void A_switch_that_fails_shows_no_dives_of_the_former_account()
    {
        var (ines, tomasz) = (UserAccounts.CreateNewUserAccount("ines", "Ines", null), CreateAccount("tomasz", [SampleDives.UnderIce()]));
        var shown = new List<int>();
        Cache.Invalidated += (_, e) => shown.Add(e.Ids.Count);
        Loop.PumpUntil(Profile.SwitchProfileToActive(tomasz));

        // No file can be opened here.
        Directory.CreateDirectory(ines.Config.DatabaseFilePath);
        Assert.Throws<SqliteException>(() => Loop.PumpUntil(Profile.SwitchProfileToActive(ines)));

        Assert.Equal([1, 0], shown);
    }

    [Fact]
    public void Everybody_hears_once_of_each_account_that_is_opened_or_could_not_be()
    {
        CreateAccount("ines", []);
        var tomasz = CreateAccount("tomasz", []);
        var broken = UserAccounts.CreateNewUserAccount("broken", "Broken", null);
        Directory.CreateDirectory(broken.Config.DatabaseFilePath);
        Profile.UserAccounts.ReloadProfileAccounts();
        var choices = 0;
        Profile.OnNoAccountOpen += () => choices++;

        Assert.True(Loop.PumpUntil(Profile.SetActiveAccount("tomasz")));
        Loop.PumpUntil(Profile.SetActiveAccount("tomasz"));
        Assert.False(Loop.PumpUntil(Profile.SetActiveAccount("broken")));
        Assert.Contains(broken.Config.DatabaseFilePath, Assert.Single(Ports.Alerts).Text);
        Loop.PumpUntil(Profile.SetActiveAccount("ines"));
        Profile.InvokeStatusUpdate(tomasz);
        Profile.InvokeStatusUpdate(Profile.Session!.Account);
        Assert.True(Loop.PumpUntil(UserAccountFunctions.SignOutUser(Profile)));
        Loop.PumpAll();

        Assert.Equal(["tomasz", "broken: SqliteException", "ines", "ines"], _switches);
        Assert.Equal((2, ""), (choices, UserAccountsPersistence.ActiveUser));
    }

    [Fact]
    public void An_account_whose_last_changes_cannot_be_saved_stays_open_and_the_active_one()
    {
        var ines = CreateAccount("ines", [SampleDives.UnderIce()]);
        CreateAccount("tomasz", []);
        Profile.UserAccounts.ReloadProfileAccounts();
        Loop.PumpUntil(Profile.SetActiveAccount("ines"));
        Connection.Connection!.Execute("ALTER TABLE dive_details RENAME TO hidden");
        var details = Cache.GetDiveLogList()[0].DiveLogDetails;
        details.Notes.Value = "Cold";
        details.SaveDiveLogDetails!();

        Assert.False(Loop.PumpUntil(Profile.SetActiveAccount("tomasz")));

        Assert.StartsWith("The last changes in ines could not be saved.", Assert.Single(Ports.Alerts).Text);
        Assert.Equal(("ines", "ines"), (Profile.Session?.Account.Username, UserAccountsPersistence.ActiveUser));
        Connection.Connection!.Execute("ALTER TABLE hidden RENAME TO dive_details");
        Assert.True(Loop.PumpUntil(Profile.SetActiveAccount("tomasz")));
        using var store = new DataService(ines.Config.DatabaseFilePath);
        Assert.Equal(["Cold"], store.Connection.QueryValues<string>("SELECT Notes FROM dive_details"));
    }

    [Fact]
    public void A_reset_and_a_deletion_ask_first_and_drop_what_is_not_saved()
    {
        CreateAccount("ines", [SampleDives.UnderIce()]);
        Profile.UserAccounts.ReloadProfileAccounts();
        var ines = Profile.UserAccounts.GetLocalAccount("ines")!;
        Loop.PumpUntil(Profile.SetActiveAccount("ines"));
        Assert.False(Loop.PumpUntil(UserAccountFunctions.CleanDatabase(Profile, ines)));
        Assert.False(Loop.PumpUntil(UserAccountFunctions.DeleteLocalAccount(Profile, ines)));
        Assert.Single(Cache.GetDiveLogList());

        var details = Cache.GetDiveLogList()[0].DiveLogDetails;
        details.Notes.Value = "Cold";
        details.SaveDiveLogDetails!();
        Connection.Connection!.Execute("ALTER TABLE dive_details RENAME TO hidden");
        Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Assert.True(Loop.PumpUntil(UserAccountFunctions.CleanDatabase(Profile, ines)));
        Assert.Equal((0, ines), (Cache.GetDiveLogList().Count, Profile.Session?.Account));

        Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Assert.True(Loop.PumpUntil(UserAccountFunctions.DeleteLocalAccount(Profile, ines)));
        Assert.Equal((null, false, ""), (Profile.Session, Directory.Exists(ines.Config.DataPath), UserAccountsPersistence.ActiveUser));
        Assert.Empty(Profile.UserAccounts.KnownAccounts);
    }

    [Theory]
    [InlineData("North Sea", true)]
    [InlineData(" NORTH SEA ", false)]
    [InlineData("lost", false)]
    [InlineData("../../x", false)]
    [InlineData("loadinguser", false)]
    public void A_name_that_is_taken_or_cannot_be_one_is_refused_with_the_reason(string name, bool isGood)
    {
        if (!isGood) UserAccounts.CreateNewUserAccount("north sea", "North Sea", null);
        Directory.CreateDirectory(Folder.File("users", "lost"));
        var before = Directory.GetFileSystemEntries(Folder.Path, "*", SearchOption.AllDirectories).Order().ToList();

        if (isGood)
        {
            Assert.Equal("north sea", UserAccountFunctions.ConfirmCreateAccount(Profile.UserAccounts, name, null, isOnlineAccount: false).Username);
            return;
        }

        var refusal = Assert.Throws<ArgumentException>(() => UserAccountFunctions.ConfirmCreateAccount(Profile.UserAccounts, name, null, isOnlineAccount: false));
        Assert.Contains($"\"{name.Trim()}\"", refusal.Message);
        Assert.Equal(before, Directory.GetFileSystemEntries(Folder.Path, "*", SearchOption.AllDirectories).Order());
    }

    [Fact]
    public void A_file_that_is_no_log_book_is_kept_aside_for_a_new_one()
    {
        var ines = UserAccounts.CreateNewUserAccount("ines", "Ines", null);
        File.WriteAllText(ines.Config.DatabaseFilePath, "A shopping list: a mask, two fins and a good many other things.");
        Loop.PumpUntil(Profile.SwitchProfileToActive(ines));
        Assert.Equal(ines, Profile.Session?.Account);
        Assert.StartsWith("A shopping list", File.ReadAllText(Folder.File("users", "ines_corrupt", "dive_data.db")));
    }

    [Fact]
    public void The_diver_may_quit_while_a_log_book_is_being_opened()
    {
        var opening = Profile.SwitchProfileToActive(UserAccounts.CreateNewUserAccount("ines", "Ines", null));
        var closing = Profile.CloseAsync();
        Loop.PumpUntil(closing);
        Loop.PumpUntil(opening);
        Assert.Null(Profile.Session);
        Assert.Null(Connection.Connection);
    }

    private void NoteSwitch(object? sender, ProfileSwitchEvent e)
        => _switches.Add(e.NewProfileModel.Username + (e.Exception is null ? "" : ": " + e.Exception.GetType().Name));

    private UserAccount CreateAccount(string name, IEnumerable<DiveLog> dives)
    {
        var account = UserAccounts.CreateNewUserAccount(name, name, null);
        using var store = LogBookFile.Open(account.Config.DatabaseFilePath);
        Loop.PumpUntil(store.UpsertLogDataAsync([.. dives], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]));
        return account;
    }
}
