using System.Text;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.LegacyComputers;
using Corvane.TestKit;
using DiveComputer = Corvane.DeviceProtocol.DiveComputer;

namespace Corvane.LogBook.Tests.LegacyComputers;

/// <summary>A diver at the desktop's window for older dive computers, which are behind a connector program.</summary>
public sealed class ImportDesktopWindowTests : IDisposable
{
    private const string Talvin = "15-12";

    private static readonly LogFile[] Dives = [.. SampleDives.Daily(5).Select(LogFile.Of).Reverse()];

    private readonly DiverWithComputers _diver = new();
    private readonly List<PlayedProgram> _programs = [];
    private readonly List<ManifestCheckboxListVo> _offers = [];
    private readonly CommandManager _manager;
    private readonly ImportDesktopWindow _window;
    private Action<PlayedProgram> _meet = program => program.Connect();

    /// <summary>What the diver ticks, by the dives' numbers.</summary>
    private int[] _ticked = [];

    public ImportDesktopWindowTests()
    {
        FirmwareDataSupport.Startup(FirmwareDataUtility.GetFirmwareDataCombined());
        _manager = new(_diver.Cache, _diver.Profile, _diver.Selection);
        var connector = new PCConnector(arguments =>
        {
            var program = new PlayedProgram(arguments, Dives);
            _programs.Add(program);
            _meet(program);
            return program;
        });
        _window = new(new(_manager, _diver.Profile, _diver.Module.GetDiveLogs, Choose), connector);
    }

    private PlayedProgram Program => _programs[^1];

    private IEnumerable<string> Alerts => _diver.Ports.Alerts.Select(alert => alert.Text);

    public void Dispose()
    {
        _window.Dispose();
        _diver.End(_manager);
        _diver.Dispose();
    }

    [Fact]
    public void A_dive_computer_is_found_let_go_connected_again_and_forgotten()
    {
        Assert.Equal((ImportPanel.Add, true), (_window.Panel, _window.CanChoose));
        Connect();
        Assert.Equal((false, "31F4A82C"), (_window.CanChoose, Assert.Single(_window.Known).SerialNumber));
        Assert.Equal("-p bluetooth", Program.Arguments);

        _ = _window.Operations.TryDisconnect();
        _diver.Loop.PumpUntil(() => _window.Panel == ImportPanel.Selected);
        _window.Rename("Old faithful");
        Connect();
        Assert.Equal($"-p bluetooth -d {PlayedProgram.Id}", Program.Arguments);
        Assert.Equal("Old faithful", _window.Selected!.FriendlyName);

        _diver.Ports.Answers.Enqueue(AlertAnswer.Dismissed);
        _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _diver.Loop.PumpUntil(_window.Remove());
        Assert.Single(_window.Known);
        _diver.Loop.PumpUntil(_window.Remove());
        Assert.Empty(_window.Known);
        Assert.Equal(ImportPanel.Add, _window.Panel);
    }

    [Fact]
    public void Dives_that_the_log_book_has_are_offered_no_more()
    {
        Connect();
        _ticked = [2, 4];
        Download("Dives downloaded: 2");
        Assert.Equal($"Dive number 5 2025-10-23 {22.7}m (50min 20s)", _offers[0].ManifestRecordDtos[0].DialogBoxName);
        _ticked = [1, 3, 5];
        Download("Dives downloaded: 3");
        Assert.Equal([5u, 3, 1], _offers[1].Offered(withExistingDives: false).Select(dive => dive.ManifestRecord.DiveNumber));
        Download("dc_bt/display_manifest_no_new_dives");
        Assert.Equal(2, _offers.Count);
    }

