using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.LegacyComputers;
using Corvane.LogBook.Partner;
using Corvane.LogBook.Statistics;
using Corvane.LogBook.Store;
using Corvane.LogBook.Support;
using Corvane.LogBook.Usage;
using Corvane.SyncFramework;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Start;

/// <summary>
/// The objects of each room (folder) of the log book that live as long as the application. They are made from the lowest room
/// up: each is given those below it that it needs, and connects itself with them.
/// </summary>
public sealed class LogBookRooms : IDisposable
{
    private readonly CloudClient? _cloud;

    /// <summary>What the dive computers and the application said to each other, for support.</summary>
    private readonly SessionLogger _sessionLogger = new();

    private readonly UsageModule _usage;
    private DiveComputerModule? _diveComputers;
    private LegacyComputersModule? _olderDiveComputers;

    /// <param name="accounts">All accounts of this installation.</param>
    /// <param name="deployment">Where the services are that this installation uses.</param>
    /// <param name="cloud">None where the deployment names no cloud.</param>
    /// <param name="selection">The dives that the diver looks at.</param>
    /// <param name="makePlaceSearch">See <see cref="UpsertDiveLogIntegrator"/>.</param>
    internal LogBookRooms(
        UserAccounts accounts, CloudDeployment deployment, CloudClient? cloud, SelectionState selection, Func<CancellationToken, IWantAGeolocation?>? makePlaceSearch = null)
    {
        _cloud = cloud;
        var care = new LogBookCare();
        var dives = new DataService(Database);
        LocalCache = new(dives, care);
        Browsing = new(LocalCache, selection);
        Statistics = new(new CategoryFactory(Browsing.Names), LocalCache, selection, Browsing.Rows);
        MachinePorts.OpenAccount = Profile = new(LocalCache, Database, selection, accounts, care);
        DiveSites = new(Profile, LocalCache, dives, Browsing, makePlaceSearch);
        OrrerySyncSetup.InitOrrerySync(cloud?.Login);
        if (cloud is not null) Sync = new(Profile, LocalCache, dives, selection, new SyncCloud(cloud.Login));
        KnownDiveComputers = new(Database, Browsing);
        selection.SetFilterActions(DiveSites.FindIds, KnownDiveComputers.GetTexts);
        DeepLinks = new(deployment);
        Partner = AveloController.Init(Profile, LocalCache, selection, deployment, DeepLinks);
        Exchange = new(Profile, LocalCache, selection, DiveSites.Repository, KnownDiveComputers);
        _usage = new(deployment, cloud?.Login, Profile, LocalCache);
        DeveloperMenu = new(Profile);
    }

    public LocalCache LocalCache { get; }

    public BrowsingModule Browsing { get; }

    public DiveLogStatisticsController Statistics { get; }

    public ProfileController Profile { get; }

    public DiveSitesModule DiveSites { get; }

    public KnownDiveComputers KnownDiveComputers { get; }

    /// <summary>Connects accounts with the partner's service.</summary>
    public DeepLinkService DeepLinks { get; }

    /// <summary>Sends dives to the partner's service. None where the deployment names no partner.</summary>
    public AveloController? Partner { get; }

    public ExchangeModule Exchange { get; }

    public DesktopFileMenuController Files => Exchange.Files;

    /// <summary>Decides who may use the support tools.</summary>
    public DeveloperMenu DeveloperMenu { get; }

    /// <summary>Made only when first asked for, so that the diver sees the log book sooner.</summary>
    public DiveComputerModule DiveComputers => _diveComputers
        ??= DiveComputerModule.Initialize(LocalCache, Profile, KnownDiveComputers, Browsing.Selection, _sessionLogger.Log, _cloud?.ConfigData);

    /// <summary>Made only when first asked for.</summary>
    public LegacyComputersModule OlderDiveComputers => _olderDiveComputers ??= new(LocalCache, Profile, Browsing.Selection, DiveComputers);

    /// <summary>Firmware or a picture is on its way to a dive computer, which needs all of it.</summary>
    public bool IsSendingFile => _diveComputers is { IsSendingFile: true } || _olderDiveComputers is { Manager.IsSendingFile: true };

    /// <summary>The file of the open log book.</summary>
    internal SQLiteConnectionReference Database { get; } = new();

    /// <summary>None where there is no cloud.</summary>
    internal DiveSyncModule? Sync { get; }

    /// <summary>Lets go of the dive computers, which takes three seconds at most.</summary>
    public async Task LeaveDiveComputers()
    {
        // The older dive computers come first, since they are reached through the connector of the others.
        if (_olderDiveComputers is not null) await _olderDiveComputers.DisposeAsync();
        if (_diveComputers is not null) await _diveComputers.DisposeAsync();
    }

    public CVConsoleFunctions MakeSupportTools(ISupportWindow window)
        => new(new(Profile, Sync?.Controller, _cloud?.Login, _sessionLogger, () => _diveComputers, () => _olderDiveComputers?.Program, window), DeveloperMenu);

    public void Dispose()
    {
        _usage.Dispose();
        Sync?.Dispose();
        DiveSites.Dispose();
        Profile.Dispose();
        MachinePorts.OpenAccount = new NoOpenAccount();
        Browsing.Dispose();
        Database.Dispose();
    }

    /// <summary>
    /// Begins to read the dives of an account that is about to be opened. A failure is only logged: the opening itself will meet
    /// it again and tell the diver.
    /// </summary>
    internal void ReadAhead(UserAccountConfigModel account)
    {
        try
        {
            if (InterruptedMigration.IsFound(account.DatabaseFilePath) || DatabaseBackupUtil.IsLogBookGone(account.DatabaseFilePath)) return;
            Directory.CreateDirectory(account.DataPath);
            Database.ChangePath(account.DatabaseFilePath);
            LocalCache.ReadAhead();
        }
        catch (Exception ex) when (ex is SqliteException or IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"The log book is not read ahead: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }
}
