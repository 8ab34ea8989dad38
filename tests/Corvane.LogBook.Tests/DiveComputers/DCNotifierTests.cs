/*
 * Checks which notices a diver sees about dive computers, and when they change or go. The test
 * class is the place where DCNotifier shows its notices: Show records each one as a ShownNotice,
 * and the notifier later changes or releases that same object. Tests cause events through played
 * connections, the command queue, or responses reported to the agent's relay. They then compare
 * _shown, the whole history, or OnScreen, the part not yet released.
 */
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;
using SkiaSharp;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class DCNotifierTests : IDisposable, IDiveComputerNotices
{
    /// <summary>
    /// Label and value as ShownNotice.Text joins them. Unlike the other errors, this one has no
    /// dive computer's name as its label.
    /// </summary>
    private const string FirmwareNotSent = "dc_bt/firmware_transfer_fail_title The firmware could not be sent to the dive computer. Connect it again and retry.";

    private readonly DiverWithComputers _diver = new();
    private readonly PlayedCommunicator _computer = PlayedCommunicator.Create();

    /// <summary>All that was shown, in its order.</summary>
    private readonly List<ShownNotice> _shown = [];

    /// <summary>
    /// Agents that a click on a notice asked to open.
    /// </summary>
    private readonly List<DCDeviceAgent> _opened = [];

    /// <summary>
    /// No field holds the notifier, since the tests reach it only through the events it listens to
    /// and the notices it shows.
    /// </summary>
    public DCNotifierTests() => _ = new DCNotifier(this, _diver.Module.Agents, _diver.Module.Connections, _diver.Module.Computers, _opened.Add);

    /// <summary>
    /// Evaluated anew at each use, so it follows notices that are changed or released after they
    /// were shown.
    /// </summary>
    private IEnumerable<string> OnScreen => _shown.Where(notice => !notice.IsGone).Select(notice => notice.Text);

    public void Dispose() => _diver.Dispose();

    IShownNotice IDiveComputerNotices.Show(DiveComputerNotice notice)
    {
        _shown.Add(new(notice));
        return _shown[^1];
    }

    [Fact]
    public void One_notice_follows_the_connection_of_a_known_dive_computer()
    {
        var agent = _diver.Connect(_computer);
        // Nobody knew it before.
        Assert.Equal(["Connected to \nLorrin"], _shown.Select(notice => notice.Text));
        // The name contains a tag on purpose. The expected texts have a word joiner (U+2060) after
        // the "<", which keeps it from being read as markup.
        agent.CustomDiveComputer.CustomerComputerName = "<color=red>Ines";
        _computer.HangUp();
        _diver.Loop.PumpAll();
        _diver.Connect(_computer);
        Assert.Equal(["Dive computer disconnected\n<\u2060color=red>Ines", "Connecting to \n<\u2060color=red>Ines", "Connected to \n<\u2060color=red>Ines"],
            _shown.Skip(1).Select(notice => notice.Text));
        // Four notices were shown in all, and each released the one before it.
        Assert.Single(OnScreen);
    }

    [Fact]
    public void One_notice_counts_down_a_whole_run_of_dives()
    {
        var queue = Connect().DCCommandQ;
        // Each read ends only when the test completes its source, so the queue can be looked at
        // between two dives.
        var reads = Enumerable.Range(0, 3).Select(_ => new TaskCompletionSource()).ToArray();
        foreach (var read in reads) queue.AddToQueue(CommandEvent.DOWNLOAD_LOG, () => read.Task);
        queue.AddToQueue(CommandEvent.DOWNLOAD_LOGS_COMPLETE, () => { });
        Assert.Equal(["dc_bt/download_dives Remaining: 3"], OnScreen);
        _computer.Progress(30, 120);
        _diver.Loop.PumpAll();
        // A quarter of the first of three dives: 30 / 120 / 3, about 0.083 of the run.
        Assert.Equal(0.25f / 3, _shown[^1].Progress);

        foreach (var expected in new[] { "dc_bt/download_dives Remaining: 2", "dc_bt/download_dives Remaining: 1", "common/download_complete" })
        {
            // Completes the dives in the order in which they were queued. After the third the
            // queue goes on to DOWNLOAD_LOGS_COMPLETE, which brings the last text.
            reads.First(read => !read.Task.IsCompleted).SetResult();
            _diver.Loop.PumpAll();
            Assert.Equal([expected], OnScreen);
            // With one dive remaining, two of three are done and the next hasn't reported any
            // progress.
            if (expected.EndsWith('1')) Assert.Equal(2 / 3f, queue.GetProgress(0));
        }
    }

    [Fact]
    public void A_run_that_left_dives_out_is_not_called_complete()
    {
        var agent = Connect();
        agent.DCCommandQ.AddToQueue(CommandEvent.DOWNLOAD_LOG, () => { });
        // The closing command itself reports the failure, so its message has to take the place of
        // "download complete". As the response explains itself, its own message is shown.
        agent.DCCommandQ.AddToQueue(
            CommandEvent.DOWNLOAD_LOGS_COMPLETE,
            () => agent.ConnectionRelay.ReportDiveComputerResponse(new DownloadResponse { ErrorCode = 49, ExplainsItself = true, ErrorMessage = "#63 is missing." }));
        _diver.Loop.PumpAll();
        Assert.Equal(["Lorrin #63 is missing."], OnScreen);
    }

    [Fact]
    public void The_notice_of_a_run_goes_when_the_dives_are_cancelled_or_the_dive_computer_has_gone()
    {
        var queue = Connect().DCCommandQ;
        var read = new TaskCompletionSource();
        queue.AddToQueue(CommandEvent.DOWNLOAD_LOG, () => read.Task);
        _computer.HangUp();
        _diver.Loop.PumpAll();
        // The read ends after the computer has gone. That late end must not bring the download
        // notice back or replace the one about the disconnection.
        read.SetResult();
        _diver.Loop.PumpAll();
        Assert.Equal(["Dive computer disconnected\nLorrin"], OnScreen);
    }

    [Fact]
    public void A_connection_that_keeps_failing_has_one_notice_until_it_works()
    {
        Connect();
        _computer.HangUp();
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Refuse(id, 134);
        // Three refusals in a row leave one notice on screen, and the next successful connection
        // replaces it.
        for (var i = 0; i < 3; i++)
        {
            _diver.Module.Connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy);
            _diver.Loop.PumpAll();
        }

        Assert.StartsWith("Lorrin The dive computer was not found", Assert.Single(OnScreen), StringComparison.Ordinal);
        _diver.Connect(_computer);
        Assert.Equal(["Connected to \nLorrin"], OnScreen);
    }

    /// <summary>Nobody has asked for these connections.</summary>
    [Fact]
    public void A_dive_computer_that_refuses_to_be_connected_by_itself_is_spoken_of_once()
    {
        var agent = Connect();
        _computer.HangUp();
        _diver.Loop.PumpAll();
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Refuse(id, 134);
        // The attempts differ in isQuiet and in the error. A refusal with 134 is shown when the
        // attempt isn't quiet, and kept back when it is.
        ConnectByItself(isQuiet: false);
        Assert.Equal(("Lorrin", ToastKind.Error), (_shown[^1].Notice.Label, _shown[^1].Notice.Kind));
        // This empties only the test's record, so an empty list afterwards means that no new
        // notice was shown.
        _shown.Clear();
        ConnectByItself(isQuiet: true);
        Assert.Empty(_shown);

        // A lost pairing is shown even for a quiet attempt, as the diver has to act on it. The
        // same result a second time shows nothing.
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Refuse(id, LinkStatusCode.PAIR_LOST);
        ConnectByItself(isQuiet: true);
        Assert.StartsWith("Lorrin It has to be paired again.", Assert.Single(OnScreen), StringComparison.Ordinal);
        _shown[^1].Notice.OnClick!();
        Assert.Same(agent, Assert.Single(_opened));
        _shown.Clear();
        ConnectByItself(isQuiet: true);
        Assert.Empty(_shown);

        void ConnectByItself(bool isQuiet)
        {
            _diver.Module.Connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy, isAutomatic: true, isQuiet: isQuiet);
            _diver.Loop.PumpAll();
        }
    }

    [Fact]
    public void What_went_wrong_last_stays_until_the_next_download()
    {
        var agent = Connect();
        agent.ConnectionRelay.ReportDiveComputerResponse(new BaseResponse { ErrorCode = 10 });
        // The second failure replaces the first, so one notice is left with the latest message.
        // Its "<" is followed by a word joiner too, both in the notice and in the alert that a
        // click opens.
        agent.ConnectionRelay.ReportDiveComputerResponse(new DownloadResponse { ErrorCode = 49, ExplainsItself = true, ErrorMessage = "Two dives <are> missing." });
        Assert.Equal(["Lorrin Two dives <\u2060are> missing."], OnScreen);
        _shown[^1].Notice.OnClick!();
        Assert.Equal("Two dives <\u2060are> missing.", Assert.Single(_diver.Ports.Alerts).Text);

        var read = new TaskCompletionSource();
        agent.DCCommandQ.AddToQueue(CommandEvent.DOWNLOAD_LOG, () => read.Task);
        // Starting a download is enough to take the old error away, and the end of the read leaves
        // nothing on screen.
        Assert.Equal(["dc_bt/download_dives Remaining: 1"], OnScreen);
        read.SetResult();
        _diver.Loop.PumpAll();
        Assert.Empty(OnScreen);
    }

    [Fact]
    public void Nothing_is_said_of_what_the_diver_gave_up_or_left_with_their_account()
    {
        var agent = Connect();
        // A cancelled operation comes as an exception in the response and is passed over in
        // silence.
        agent.ConnectionRelay.ReportDiveComputerResponse(new BaseResponse { Exception = new OperationCanceledException() });
        // From here on the agent belongs to the account that was left, so an ordinary error of it
        // is no longer shown.
        _diver.OpenAccount("tomasz");
        agent.ConnectionRelay.ReportDiveComputerResponse(new BaseResponse { ErrorCode = 10 });
        Assert.Empty(_shown);
        // Firmware goes on after its account was closed, and can still fail.
        agent.ConnectionRelay.ReportDiveComputerResponse(new UploadFirmwareResult { ErrorCode = 99, ErrorMessage = "It has gone." });
        Assert.Equal([FirmwareNotSent], OnScreen);
    }

    [Fact]
    public void That_firmware_was_not_sent_is_told_until_it_is_sent_again()
    {
        var agent = Connect();
        agent.DCCommandQ.QueueFinalAction(CommandEvent.UPLOAD_FIRMWARE, () =>
        {
            agent.ConnectionRelay.ReportDiveComputerResponse(new UploadFirmwareResult { ErrorCode = 10 });
            return Task.CompletedTask;
        });
        // A later, ordinary error must not push out the firmware failure. Neither must the hang-up
        // and the new connection that follow: the notice stays on screen and LastFailure keeps the
        // firmware result.
        agent.ConnectionRelay.ReportDiveComputerResponse(new BaseResponse { ErrorCode = 34 });
        _computer.HangUp();
        _diver.Loop.PumpAll();
        _diver.Connect(_computer);
        Assert.Contains(FirmwareNotSent, OnScreen);
        Assert.IsType<UploadFirmwareResult>(agent.ConnectionRelay.LastFailure);
        _shown.Find(notice => notice.Text == FirmwareNotSent)!.Notice.OnClick!();
        // The alert says more than the notice, as the error code and its text follow after an
        // empty line.
        Assert.StartsWith("The firmware could not be sent to the dive computer. Connect it again and retry.\n\n[10] ", _diver.Ports.Alerts[^1].Text, StringComparison.Ordinal);

        // Queueing the firmware again clears both the notice and LastFailure, without waiting for
        // the loop to be pumped.
        agent.DCCommandQ.QueueFinalAction(CommandEvent.UPLOAD_FIRMWARE, () => Task.CompletedTask);
        Assert.DoesNotContain(FirmwareNotSent, OnScreen);
        Assert.Null(agent.ConnectionRelay.LastFailure);
    }

    /// <summary>Nothing is said when support turns air integration off.</summary>
    [Theory]
    [InlineData(nameof(IDeviceCommunicator.SendUpdateStartupTextAsync), "Lorrin Sent. Restart the dive computer to see the change.")]
    [InlineData(nameof(IDeviceCommunicator.SendStartupImageAsync), "Lorrin Sent. Restart the dive computer to see the change.")]
    [InlineData(nameof(IDeviceCommunicator.SendRevertStartupImageAsync), "Lorrin Sent. Restart the dive computer to see the change.")]
    [InlineData(nameof(IDeviceCommunicator.SendEnableAiAsync), "Lorrin Air integration is on.")]
    [InlineData(nameof(IDeviceCommunicator.SendDisableAiAsync))]
    public void What_was_changed_on_a_dive_computer_is_told_when_it_has_taken_it(string command, params string[] told)
    {
        // Each command is refused first and then accepted. The second run has to remove the error
        // of the first, and for the last row, which gives no texts, told is empty and nothing may
        // remain on screen.
        var agent = Connect();
        using var picture = new SKBitmap(1, 1);
        _computer.Refuse<bool>(command, 1);
        Change();
        Assert.Equal(["Lorrin The dive computer could not do what was asked."], OnScreen);
        _computer.Answer(command, true);
        Change();
        Assert.Equal(told, OnScreen);

        // Turns the name of the command into the call that sends it. A new row needs its own arm
        // here, or it would end up in the last one and turn air integration off.
        void Change() => _diver.Loop.PumpUntil(command switch
        {
            nameof(IDeviceCommunicator.SendUpdateStartupTextAsync) => DiveComputerCustomize.WriteStartupText("Ines", "", agent, _diver.Module.Settings),
            nameof(IDeviceCommunicator.SendStartupImageAsync) => DiveComputerCustomize.QueueSendStartupImage(agent, picture.Encode(SKEncodedImageFormat.Png, 100).ToArray()),
            nameof(IDeviceCommunicator.SendRevertStartupImageAsync) => DiveComputerCustomize.RevertStartupImage(agent),
            nameof(IDeviceCommunicator.SendEnableAiAsync) => DiveComputerCustomize.SetEnableAiAvailable(agent),
            _ => DiveComputerCustomize.DisableAi(agent),
        });
    }

    [Theory]
    [InlineData("connected")]
    [InlineData("removed")]
    [InlineData("closed")]
    public void An_error_is_told_until_the_dive_computer_is_back_or_gone_for_good(string end)
    {
        var agent = Connect();
        agent.ConnectionRelay.ReportDiveComputerResponse(new BaseResponse { ErrorCode = 10 });
        _computer.HangUp();
        _diver.Loop.PumpAll();
        // The disconnection has a notice of its own, so this looks for the error among those on
        // screen instead of expecting a single one.
        Assert.Contains(OnScreen, text => text.Contains("did not answer in time", StringComparison.Ordinal));
        if (end == "connected") _diver.Connect(_computer);
        else if (end == "removed") _diver.Loop.PumpUntil(_diver.Module.Forget(agent));
        else _diver.OpenAccount("tomasz");
        // A new connection replaces the error with its own notice. Forgetting the computer or
        // opening another account leaves nothing.
        Assert.Equal(end == "connected" ? ["Connected to \nLorrin"] : [], OnScreen);
    }

    private DCDeviceAgent Connect()
    {
        var agent = _diver.Connect(_computer);
        // Drops the notice of the connection from the record, so that tests start with an empty
        // screen and index only what they cause.
        _shown.Clear();
        return agent;
    }

    /// <summary>
    /// Keeps what the notifier does to a notice, so that tests can read it back. The label stays as
    /// it was given, while the value can be replaced.
    /// </summary>
    private sealed class ShownNotice(DiveComputerNotice notice) : IShownNotice
    {
        private string _value = notice.Value;

        public DiveComputerNotice Notice { get; } = notice;

        public bool IsGone { get; private set; }

        public float Progress { get; private set; }

        /// <summary>
        /// An empty value would leave a space after the label, which TrimEnd takes away.
        /// </summary>
        public string Text => $"{Notice.Label} {_value}".TrimEnd();

        public void SetValue(string value) => _value = value;

        /// <summary>
        /// Only the fraction is kept; the counts are seen by the tests in the text of the value.
        /// </summary>
        public void SetProgress(int current, int total, float fraction) => Progress = fraction;

        /// <summary>
        /// A released notice is only marked. It stays in _shown, which lets tests compare the whole
        /// sequence.
        /// </summary>
        public void Release() => IsGone = true;
    }
}
