using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.DiveSync;

namespace Corvane.LogBook.Start;

/// <summary>
/// The half of the start that needs no window. It runs on another thread while the window system starts, and ends when the
/// dives of the last active account are being read.
/// </summary>
/// <param name="deployment">Where the cloud's services are. Unless given, the installation's own file names them.</param>
public sealed class LogBookStart(CloudDeployment? deployment = null) : IDisposable
{
    private const string FirstAccountName = "local";

    private CloudClient? _cloud;
    private UserAccounts? _accounts;
    private Task? _run;
    private string? _waitingLink;

    /// <summary>Names each step as it begins.</summary>
    public event Action<string>? Starting;

    /// <summary>Where the services are that this installation uses.</summary>
    public CloudDeployment CloudDeployment => field ??= deployment ?? CloudDeployment.Read();

    /// <summary>None until the start has made them.</summary>
    public LogBookRooms? Rooms { get; private set; }

    /// <summary>None while nobody is signed in: the diver then chooses an account.</summary>
    public UserAccount? LastActiveUser { get; private set; }

    /// <summary>Runs once, however often it is asked for. Fails when something that the diver has stored cannot be read.</summary>
    public Task Run() => _run ??= Task.Run(RunSteps);

    /// <summary>Goes on from where it has failed.</summary>
    public Task TryAgain()
    {
        _run = null;
        return Run();
    }

    /// <summary>Takes a link that has led to this application. It waits until an account is open.</summary>
    public void OpenLink(string link)
    {
        _waitingLink = link;
        HandOverLink(Rooms?.Profile.Session);
    }

    /// <summary>
    /// Begins to talk to the cloud. To be called after the log book is on screen, which must not wait for that. The answer tells how
    /// the sync stands from now on, or is none where there is no sync.
    /// </summary>
    public SyncStatus? GreetCloud()
    {
        if (_cloud is null) return null;
        _cloud.Greet();
        return CloudDeployment.GraphQL is { } address
            ? Rooms!.Sync!.Begin(new StatusCloud(_cloud.Login, address, CloudDeployment.Region), Rooms.DeveloperMenu.OnUserStatusUpdate)
            : null;
    }

    public void Dispose() => Rooms?.Dispose();

    private async Task RunSteps()
    {
        Starting.Raise(nameof(PersistentData));
        PersistentData.MakeSureItCanBeWritten();
        Starting.Raise(nameof(Preferences));
        Preferences.Open(PersistentData.Folder);
        Starting.Raise(nameof(AppFixups));
        AppFixups.Fixup();
        AccountLeftovers.Remove();
        // Runs beside the next steps, since it takes as long as all of them. The first dive that is read needs it.
        var firmwareData = Task.Run(FirmwareDataUtility.GetFirmwareDataCombined);
        Starting.Raise(nameof(CloudClient));
        _cloud ??= CloudClient.Start(CloudDeployment);
        Starting.Raise(nameof(UserAccounts));
        UserAccount.UniqueDeviceId = Settings.DeviceUniqueIdentifier;
        _accounts ??= new();
        LastActiveUser = FindLastActiveUser(_accounts);
        // Later it is needed on the main thread, which cannot wait for its file.
        if (_accounts.KnownAccounts.Values.Any(account => account.Config.HasAuthWebToken)) SecretText.LearnKey();
        Starting.Raise(nameof(LogBookRooms));
        Rooms ??= new(_accounts, CloudDeployment, _cloud, SelectionState.Instance);
        Rooms.Profile.SessionChanged += HandOverLink;
        Starting.Raise(nameof(FirmwareDataSupport));
        FirmwareDataSupport.Startup(await firmwareData);
        if (LastActiveUser is not null) Rooms.ReadAhead(LastActiveUser.Config);
    }

    private void HandOverLink(AccountSession? session)
    {
        if (session is not null && Interlocked.Exchange(ref _waitingLink, null) is { } link) Rooms!.DeepLinks.onDeepLinkActivated(link, session.Account);
    }

    /// <summary>
    /// A new installation begins with a local account. That is made the active one before it exists: after a crash in between, nobody
    /// has to choose it.
    /// </summary>
    private static UserAccount? FindLastActiveUser(UserAccounts userAccounts)
    {
        if (UserAccountsPersistence.GetNumberOfUserAccountFiles(leaveOutCorruptAccounts: false) > 0) return userAccounts.GetLastActiveUser();
        // Who has just installed the application needs no news of it.
        CVCVersion.LastUserInfoExaminedVersion = CVCVersion.Version;
        UserAccountsPersistence.SetActiveAccount(FirstAccountName, notify: false);
        return userAccounts.CreateAccount(FirstAccountName, LocalizeHelper.Get("profile/first_account"), email: null);
    }
}
