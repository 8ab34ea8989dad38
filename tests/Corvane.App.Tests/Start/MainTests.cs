/*
 * Runs the start and the end of the whole application against a headless window and a temporary
 * data folder. The constructor joins window, log book and `Main` and shows the window, but does
 * not start anything. A test that starts them sets `PersistentData.Folder` first and then awaits
 * `_main.Start()`, because the database and the settings are found through that static path. Some
 * tests open a second connection to the same database file, to make the application's saving fail
 * or wait. `DisposeAsync` closes a window that is still open and resets the static state, which
 * the next test would otherwise inherit.
 */
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Dialogs;
using Corvane.App.DiveDetails;
using Corvane.App.DiverSettings;
using Corvane.App.Start;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Start;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.App.Tests.Start;

public sealed class MainTests : IAsyncDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly MainWindow _window = new();
    private readonly LogBookStart _logBook = new();
    private readonly Main _main;
    private readonly List<string> _steps = [];

    public MainTests()
    {
        _main = new Main(_window, _logBook);
        // Both sources append to one list, which is what makes the order between the log book's
        // steps and those of `Main` visible. The handlers have to be attached before `Start`, or
        // the first names would be missed.
        _logBook.Starting += _steps.Add;
        _main.Starting += _steps.Add;
        _window.Show();
    }

    private IInputElement? Focused => _window.FocusManager!.GetFocusedElement();

    public async ValueTask DisposeAsync()
    {
        // The window stays until everything is saved.
        var closed = new TaskCompletionSource();
        // Attached before `Close`, which may raise the event before it returns.
        _window.Closed += (_, _) => closed.SetResult();
        // A test may have closed the window itself. `Closed` would not come a second time, and the
        // wait would run out.
        if (_window.IsVisible)
        {
            _window.Close();
            await closed.Task.WaitAsync(Patience.Longest);
        }

        _main.Dispose();
        // Preferences and folder path are static, so they are reset before the folder they point
        // into is deleted.
        Preferences.Open(null);
        PersistentData.Folder = null;
        _folder.Dispose();
    }

    [AvaloniaFact]
    public async Task Everything_is_made_in_the_order_in_which_it_is_needed()
    {
        PersistentData.Folder = _folder.File("new", "Corvane");
        await _main.Start();
        Assert.Equal(
            [
                "PersistentData", "Preferences", "AppFixups", "CloudClient", "UserAccounts", "LogBookRooms", "FirmwareDataSupport",
                "InternetVerifier", "Settings", "DesktopPlatformUiController",
            ],
            _steps);
        Assert.True(CVCVersion.HasUserLookedAtWhatsNew);
    }

    /// <summary>Without its port, a screen that sleeps during a download or a file chooser that never opens would be noticed only in use.</summary>
    [AvaloniaFact]
    public void Whatever_the_application_has_for_the_rooms_below_it_is_in_its_place()
    {
        // `Start` is not called here, so the ports have to be filled by the time the constructor
        // is through.
        var application = typeof(Main).Assembly;
        // Takes the ports whose type is an interface that some class of the application
        // implements, and keeps those whose value comes from another assembly. An empty port
        // counts too: its assembly evaluates to null, which differs from `application`.
        var empty =
            from port in typeof(MachinePorts).GetProperties()
            where port.PropertyType.IsInterface && application.GetTypes().Any(type => type.IsClass && type.IsAssignableTo(port.PropertyType))
            where port.GetValue(null)?.GetType().Assembly != application
            select port.Name;
        // Only Windows has these.
        Assert.Equal([], empty.Except([nameof(MachinePorts.Installers)]));
    }

    [AvaloniaFact]
    public async Task A_text_being_typed_when_the_window_is_closed_is_there_after_the_next_start()
    {
        var id = await OpenNotes();
        _window.KeyTextInput("The bell is still there.");
        var closed = new TaskCompletionSource();
        _window.Closed += (_, _) => closed.SetResult();
        _window.Close();
        // Has to be read before the wait for `Closed`: it shows that `Close` returned with the
        // window still open because the save was not finished.
        var staysUntilSaved = _window.IsVisible;
        await closed.Task.WaitAsync(Patience.Longest);

        // The static data folder is unchanged, so this second `Main` reads what the first one
        // saved, with nothing handed over in memory.
        using var next = new Main(new MainWindow(), new LogBookStart());
        await next.Start();
        Assert.Equal("The bell is still there.", next.LocalCache!.GetDiveLog(id)!.DiveLogDetails.Notes.Value);
        Assert.True(staysUntilSaved);
    }

    [AvaloniaFact]
    public async Task Dives_that_the_diver_awaits_take_no_note_away_that_is_being_typed_also_while_a_dialog_lies_over_it()
    {
        var id = await OpenNotes();
        using (new AwaitedDives(SelectionState.Instance, _main.LocalCache!))
        {
            await _main.LocalCache!.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.KelpForest()), "log", DiveOrigin.DiveComputer);
            // The dialog takes the focus out of the notes. The assertion below makes sure of that,
            // as the case would otherwise be the simpler one of a focused field.
            _ = MachinePorts.Dialogs.Show(new Alert("common/ok", "common/ok"));
            Dispatcher.UIThread.RunJobs();
            Assert.IsNotType<DetailText>(Focused);
        }

        // Checked after the `using` block, so that whatever the end of the waiting does to the
        // selection is covered as well.
        Assert.Equal([id], SelectionState.Instance.SelectedDives);
    }

    [AvaloniaFact]
    public async Task Whoever_closes_the_window_is_asked_about_what_cannot_be_saved_and_Enter_tries_again()
    {
        using var log = new CapturedLog();
        PersistentData.Folder = _folder.Path;
        await _main.Start();
        var id = await _main.LocalCache!.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.TrimixWreck()), "log", DiveOrigin.DiveComputer);
        var details = _main.LocalCache.GetDiveLog(id)!.DiveLogDetails;
        using var file = new DatabaseConnection(_folder.File("users", "local", "dive_data.db"));
        // Without its table the next save of the details fails, while the rows survive under the
        // other name and are back after the second rename.
        file.Execute("alter table dive_details rename to gone");
        details.Notes.Value = "The bell is still there.";
        details.SaveDiveLogDetails!();

        _window.Close();
        // The failed save leads to a question. Its focused button is the one that Enter presses,
        // so its label shows what Enter does.
        await Patience.Until(() => Focused is Button);
        Assert.Equal(LocalizeHelper.Get("common/try_again"), (Focused as Button)?.Content);

        // The table returns before the end from outside, so that the text still waiting in memory
        // can be written although the question was not answered.
        file.Execute("alter table gone rename to dive_details");
        // Nobody is there to answer now.
        await _main.EndFromOutside();
        Assert.Equal((false, "The bell is still there."), (_window.IsVisible, Assert.Single(file.QueryValues<string>("select Notes from dive_details"))));
    }

    [AvaloniaFact]
    public async Task A_window_that_could_not_close_can_be_closed_later()
    {
        using var log = new CapturedLog();
        PersistentData.Folder = _folder.Path;
        await _main.Start();
        var id = await _main.LocalCache!.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.TrimixWreck()), "log", DiveOrigin.DiveComputer);
        using var file = new DatabaseConnection(_folder.File("users", "local", "dive_data.db"));
        file.Execute("alter table dive_details rename to gone");
        _main.LocalCache.GetDiveLog(id)!.DiveLogDetails.SaveDiveLogDetails!();

        // Neither the question about the failure nor the notice that it takes long can be shown.
        var dialogs = MachinePorts.Dialogs;
        MachinePorts.Dialogs = null!;
        _window.Close();
        // The log line shows that the first attempt has come to grief. If dialogs and table were
        // restored earlier, that attempt might still succeed and the test would prove nothing.
        await Patience.Until(() => log.Lines.Any(line => line.Contains("ShowIfLong", StringComparison.Ordinal)));
        MachinePorts.Dialogs = dialogs;
        file.Execute("alter table gone rename to dive_details");

        var closed = new TaskCompletionSource();
        // Listening begins only now. Had the first `Close` shut the window after all, `Closed`
        // would not be raised again and the wait below would run out.
        _window.Closed += (_, _) => closed.SetResult();
        _window.Close();
        await closed.Task.WaitAsync(Patience.Longest);
    }

    [AvaloniaFact]
    public async Task While_another_program_holds_up_the_last_save_nothing_more_can_be_typed()
    {
        var id = await OpenNotes();
        _window.KeyTextInput("The bell is still there.");
        using var file = new DatabaseConnection(_folder.File("users", "local", "dive_data.db"));
        var (held, released, closed) = (new TaskCompletionSource(), new TaskCompletionSource(), new TaskCompletionSource());
        // The transaction stays open until the returned task ends, that is until `released` is
        // set. `held` is awaited so that the database is surely occupied before the window is
        // closed.
        var other = file.RunInTransaction(() =>
        {
            held.SetResult();
            return released.Task;
        });
        await held.Task;
        _window.Closed += (_, _) => closed.SetResult();
        _window.Close();
        // The save cannot finish yet, but the focus has to leave the notes already; a letter typed
        // now would come too late for it.
        await Patience.Until(() => Focused is not DetailText);

        released.SetResult();
        await other;
        await closed.Task.WaitAsync(Patience.Longest);
        Assert.Equal("The bell is still there.", Assert.Single(file.QueryValues<string>("select Notes from dive_details")));
    }

    [AvaloniaFact]
    public async Task The_switch_for_automatic_sync_is_that_of_the_open_account()
    {
        PersistentData.Folder = _folder.Path;
        await _main.Start();
        var page = new SettingAutoSyncControl();
        var window = new Window { Content = page };
        window.Show();
        var delay = page.FindControl<Control>("Delay")!;
        var setting = SettingUiInterfaceLayerSource.GetSource(nameof(Settings.IsAutoSyncEnabled));
        Assert.Equal((0, false, false), (setting.Value, Settings.IsAutoSyncEnabled, delay.IsEnabled));
        setting.Value = 1;
        // One value set through the interface layer has to arrive in the static setting, in the
        // open account's configuration and in the page, where it enables the delay.
        Assert.Equal((1, true, true, true), (setting.Value, Settings.IsAutoSyncEnabled, _logBook.Rooms!.Profile.Session!.Account.Config.AutoSync, delay.IsEnabled));
        window.Close();
    }

    [AvaloniaFact]
    public async Task A_log_book_that_cannot_be_opened_is_named_and_left_alone()
    {
        using var log = new CapturedLog();
        using var diver = new ScriptedPorts();
        PersistentData.Folder = _folder.Path;
        // No file can be opened here.
        var file = _folder.File("users", "local", "dive_data.db");
        // A directory in the place of the database file makes opening fail. That it still exists
        // at the end shows that the start did not clear it away to make room for a new log book.
        Directory.CreateDirectory(file);

        await _main.Start();

        Assert.Contains(file, Assert.Single(diver.Alerts).Text);
        Assert.True(Directory.Exists(file));
    }

    /// <summary>The cursor is in the notes of the log book's only dive, whose id this answers.</summary>
    private async Task<string> OpenNotes()
    {
        PersistentData.Folder = _folder.Path;
        await _main.Start();
        var id = await _main.LocalCache!.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.TrimixWreck()), "log", DiveOrigin.DiveComputer);
        SelectionState.Instance.SelectOnly(id);
        // The details of the selected dive are built by queued work. Without this the search for
        // the notes field below would find none and `Single` would throw.
        Dispatcher.UIThread.RunJobs();
        _window.GetVisualDescendants().OfType<DetailText>().Single(field => field.Field == nameof(DiveLogDetails.Notes)).Focus();
        return id;
    }
}