    /// <summary>What a connector says while the diver waits for a connection, and what they see then.</summary>
    [Theory]
    [InlineData(false, "[Error #175] No devices found.", ImportPanel.Scanning, 0)]
    [InlineData(true, "[Error #175] No devices found.", ImportPanel.Selected, 1)]
    [InlineData(false, "[Error #151] No Bluetooth.", ImportPanel.Add, 1)]
    [InlineData(true, "[Error #160] No connection.", ImportPanel.Selected, 1)]
    public void An_attempt_that_fails_is_told_once(bool isKnown, string line, ImportPanel panel, int alerts)
    {
        if (isKnown) _window.Select(new DiveComputer { SerialNumber = "1A", BluetoothID = PlayedProgram.Id });
        _meet = program => program.Say(line);
        var isHeard = false;
        _window.StatusChanged += _ => isHeard = true;
        _window.Connect();
        _diver.Loop.PumpUntil(() => isHeard);
        _diver.Loop.Advance(TimeSpan.FromSeconds(1));
        Assert.Equal((panel, alerts), (_window.Panel, _diver.Ports.Alerts.Count));
        _diver.Loop.PumpUntil(_window.StopScan());
        Assert.True(Program.WasToldToEnd);

        _meet = program => program.Connect();
        Connect();
    }

    /// <summary>The firmware that the maker has, the diver's answer, and whether it is sent.</summary>
    [Theory]
    [InlineData("v09", AlertAnswer.Affirmed, "dc_bt/firmware_detection", false)]
    [InlineData("v09", AlertAnswer.Dismissed, "dc_bt/firmware_detection", true)]
    [InlineData("v10", AlertAnswer.Affirmed, "dc_bt/firmware_detection", true)]
    [InlineData("v10", AlertAnswer.Dismissed, "dc_bt/firmware_detection", false)]
    [InlineData("", AlertAnswer.Closed, "dc_bt/no_firmware_title_string", false)]
    [InlineData(null, AlertAnswer.Closed, "common/error", false)]
    public void Firmware_is_installed_when_the_diver_wants_it(string? version, AlertAnswer answer, string title, bool isSent)
    {
        using var server = new FileServer();
        server.Files["/talvin.aes"] = new byte[100];
        var firmware = $"<firmware model=\"{Talvin}\"><url>{server.Address}talvin.aes</url><language>English</language><version>{version}</version></firmware>";
        var updates = $"<updates><divecomputer name=\"Talvin\">{(version is "" ? "" : firmware)}</divecomputer></updates>";
        if (version is not null) server.Files["/liveupdates/firmwareupdate.xml"] = Encoding.UTF8.GetBytes(updates);
        Connect();
        _diver.Ports.Choice = 0;
        _diver.Ports.Answers.Enqueue(answer);
        _diver.Loop.PumpUntil(_window.Operations.UpdateFirmware());
        Assert.Equal(title, _diver.Ports.Alerts[0].Title);
        // The tissue data of a diver who presses Enter once too often stays.
        Assert.NotEqual((AlertAnswer.Affirmed, true), (answer, isSent && _diver.Ports.Alerts[0].EnterAffirms != false));
        if (isSent) _diver.Loop.PumpUntil(() => _window.Panel == ImportPanel.Selected);
        Assert.Equal(isSent, Program.Heard.Any(line => line.StartsWith("DOWNLOAD 1 8000000 ", StringComparison.Ordinal)));
        Assert.Equal(isSent, Alerts.Contains("dc_bt/firmware_transfer_success"));
    }

    [Theory]
    [InlineData(0x15, 0x12, 2)]
    [InlineData(0x13, 0x10, 3)]
    public void A_firmware_file_for_another_model_takes_one_more_question(byte idHigh, byte idLow, int questions)
    {
        Connect();
        using var folder = new TemporaryFolder();
        ChooseImage(folder, idHigh, idLow);
        for (var i = 1; i < questions; i++) _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _diver.Loop.PumpUntil(_window.Operations.InstallFirmwareFromFile());
        Assert.Equal(questions, _diver.Ports.Alerts.Count);
        Assert.DoesNotContain(Program.Heard, line => line.StartsWith("DOWNLOAD", StringComparison.Ordinal));
    }

