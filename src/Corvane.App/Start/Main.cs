using Corvane.App.Dialogs;
using Corvane.App.Frames;
using Corvane.App.Machine;
using Corvane.LogBook.Start;

namespace Corvane.App.Start;

/// <summary>
/// Makes everything that lives as long as the application, in the order in which one needs the other, and hands it to
/// the screens.
/// </summary>
public sealed class Main : IDisposable
{
    private readonly FrameController _frameController = new();
    private readonly DesktopPlatformUiController _platformUi;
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
    }

    /// <summary>The window got or lost the keyboard.</summary>
    public static event Action<bool>? ApplicationFocusChanged;

    /// <summary>Names each step of the start as it begins.</summary>
    public event Action<string>? Starting;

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
            Init();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The start failed at {_step}.", LogManager.LOGLEVEL.ERROR);
            await ApplicationDialogues.ShowCriticalStartupError(ex, -1);
        }
    }

    public void Dispose()
    {
        _platformUi.Dispose();
        _frameController.Dispose();
    }

    private void Init()
    {
        Begin(nameof(InternetVerifier));
        InternetVerifier.StartReachableRoutine();
        Begin(nameof(Settings));
        Settings.Initialize();
        Begin(nameof(DesktopPlatformUiController));
        _platformUi.Initialize();
    }

    private void Begin(string step)
    {
        _step = step;
        Starting.Raise(step);
    }
}
