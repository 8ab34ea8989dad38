using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Corvane.TestKit;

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
    public void The_diver_may_quit_while_a_log_book_is_being_opened()
    {
        var opening = _profile.SwitchProfileToActive(UserAccounts.CreateNewUserAccount("ines", "Ines", null));
        var closing = _profile.CloseAsync();
        _loop.PumpUntil(closing);
        _loop.PumpUntil(opening);
        Assert.Null(_profile.Session);
        Assert.Null(_connection.Connection);
    }
}
