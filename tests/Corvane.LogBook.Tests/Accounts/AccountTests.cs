using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Accounts;

/// <summary>An installation of its own for each test, with accounts that can be opened and a diver who answers.</summary>
public abstract class AccountTests : IDisposable
{
    private readonly string _formerFolder = PersistentData.Folder;
    private readonly FreshSettings _settings = new();

    /// <param name="usesCloud">There is one on this machine, and the application is its client.</param>
    protected AccountTests(bool usesCloud = false)
    {
        PersistentData.Folder = Folder.Path;
        if (usesCloud)
        {
            Cloud = new(Folder.File("cloud"));
            Client = CloudClient.Start(Cloud.Deployment)!;
        }

        var care = new LogBookCare();
        Cache = new LocalCache(new DataService(Connection), care);
        Profile = new ProfileController(Cache, Connection, Selection, care: care);
    }

    protected TemporaryFolder Folder { get; } = new();

    protected PumpedMainLoop Loop { get; } = new();

    protected CapturedLog Log { get; } = new();

    protected ScriptedPorts Ports { get; } = new();

    protected ScriptedReachability Network { get; } = new();

    protected LocalCloud Cloud { get; } = null!;

    protected private CloudClient Client { get; } = null!;

    protected SelectionState Selection { get; } = new();

    protected SQLiteConnectionReference Connection { get; } = new();

    protected LocalCache Cache { get; }

    protected private ProfileController Profile { get; }

    /// <summary>Windows deletes no folder with an open log book in it, and the account's work may have one open, too.</summary>
    public virtual void Dispose()
    {
        Close();
        Profile.Dispose();
        Cloud?.Dispose();
        Network.Dispose();
        Connection.Dispose();
        Ports.Dispose();
        Log.Dispose();
        Loop.Dispose();
        PersistentData.Folder = _formerFolder;
        Folder.Dispose();
        _settings.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Waits for the care that the file gets after its dives are shown, too.</summary>
    protected void Open(UserAccount account)
    {
        Loop.PumpUntil(Profile.SwitchProfileToActive(account));
        Loop.PumpUntil(Profile.Care);
    }

    protected void Close() => Loop.PumpUntil(Profile.CloseAsync());
}
