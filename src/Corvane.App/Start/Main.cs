using Avalonia.Controls;
using Corvane.App.Dialogs;
using Corvane.App.Frames;
using Corvane.App.Machine;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Start;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;

namespace Corvane.App.Start;

/// <summary>
/// Makes everything that lives as long as the application, in the order in which one needs the other, and hands it to
/// the screens.
/// </summary>
public sealed class Main : IDisposable
{
    private const string FirstAccountName = "local";

    private readonly FrameController _frameController = new();
    private readonly DesktopPlatformUiController _platformUi;
    private readonly SQLiteConnectionReference _userDatabase = new();
    private ProfileController? _profileController;
    private SelectionStateController? _selectionStateController;
    private bool _isClosing;
    private string _step = "";

    public Main(MainWindow window)
    {
        _platformUi = new DesktopPlatformUiController(window);
        MachinePorts.MainLoop = new WindowMainLoop();
        MachinePorts.Dialogs = new WindowDialogs(window.DialogHost);
        MachinePorts.Toasts = window.Toasts;
        MachinePorts.FileChoosers = new FileChoosers(window);
        MachinePorts.AddressOpener = new AddressOpener();
        MachinePorts.ScreenAwake = new ScreenAwake();
        FrameTemplates.Install(window);
        window.FrameController = _frameController;
        window.Activated += (_, _) => ApplicationFocusChanged.Raise(true);
        window.Deactivated += (_, _) => ApplicationFocusChanged.Raise(false);
        window.Closing += SaveFirst;
    }

    /// <summary>The window got or lost the keyboard.</summary>
    public static event Action<bool>? ApplicationFocusChanged;

    /// <summary>Names each step of the start as it begins.</summary>
    public event Action<string>? Starting;

    /// <summary>None until the start has made it.</summary>
    public ILocalCache? LocalCache { get; private set; }

    /// <summary>A failure ends the start where it is, and the diver is told once.</summary>
    public async Task Start()
    {
        try
        {
            Begin(nameof(PersistentData));
            PersistentData.MakeSureItCanBeWritten();
            Begin(nameof(Preferences));
            Preferences.Open(PersistentData.Folder);
            Begin(nameof(AppFixups));
            AppFixups.Fixup();
            await Init();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The start failed at {_step}.", LogManager.LOGLEVEL.ERROR);
            await ApplicationDialogues.ShowCriticalStartupError(ex, -1);
        }
    }

    public void Dispose()
    {
        _selectionStateController?.Dispose();
        _profileController?.Dispose();
        _userDatabase.Dispose();
        _platformUi.Dispose();
        _frameController.Dispose();
    }

    /// <summary>The window stays until everything is saved, or the diver gives up on it.</summary>
    private async void SaveFirst(object? sender, WindowClosingEventArgs e)
    {
        if (_profileController is not { } profileController) return;
        e.Cancel = true;
        if (_isClosing) return;
        _isClosing = true;
        await TryUntilDone(
            profileController.CloseAsync,
            ex => LocalizeHelper.Format("profile/f_changes_not_saved_0", ex.Message),
            "common/quit_anyway");
        _profileController = null;
        ((Window)sender!).Close();
    }

    private async Task Init()
    {
        Begin(nameof(InternetVerifier));
        InternetVerifier.StartReachableRoutine();
        Begin(nameof(Settings));
        Settings.Initialize();
        Begin(nameof(LocalCache));
        LocalCache = new LocalCache(new DataService(_userDatabase));
        _selectionStateController = new SelectionStateController(SelectionState.Instance, LocalCache);
        Begin(nameof(UserAccounts));
        UserAccount.UniqueDeviceId = Settings.DeviceUniqueIdentifier;
        _profileController = new ProfileController(LocalCache, _userDatabase);
        // The file is read while the screens are made.
        var started = StartLastActiveUser(new UserAccounts(), _profileController);
        Begin(nameof(DesktopPlatformUiController));
        _platformUi.Initialize(_profileController, LocalCache, SelectionState.Instance);
        await started;
    }

    /// <summary>A new installation begins with a local account.</summary>
    private static async Task StartLastActiveUser(UserAccounts userAccounts, ProfileController profileController)
    {
        var account = userAccounts.GetLastActiveUser()
            ?? userAccounts.KnownAccounts.Values.FirstOrDefault()
            ?? userAccounts.CreateAccount(FirstAccountName, LocalizeHelper.Get("profile/local_account"), email: null);
        UserAccountsPersistence.SetActiveAccount(account.Username, notify: true);
        await TryUntilDone(
            () => profileController.SwitchProfileToActive(account),
            ex => LocalizeHelper.Format("profile/f_log_book_not_opened_0_1", account.Config.DatabaseFilePath, ex.Message),
            "common/close");
    }

    private static async Task TryUntilDone(Func<Task> work, Func<Exception, string> describe, string giveUp)
    {
        while (true)
        {
            try
            {
                await work();
                return;
            }
            catch (Exception ex)
            {
                LogManager.Trace(ex.ToString(), LogManager.LOGLEVEL.ERROR);
                var alert = new Alert(DisplayText.Escape(describe(ex)), "common/error", AlertIcon.Error, "common/try_again", giveUp) { Modal = true };
                if (await MachinePorts.Dialogs.Show(alert) != AlertAnswer.Affirmed) return;
            }
        }
    }

    private void Begin(string step)
    {
        _step = step;
        Starting.Raise(step);
    }
}
