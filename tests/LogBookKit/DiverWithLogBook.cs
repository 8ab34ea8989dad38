using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Start;
using Corvane.LogBook.Store;

namespace Corvane.TestKit;

/// <summary>
/// A diver whose log book is open, with the commands of the File menu. Installs the pumped main loop, the settings and the
/// folder of the application's data until it is disposed of.
/// </summary>
public sealed class DiverWithLogBook : IDisposable
{
    private readonly FreshSettings _settings = new();

    /// <param name="placeSearch">Names places at positions; the diver has none unless it is given.</param>
    public DiverWithLogBook(Func<CancellationToken, IWantAGeolocation?>? placeSearch = null)
    {
        PersistentData.Folder = Folder.File("data");
        Rooms = new(new UserAccounts(), new CloudDeployment(), cloud: null, Selection, placeSearch ?? (_ => null));
        OpenAccount("diver");
    }

    public TemporaryFolder Folder { get; } = new();

    public CapturedLog Log { get; } = new();

    public PumpedMainLoop Loop { get; } = new();

    public ScriptedPorts Ports { get; } = new();

    public SelectionState Selection { get; } = new();

    /// <summary>As the application has them.</summary>
    public LogBookRooms Rooms { get; }

    public ProfileController Profile => Rooms.Profile;

    public LocalCache Cache => Rooms.LocalCache;

    public DiveSiteRepository DiveSites => Rooms.DiveSites.Repository;

    public DesktopFileMenuController Menu => Rooms.Files;

    public DatabaseConnection LogBook => Rooms.Database.Connection!;

    /// <summary>What the dialogs have said.</summary>
    public IReadOnlyList<(string Title, string Text)> Alerts => [.. Ports.Alerts.Select(alert => (alert.Title, DisplayText.Plain(alert.Text)))];

    /// <summary>A new account has an empty log book.</summary>
    public void OpenAccount(string name, Action<UserAccountConfigModel>? setUp = null)
    {
        var account = UserAccounts.CreateNewUserAccount(name, name, email: null);
        setUp?.Invoke(account.Config);
        Loop.PumpUntil(Profile.SwitchProfileToActive(account));
        // The file is checked after its dives are shown. Until then a test cannot limit it.
        Loop.PumpUntil(Profile.Care);
    }

    /// <summary>Stores the files' dives and selects them. Answers them as the log book has them.</summary>
    public IReadOnlyList<DiveLog> Store(params IEnumerable<LogFile> files) => Store(DiveOrigin.File, files);

    /// <inheritdoc cref="Store(IEnumerable{LogFile})"/>
    public IReadOnlyList<DiveLog> Store(DiveOrigin origin, params IEnumerable<LogFile> files)
    {
        var import = Loop.PumpUntil(Cache.UpsertLogDataAsync([.. files.Select(Save)], ImportDiveUtil.ReadCvLogFile, origin));
        Selection.Select(import.Ids);
        return Cache.GetDiveLogsByIds(import.Ids);
    }

    /// <summary>Puts the file on the disk and answers its path.</summary>
    public string Save(LogFile file)
    {
        Directory.CreateDirectory(Folder.File("logs"));
        var path = Folder.File("logs", file.Name);
        File.WriteAllBytes(path, file.Content);
        return path;
    }

    public void Dispose()
    {
        Loop.PumpUntil(Profile.CloseAsync());
        Rooms.Dispose();
        PersistentData.Folder = null;
        Ports.Dispose();
        Loop.Dispose();
        Log.Dispose();
        Folder.Dispose();
        _settings.Dispose();
    }
}