    [Fact]
    public void A_firmware_file_that_cannot_be_kept_leaves_no_dialog()
    {
        Connect();
        using var folder = new TemporaryFolder();
        ChooseImage(folder, 0x15, 0x12);
        // Something else has its place.
        Directory.CreateDirectory(Path.Combine(_diver.Session.Account.Config.DataPath, "firmware", "notes"));
        for (var i = 0; i < 2; i++) _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Assert.ThrowsAny<SystemException>(() => _diver.Loop.PumpUntil(_window.Operations.InstallFirmwareFromFile()));
        Assert.Equal(0, _diver.Ports.OpenProgress);
    }

    [Fact]
    public void Firmware_that_broke_off_is_not_taken_for_installed_when_a_picture_is_later()
    {
        Connect();
        using var folder = new TemporaryFolder();
        ChooseImage(folder, 0x15, 0x12);
        for (var i = 0; i < 2; i++) _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Program.Answer = _ =>
        {
            Program.Die();
            return [];
        };
        _diver.Loop.PumpUntil(_window.Operations.InstallFirmwareFromFile());
        _diver.Loop.PumpUntil(() => _window.Panel == ImportPanel.Selected);

        Connect();
        _diver.Loop.PumpUntil(_manager.DownloadImage());
        _diver.Loop.PumpUntil(() => _window.Panel == ImportPanel.Selected);
        Assert.DoesNotContain("dc_bt/firmware_transfer_success", Alerts);
    }

    [Theory]
    [InlineData("Zoë", "dc_bt/restart_dc_to_see_changes", true)]
    [InlineData("Łukasz", "dc_bt/startup_text_impossible", false)]
    public void A_start_up_text_is_sent_when_the_dive_computer_can_show_it(string name, string told, bool isSent)
    {
        Connect();
        _diver.Loop.PumpUntil(_window.Operations.SetStartupText(name, ""));
        Assert.Equal(told, Assert.Single(Alerts));
        Assert.Equal(isSent, Program.Heard.Any(line => line.StartsWith("WDBI 80 9010 ", StringComparison.Ordinal)));
    }

    /// <summary>What the connector says to a change, and what the diver hears of it. Without an answer, it ends.</summary>
    [Theory]
    [InlineData("[Error #515] WDBI message error.", "Update failed")]
    [InlineData("[Error #190] Bad.", "[190]")]
    [InlineData(null, "The connection to the dive computer was interrupted")]
    public void A_change_that_fails_is_told_once(string? answer, string told)
    {
        Connect();
        Program.Answer = _ =>
        {
            if (answer is null) Program.Die();
            return answer is null ? [] : [answer];
        };
        _diver.Loop.PumpUntil(_window.Operations.SetStartupText("Ines", ""));
        _diver.Loop.Advance(TimeSpan.FromSeconds(1));
        Assert.StartsWith(told, LocalizeHelper.Get(Assert.Single(Alerts)), StringComparison.Ordinal);
    }

    private async Task<IReadOnlyList<ManifestRecord>?> Choose(ManifestCheckboxListVo dives, CancellationToken cancellation)
    {
        _offers.Add(dives);
        return [.. dives.Offered(withExistingDives: false).Select(dive => dive.ManifestRecord).Where(record => _ticked.Contains((int)record.DiveNumber))];
    }

    /// <summary>With the firmware id for which it is made.</summary>
    private void ChooseImage(TemporaryFolder folder, byte idHigh, byte idLow)
    {
        var image = new byte[100];
        (image[^7], image[^6]) = (idHigh, idLow);
        File.WriteAllBytes(folder.File("image.aes"), image);
        _diver.Ports.ChosenPaths = [folder.File("image.aes")];
    }

    private void Connect()
    {
        _window.Connect();
        _diver.Loop.PumpUntil(() => _window.Panel == ImportPanel.Connected);
    }

    private void Download(string told)
    {
        _ = _window.Operations.DownloadDives();
        _diver.Loop.PumpUntil(() => Alerts.Contains(told));
    }
}
