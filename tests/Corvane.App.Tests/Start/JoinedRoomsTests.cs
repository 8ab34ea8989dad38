using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.VisualTree;
using Corvane.App.Tests.Accounts;
using Corvane.App.DiveDetails;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Start;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.App.Tests.Start;

/// <summary>What only works when the start has joined the rooms of the log book with each other, and with the window.</summary>
public sealed class JoinedRoomsTests : IAsyncDisposable
{
    private static readonly GPSCoordinates Reef = new(27.7311f, 34.2573f);

    private readonly CapturedLog _log = new();
    private readonly SimulatedFolder _simulated = SimulatedFolder.OfSamples();
    private readonly TemporaryFolder _elsewhere = new();
    private readonly LocalCloud _cloud;
    private readonly AccountWindow _window;

    public JoinedRoomsTests()
    {
        Environment.SetEnvironmentVariable("CORVANE_SIMULATE", _simulated.Path);
        // A window that was closed before has ended all connectors.
        BTDesktopDaemon.AppIsClosingDoNotReopen = false;
        _cloud = new(_elsewhere.File("cloud"));
        _window = new(_cloud);
    }

    private LogBookRooms Rooms => _window.LogBook.Rooms!;

    /// <summary>Of the only dive, as the table has it.</summary>
    private (string Site, string Computer) Row => Rooms.Browsing.Rows.Rows is [var row] ? (row.Location, row.ComputerInfo) : default;

    public async ValueTask DisposeAsync()
    {
        await _window.DisposeAsync();
        BTDesktopDaemon.AppIsClosingDoNotReopen = false;
        Environment.SetEnvironmentVariable("CORVANE_SIMULATE", null);
        _cloud.Dispose();
        _elsewhere.Dispose();
        _simulated.Dispose();
        _log.Dispose();
    }

    [AvaloniaFact]
    public async Task The_link_that_has_started_the_program_reaches_the_account_that_is_opened()
    {
        var account = UserAccounts.CreateNewUserAccount("ines", "Ines", email: null);
        (account.Config.AveloState, account.Config.Email) = ("asked", "ines@example.org");
        UserAccountsPersistence.SetActiveAccount("ines", notify: false);
        _window.OpenLink(PartnerHost.Allow(_cloud, "cvc://cvoauth", "asked"));
        await _window.Start();
        Assert.NotEmpty(_window.Profile.Session!.Account.Config.AveloToken);
    }

    [AvaloniaFact]
    public async Task Another_log_book_brings_dive_sites_and_dive_computers_and_their_new_names_are_seen_at_once()
    {
        var dive = SampleDives.ReefDives().First();
        var serialNumber = DiveLogSerialNumberUtil.GetSerialNumber(dive);
        await _window.Start();
        var path = await MakeLogBook(dive, "Rosa");
        await _window.WaitUntil(() => _window.InvitesToImport);

        var import = Rooms.Files.ImportDropped([path]);
        await _window.WaitFor("New dives: 1");
        _window.Click("OK");
        await import;
        await _window.WaitUntil(() => Row.Site == "Shark Reef" && Row.Computer.StartsWith("Rosa", StringComparison.Ordinal));
        await _window.WaitUntil(() => _window.Cache.GetDiveLogList()[0].DiveLogDetails.GetEntryPoint()?.LinkRefID == "reef");
        await _window.WaitUntil(() => Rooms.DiveComputers.Agents.GetAgentList() is [{ CustomOrDefaultName: "Rosa" }]);

        await Rooms.DiveSites.Repository.InsertOrUpdateDiveSite(Rooms.DiveSites.Repository.GetAllUserDiveSites().Single() with { Name = "Yolanda" });
        await _window.WaitUntil(() => Row.Site == "Yolanda");
        await Rooms.Browsing.Selection.SetCurrentFilter("blue");
        await Rooms.KnownDiveComputers.Settings.AddOrUpdate(_window.Profile.Session!, serialNumber, new() { CustomerComputerName = "Blue" });
        await _window.WaitUntil(() => Row.Computer?.StartsWith("Blue", StringComparison.Ordinal) == true);
    }

    [AvaloniaFact]
    public async Task Whoever_quits_while_a_dive_computer_gets_its_firmware_is_asked()
    {
        await _window.Start();
        var diveComputers = Rooms.DiveComputers;
        await diveComputers.Search.Start();
        await _window.WaitUntil(() => diveComputers.Search.Rows.Count > 0);
        var computer = await diveComputers.Search.Connect(diveComputers.Search.Rows[0]);
        var firmware = new TaskCompletionSource();
        _ = computer!.Agent!.DCCommandQ.AddToQueue(CommandEvent.UPLOAD_FIRMWARE, () => firmware.Task);
        await _window.WaitUntil(() => diveComputers.IsSendingFile);

        _window.Window.Close();
        await _window.WaitFor("A dive computer is still being sent its firmware");
        _window.Click("Cancel");
        Assert.True(_window.Window.IsVisible);
        firmware.SetResult();
        await _window.WaitUntil(() => !diveComputers.IsSendingFile);
    }

