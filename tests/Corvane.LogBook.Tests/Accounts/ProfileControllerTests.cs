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
    private readonly SQLiteConnectionReference _connection = new();
    private readonly LocalCache _cache;
    private readonly ProfileController _profile;

    public ProfileControllerTests()
    {
        PersistentData.Folder = _folder.Path;
        _cache = new LocalCache(new DataService(_connection));
        _profile = new ProfileController(_cache, _connection);
    }

    public void Dispose()
    {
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

    private UserAccount CreateAccount(string name, IEnumerable<DiveLog> dives)
    {
        var account = UserAccounts.CreateNewUserAccount(name, name, null);
        using var store = LogBookFile.Open(account.Config.DatabaseFilePath);
        _loop.PumpUntil(store.UpsertLogDataAsync([.. dives], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]));
        return account;
    }
}
