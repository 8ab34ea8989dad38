using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.Accounts;

public sealed class ProfileControllerTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly string _formerFolder = PersistentData.Folder;
    private readonly PumpedMainLoop _loop = new();
    private readonly FreshSettings _settings = new();
    private readonly CapturedLog _log = new();
    private readonly ScriptedPorts _ports = new();
    private readonly List<string> _switches = [];
    private readonly SQLiteConnectionReference _connection = new();
    private readonly LocalCache _cache;
    private readonly ProfileController _profile;

    public ProfileControllerTests()
    {
        PersistentData.Folder = _folder.Path;
        _cache = new LocalCache(new DataService(_connection));
        _profile = new ProfileController(_cache, _connection);
        ProfileController.OnProfileSwitch += NoteSwitch;
    }

    public void Dispose()
    {
        ProfileController.OnProfileSwitch -= NoteSwitch;
        _ports.Dispose();
        _log.Dispose();
        _profile.Dispose();
        _connection.Dispose();
        _settings.Dispose();
        _loop.Dispose();
        PersistentData.Folder = _formerFolder;
        _folder.Dispose();
    }

    [Fact]
    public void Of_two_switches_at_once_the_second_counts()
    {
        var (ines, tomasz) = (UserAccounts.CreateNewUserAccount("ines", "Ines", null), UserAccounts.CreateNewUserAccount("tomasz", "Tomasz", null));
        // No file can be opened here.
        Directory.CreateDirectory(ines.Config.DatabaseFilePath);

        var (first, second) = (_profile.SwitchProfileToActive(ines), _profile.SwitchProfileToActive(tomasz));
        _loop.PumpUntil(() => first.IsCompleted && second.IsCompleted);

        Assert.True(second.IsCompletedSuccessfully, second.Exception?.ToString());
        Assert.Equal(tomasz, _profile.Session?.Account);
        Assert.Equal(tomasz.Config.DatabaseFilePath, _connection.Connection?.DatabasePath);
    }

    [Fact]
    public void A_switch_during_a_load_shows_only_the_dives_of_the_new_account()
    {
        var (ines, tomasz) = (CreateAccount("ines", SampleDives.Daily(500)), CreateAccount("tomasz", [SampleDives.UnderIce()]));
        var shown = new List<int>();
        _cache.Invalidated += (_, e) => shown.Add(e.Ids.Count);
        var loading = false;
        _cache.OnLoadingProgressUpdate += (_, _) => loading = true;

        var first = _profile.SwitchProfileToActive(ines);
        _loop.PumpUntil(() => loading);
        _loop.PumpUntil(_profile.SwitchProfileToActive(tomasz));
        _loop.PumpUntil(first);

        Assert.Equal([0, 1], shown);
        Assert.Equal(254, Assert.Single(_cache.GetDiveLogList()).DiveLogHeader.DiveNumber);
        _loop.PumpUntil(_profile.SwitchProfileToActive(ines));
        Assert.Equal(500, _cache.GetDiveLogList().Count);
    }

    [Fact]
    public void A_switch_that_fails_shows_no_dives_of_the_former_account()
    {
        var (ines, tomasz) = (UserAccounts.CreateNewUserAccount("ines", "Ines", null), CreateAccount("tomasz", [SampleDives.UnderIce()]));
        var shown = new List<int>();
        _cache.Invalidated += (_, e) => shown.Add(e.Ids.Count);
        _loop.PumpUntil(_profile.SwitchProfileToActive(tomasz));

        // No file can be opened here.
        Directory.CreateDirectory(ines.Config.DatabaseFilePath);
        Assert.Throws<SqliteException>(() => _loop.PumpUntil(_profile.SwitchProfileToActive(ines)));

        Assert.Equal([1, 0], shown);
    }

    [Fact]
    public void Everybody_hears_once_of_each_account_that_is_opened_or_could_not_be()
    {
        CreateAccount("ines", []);
        var tomasz = CreateAccount("tomasz", []);
        var broken = UserAccounts.CreateNewUserAccount("broken", "Broken", null);
        Directory.CreateDirectory(broken.Config.DatabaseFilePath);
        _profile.UserAccounts.ReloadProfileAccounts();
        var choices = 0;
        _profile.OnNoAccountOpen += () => choices++;

        Assert.True(_loop.PumpUntil(_profile.SetActiveAccount("tomasz")));
        _loop.PumpUntil(_profile.SetActiveAccount("tomasz"));
        Assert.False(_loop.PumpUntil(_profile.SetActiveAccount("broken")));
        Assert.Contains(broken.Config.DatabaseFilePath, Assert.Single(_ports.Alerts).Text);
        _loop.PumpUntil(_profile.SetActiveAccount("ines"));
        _profile.InvokeStatusUpdate(tomasz);
        _profile.InvokeStatusUpdate(_profile.Session!.Account);
        Assert.True(_loop.PumpUntil(UserAccountFunctions.SignOutUser(_profile)));
        _loop.PumpAll();

        Assert.Equal(["tomasz", "broken: SqliteException", "ines", "ines"], _switches);
        Assert.Equal((2, ""), (choices, UserAccountsPersistence.ActiveUser));
    }

    [Fact]
    public void An_account_whose_last_changes_cannot_be_saved_stays_open_and_the_active_one()
    {
        var ines = CreateAccount("ines", [SampleDives.UnderIce()]);
        CreateAccount("tomasz", []);
        _profile.UserAccounts.ReloadProfileAccounts();
        _loop.PumpUntil(_profile.SetActiveAccount("ines"));
        _connection.Connection!.Execute("ALTER TABLE dive_details RENAME TO hidden");
        var details = _cache.GetDiveLogList()[0].DiveLogDetails;
        details.Notes.Value = "Cold";
        details.SaveDiveLogDetails!();

        Assert.False(_loop.PumpUntil(_profile.SetActiveAccount("tomasz")));

        Assert.StartsWith("The last changes in ines could not be saved.", Assert.Single(_ports.Alerts).Text);
        Assert.Equal(("ines", "ines"), (_profile.Session?.Account.Username, UserAccountsPersistence.ActiveUser));
        _connection.Connection!.Execute("ALTER TABLE hidden RENAME TO dive_details");
        Assert.True(_loop.PumpUntil(_profile.SetActiveAccount("tomasz")));
        using var store = new DataService(ines.Config.DatabaseFilePath);
        Assert.Equal(["Cold"], store.Connection.QueryValues<string>("SELECT Notes FROM dive_details"));
    }

    [Fact]
    public void A_reset_and_a_deletion_ask_first_and_drop_what_is_not_saved()
    {
        CreateAccount("ines", [SampleDives.UnderIce()]);
        _profile.UserAccounts.ReloadProfileAccounts();
        var ines = _profile.UserAccounts.GetLocalAccount("ines")!;
        _loop.PumpUntil(_profile.SetActiveAccount("ines"));
        Assert.False(_loop.PumpUntil(UserAccountFunctions.CleanDatabase(_profile, ines)));
        Assert.False(_loop.PumpUntil(UserAccountFunctions.DeleteLocalAccount(_profile, ines)));
        Assert.Single(_cache.GetDiveLogList());

        var details = _cache.GetDiveLogList()[0].DiveLogDetails;
        details.Notes.Value = "Cold";
        details.SaveDiveLogDetails!();
        _connection.Connection!.Execute("ALTER TABLE dive_details RENAME TO hidden");
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Assert.True(_loop.PumpUntil(UserAccountFunctions.CleanDatabase(_profile, ines)));
        Assert.Equal((0, ines), (_cache.GetDiveLogList().Count, _profile.Session?.Account));

        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Assert.True(_loop.PumpUntil(UserAccountFunctions.DeleteLocalAccount(_profile, ines)));
        Assert.Equal((null, false, ""), (_profile.Session, Directory.Exists(ines.Config.DataPath), UserAccountsPersistence.ActiveUser));
        Assert.Empty(_profile.UserAccounts.KnownAccounts);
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
        Directory.CreateDirectory(_folder.File("users", "lost"));
        var before = Directory.GetFileSystemEntries(_folder.Path, "*", SearchOption.AllDirectories).Order().ToList();

        if (isGood)
        {
            Assert.Equal("north sea", UserAccountFunctions.ConfirmCreateAccount(_profile.UserAccounts, name, null, isOnlineAccount: false).Username);
            return;
        }

        var refusal = Assert.Throws<ArgumentException>(() => UserAccountFunctions.ConfirmCreateAccount(_profile.UserAccounts, name, null, isOnlineAccount: false));
        Assert.Contains($"\"{name.Trim()}\"", refusal.Message);
        Assert.Equal(before, Directory.GetFileSystemEntries(_folder.Path, "*", SearchOption.AllDirectories).Order());
    }

    [Fact]
    public void A_file_that_is_no_log_book_is_kept_aside_for_a_new_one()
    {
        var ines = UserAccounts.CreateNewUserAccount("ines", "Ines", null);
        File.WriteAllText(ines.Config.DatabaseFilePath, "A shopping list: a mask, two fins and a good many other things.");
        _loop.PumpUntil(_profile.SwitchProfileToActive(ines));
        Assert.Equal(ines, _profile.Session?.Account);
        Assert.StartsWith("A shopping list", File.ReadAllText(_folder.File("users", "ines_corrupt", "dive_data.db")));
    }

    [Fact]
    public void The_diver_may_quit_while_a_log_book_is_being_opened()
    {
        var opening = _profile.SwitchProfileToActive(UserAccounts.CreateNewUserAccount("ines", "Ines", null));
        var closing = _profile.CloseAsync();
        _loop.PumpUntil(closing);
        _loop.PumpUntil(opening);
        Assert.Null(_profile.Session);
        Assert.Null(_connection.Connection);
    }

    private void NoteSwitch(object? sender, ProfileSwitchEvent e)
        => _switches.Add(e.NewProfileModel.Username + (e.Exception is null ? "" : ": " + e.Exception.GetType().Name));

    private UserAccount CreateAccount(string name, IEnumerable<DiveLog> dives)
    {
        var account = UserAccounts.CreateNewUserAccount(name, name, null);
        using var store = LogBookFile.Open(account.Config.DatabaseFilePath);
        _loop.PumpUntil(store.UpsertLogDataAsync([.. dives], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]));
        return account;
    }
}
