using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.LegacyComputers;
using Corvane.LogBook.Partner;
using Corvane.LogBook.Store;
using Corvane.LogBook.Support;
using Corvane.LogBook.Usage;
using Corvane.SyncFramework;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Start;

/// <summary>
/// The half of the start that needs no window. It runs on another thread while the window system starts, and ends when the
/// dives of the last active account are being read.
/// </summary>
/// <param name="deployment">Which cloud there is; the one that the installation names unless given.</param>
public sealed class LogBookStart(CloudDeployment? deployment = null) : IDisposable
{
    private const string FirstAccountName = "local";

    private readonly SQLiteConnectionReference _userDatabase = new();
    private CloudClient? _cloud;
    private Task? _run;
    private string? _waitingLink;
    private UsageModule? _usage;
    private DiveSyncModule? _sync;

    /// <summary>Names each step as it begins.</summary>
    public event Action<string>? Starting;

    /// <summary>Where the services are that this installation uses.</summary>
    public CloudDeployment CloudDeployment => field ??= deployment ?? CloudDeployment.Read();

    /// <summary>Joins accounts with the partner's service.</summary>
    public DeepLinkService DeepLinks => field ??= new(CloudDeployment);

    /// <summary>None until the start has made it.</summary>
    public LocalCache? LocalCache { get; private set; }

    /// <summary>None until the start has made it.</summary>
    public ProfileController? ProfileController { get; private set; }

    /// <summary>None where there is no cloud.</summary>
    internal SyncController? SyncController { get; private set; }

    /// <summary>Tells how the syncs go. None where there is no cloud.</summary>
    internal SyncThreadController? SyncFlow { get; private set; }

    /// <summary>None until the start has made it.</summary>
    public DiveSiteRepository? DiveSites { get; private set; }

    /// <summary>None until the start has made it.</summary>
    public KnownDiveComputers? KnownDiveComputers { get; private set; }

    /// <summary>Who may use the support tools. For when the start is over.</summary>
    public DeveloperMenu DeveloperMenu => field ??= new(ProfileController!);

    /// <summary>None while nobody is signed in: the diver then chooses an account.</summary>
    public UserAccount? LastActiveUser { get; private set; }

    /// <summary>Runs once, however often it is asked for.</summary>
    public Task Run() => _run ??= Task.Run(RunSteps);

    /// <summary>Takes a link that has led to this application. It waits until an account is open.</summary>
    public void OpenLink(string link)
    {
        _waitingLink = link;
        HandOverLink(ProfileController?.Session);
    }

    /// <summary>For when the log book is on screen, which waits for no cloud. Answers how the sync stands from now on; none where there is none.</summary>
    public SyncStatus? GreetCloud()
    {
        if (_cloud is null) return null;
        _cloud.Greet();
        if (CloudDeployment.GraphQL is not { } address) return null;
        _sync = new(ProfileController!, SyncController!, SyncFlow!, LocalCache!, new StatusCloud(_cloud.Login, address, CloudDeployment.Region));
        _sync.Records.onUserStatusUpdate += DeveloperMenu.OnUserStatusUpdate;
        return _sync.Status;
    }

    /// <summary>The support tools, for when somebody opens them.</summary>
    /// <param name="diveComputers">None until the log book is on screen.</param>
    public CVConsoleFunctions MakeSupportTools(SessionLogger sessionLogger, Func<DiveComputerModule?> diveComputers, Func<PCConnector?> olderConnector, ISupportWindow window)
        => new(new(ProfileController!, SyncController, _cloud?.Login, sessionLogger, diveComputers, olderConnector, window), DeveloperMenu);

    public void Dispose()
    {
        _sync?.Dispose();
        _usage?.Dispose();
        DiveSites?.Dispose();
        ProfileController?.Dispose();
        _userDatabase.Dispose();
    }

