using Corvane.App.Dialogs;
using Corvane.App.Frames;
using Corvane.App.Machine;
using Corvane.LogBook.Start;

namespace Corvane.App.Start;

/// <summary>
/// Makes everything that lives as long as the application, in the order in which one needs the other, and hands it to
/// the window.
/// </summary>
public sealed class Main : IDisposable
{
    private readonly MainWindow _window;
    private ApplicationWatchDog? _watchDog;

    public Main(MainWindow window)
    {
        _window = window;
        MachinePorts.MainLoop = new WindowMainLoop();
        MachinePorts.Dialogs = new WindowDialogs(window.DialogHost);
        MachinePorts.FileChoosers = new FileChoosers(window);
        MachinePorts.AddressOpener = new AddressOpener();
        MachinePorts.ScreenAwake = new ScreenAwake();
        FrameTemplates.Install(window.Frames);
        window.FrameController = FrameController;
        window.Activated += (_, _) => ApplicationFocusChanged.Raise(true);
        window.Deactivated += (_, _) => ApplicationFocusChanged.Raise(false);
    }

    /// <summary>The window got or lost the keyboard.</summary>
    public static event Action<bool>? ApplicationFocusChanged;

    /// <summary>Tells what is about to be made.</summary>
    public event Action<string>? Making;

    public FrameController FrameController { get; } = new();

    /// <summary>A failure ends the start where it is, and the diver is told once.</summary>
    public async Task Start()
    {
        var current = "";
        Making += step => current = step;
        try
        {
            Making.Raise("preferences");
            Preferences.Open(PersistentData.Folder);
            Making.Raise("texts");
            RememberLanguage();
            Making.Raise("fix-ups");
            AppFixups.Fixup();
            Init();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The start failed at: {current}", LogManager.LOGLEVEL.ERROR);
            await ApplicationDialogues.ShowCriticalStartupError(ex, -1);
        }
    }

    public void Dispose()
    {
        _watchDog?.Dispose();
        FrameController.Dispose();
    }

    private void Init()
    {
        Making.Raise("settings");
        Settings.Initialize();
        Making.Raise("text size and shortcuts");
        _watchDog = new ApplicationWatchDog(_window, _window.ScaledContent);
    }

    private static void RememberLanguage()
    {
        const string Key = "DisplayLanguage";
        if (Preferences.GetText(Key) is var stored && LocalizeHelper.GetAllLanguages.Contains(stored)) LocalizeHelper.CurrentLanguage = stored;
        LocalizeHelper.LanguageChanged += () => Preferences.SetText(Key, LocalizeHelper.CurrentLanguage);
    }
}