    [AvaloniaFact]
    public async Task A_known_dive_computer_is_told_of_and_looked_for_again_when_the_diver_comes_back_to_the_window()
    {
        await _window.Start();
        var diveComputers = Rooms.DiveComputers;
        var hasNotice = false;
        _window.Window.FindControl<NotificationController>("Toasts")!.Children.CollectionChanged += (_, _) => hasNotice = true;
        await diveComputers.Search.Start();
        DiscoveredDeviceModel? found = null;
        // Others are not looked for.
        await _window.WaitUntil(() => (found = diveComputers.Search.Rows.FirstOrDefault(row => row.ConnectionType == ConnectionKinds.LowEnergy)) is not null);
        await diveComputers.Search.Connect(found!);
        await _window.WaitUntil(() => hasNotice);

        await diveComputers.Search.Stop();
        diveComputers.OnFocusChanged(false);
        await _window.WaitUntil(() => !diveComputers.Discovered.IsScanning);
        _window.Window.Activate();
        await _window.WaitUntil(() => diveComputers.Discovered.IsScanning);
    }

    [AvaloniaFact]
    public async Task Keys_go_through_the_dives_while_nothing_else_has_the_keyboard()
    {
        await _window.Start();
        foreach (var dive in SampleDives.Daily(3)) await _window.Cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(dive), "log", DiveOrigin.File);
        var selection = Rooms.Browsing.Selection;
        await _window.WaitUntil(() => selection.Listed.Count == 3);
        var middle = selection.Listed[1].Id;
        selection.Select([middle]);
        await _window.WaitUntil(() => _window.Sees<DiveDetailsView>());
        _window.Press(Key.Down);
        await _window.WaitUntil(() => selection.SelectedDives.Single() != middle);
    }

    [AvaloniaFact]
    public async Task A_dragged_splitter_is_kept_with_the_account()
    {
        await _window.Start();
        await _window.Cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.TrimixWreck()), "log", DiveOrigin.File);
        await _window.WaitUntil(() => _window.Sees<GridSplitter>());
        var kept = PanelLayoutFile.PathInAccount(_window.Profile.Session!.Account.Config.DataPath);
        Assert.False(File.Exists(kept));

        var splitter = _window.Window.GetVisualDescendants().OfType<GridSplitter>().First(splitter => splitter.IsEffectivelyVisible);
        var grip = splitter.TranslatePoint(new Rect(splitter.Bounds.Size).Center, _window.Window)!.Value;
        _window.Window.MouseDown(grip, MouseButton.Left);
        _window.Window.MouseMove(grip - new Point(50, 50));
        _window.Window.MouseUp(grip - new Point(50, 50), MouseButton.Left);
        Assert.True(File.Exists(kept));
    }

    [AvaloniaFact]
    public async Task Units_that_only_the_partners_dives_use_are_offered_to_who_has_such_dives()
    {
        await _window.Start();
        _window.OpenFromHeader("Settings");
        Assert.DoesNotContain("Weight", _window.Texts);
        _window.OpenFromHeader("Settings");
        await _window.Cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.PartnerReef()), "log", DiveOrigin.File);
        _window.OpenFromHeader("Settings");
        Assert.Contains("Weight", _window.Texts);
    }

    /// <summary>With the dive site and the dive computer of its dive. Answers its path.</summary>
    private async Task<string> MakeLogBook(DiveLog dive, string computerName)
    {
        var path = _elsewhere.File("other", "dives.db");
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        using (var other = LogBookFile.Open(path))
        {
            await other.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(dive), "log"));
            var serialNumber = DiveLogSerialNumberUtil.GetSerialNumber(dive);
            other.Connection.Execute($$"""insert into StoredDiveComputer values ({{serialNumber}}, 1, '{"SerialNumber":{{serialNumber}},"DeviceName":"Talvin"}')""");
            other.Connection.Insert(new CustomDiveComputer
            {
                SerialNumber = serialNumber,
                Version = CustomDiveComputer.PresentVersion,
                UpdateTime = RemoteDateTime.UtcNow,
                JsonData = new CustomDiveComputerModel { CustomerComputerName = computerName }.ToJson(),
            });
        }

        await new DiveSiteDB(path).SaveDiveSites([new() { UniqueId = "reef", Name = "Shark Reef", Latitude = Reef.Latitude, Longitude = Reef.Longitude }]);
        return path;
    }
}