    private async Task RunSteps()
    {
        Starting.Raise(nameof(PersistentData));
        PersistentData.MakeSureItCanBeWritten();
        Starting.Raise(nameof(Preferences));
        Preferences.Open(PersistentData.Folder);
        Starting.Raise(nameof(AppFixups));
        AppFixups.Fixup();
        AccountLeftovers.Remove();
        // This takes as long as all steps up to the first dive, which needs it.
        var firmwareData = Task.Run(FirmwareDataUtility.GetFirmwareDataCombined);
        Starting.Raise(nameof(LocalCache));
        var care = new LogBookCare();
        var dives = new DataService(_userDatabase);
        LocalCache = new LocalCache(dives, care);
        Starting.Raise(nameof(CloudClient));
        _cloud = CloudClient.Start(CloudDeployment);
        if (_cloud is not null) FWDataFetcher.FetchFirmwareDataFromCloud = async () => await _cloud.ConfigData.FetchFirmwareDataFromCloud() ?? "";
        Starting.Raise(nameof(UserAccounts));
        UserAccount.UniqueDeviceId = Settings.DeviceUniqueIdentifier;
        var userAccounts = new UserAccounts();
        LastActiveUser = FindLastActiveUser(userAccounts);
        Starting.Raise(nameof(ProfileController));
        ProfileController = new ProfileController(LocalCache, _userDatabase, userAccounts, care);
        if (_cloud is not null)
        {
            Starting.Raise(nameof(SyncController));
            SyncFlow = new SyncThreadController();
            ProfileController.Sync = SyncController = new SyncController(SyncFlow, LocalCache, dives, new SyncCloud(_cloud.Login));
        }

        _usage = new UsageModule(CloudDeployment, _cloud?.Login, ProfileController, LocalCache);
        Settings.ActiveAccountAutoSync = () => ProfileController.Session?.Account.Config.AutoSync == true;
        Settings.SetActiveAccountAutoSync = isOn => ProfileController.Session?.Account.Config.AutoSync = isOn;
        ProfileController.SessionChanged += HandOverLink;
        FileUtil.LegacyDirectory = LegacyDesktop.GetCvlogdataDirectory;
        Starting.Raise(nameof(DiveSiteRepository));
        OrrerySyncSetup.InitOrrerySync(_cloud?.Login);
        var seeds = new CVIDiveSites(DiveSiteDBFactory.GetLocationDataPath());
        DiveSites = new DiveSiteRepository([seeds], [seeds]);
        ProfileController.SessionChanged += session => DiveSites.UpdatePersistencePath(session?.DatabasePath);
        Starting.Raise(nameof(KnownDiveComputers));
        KnownDiveComputers = new KnownDiveComputers(_userDatabase);
        Starting.Raise(nameof(FirmwareDataSupport));
        FirmwareDataSupport.Startup(await firmwareData);
        if (LastActiveUser is not null) ReadAhead(LocalCache, LastActiveUser.Config);
    }

    private void HandOverLink(AccountSession? session)
    {
        if (session is not null && Interlocked.Exchange(ref _waitingLink, null) is { } link) DeepLinks.onDeepLinkActivated(link, session.Account);
    }

    /// <summary>A new installation begins with a local account. It is the active one before it is there: nobody may be asked to choose it after a crash.</summary>
    private static UserAccount? FindLastActiveUser(UserAccounts userAccounts)
    {
        if (UserAccountsPersistence.GetNumberOfUserAccountFiles(leaveOutCorruptAccounts: false) > 0) return userAccounts.GetLastActiveUser();
        UserAccountsPersistence.SetActiveAccount(FirstAccountName, notify: false);
        return userAccounts.CreateAccount(FirstAccountName, LocalizeHelper.Get("profile/first_account"), email: null);
    }

    /// <summary>What keeps the file from being opened will be met again, and told, when the account is made the active one.</summary>
    private void ReadAhead(LocalCache localCache, UserAccountConfigModel account)
    {
        try
        {
            if (InterruptedMigration.IsFound(account.DatabaseFilePath) || DatabaseBackupUtil.IsLogBookGone(account.DatabaseFilePath)) return;
            Directory.CreateDirectory(account.DataPath);
            _userDatabase.ChangePath(account.DatabaseFilePath);
            localCache.ReadAhead();
        }
        catch (Exception ex) when (ex is SqliteException or IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"The log book is not read ahead: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }
}
