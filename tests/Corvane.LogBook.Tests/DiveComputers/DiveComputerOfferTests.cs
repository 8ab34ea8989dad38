/*
 * Checks what the screen for a dive computer offers and shows: whether the diver can connect or
 * download, which tasks are queued, and which automatic switches exist. The constructor connects a
 * played computer and gives its agent one listed dive; tests then change the agent, its queue or
 * its link and ask again. DiveComputerOffer judges the agent's state, DiveComputerTask turns its
 * command queue into lines of text, and DiveComputerOptions works on the kept settings. Queued
 * commands can share one unfinished task, which has to be completed before the diver is disposed
 * of.
 */
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

/// <summary>What a diver can do with a dive computer, and what it is doing.</summary>
public sealed class DiveComputerOfferTests : IDisposable
{
    private readonly DiverWithComputers _diver = new();
    private readonly PlayedCommunicator _computer = PlayedCommunicator.Create();
    private readonly DCDeviceAgent _agent;
    /// <summary>
    /// Commands that wait on this stay on the line until a test or Dispose completes it.
    /// </summary>
    private readonly TaskCompletionSource _running = new();

    public DiveComputerOfferTests()
    {
        FirmwareDataSupport.Startup(FirmwareDataUtility.GetFirmwareDataCombined());
        _agent = _diver.Connect(_computer);
        // The one dive on the computer's list. Its start time, 7, is what downloads and stored
        // dives are matched with below.
        _agent.ManifestCache.Add(new ManifestRecord { DiveNumber = 1, StartTime = 7 });
    }

    /// <summary>
    /// Built anew at each use, so a check sees the agent as it is after the latest step.
    /// </summary>
    private DiveComputerOffer Offer => new(_agent);

    /// <summary>What runs has to end: it keeps the screen awake.</summary>
    public void Dispose()
    {
        _running.TrySetResult();
        _diver.Loop.PumpAll();
        _diver.Dispose();
    }

    /// <summary>Only Low Energy computers are connected by themselves: the others need the button, whatever their switch says.</summary>
    [Theory]
    [InlineData(ConnectionKinds.LowEnergy, 1, false)]
    [InlineData(ConnectionKinds.LowEnergy, 0, true)]
    [InlineData(ConnectionKinds.DualMode, 1, true)]
    [InlineData(ConnectionKinds.Classic, 0, true)]
    public void Who_has_to_connect_it(int connectionType, int autoConnect, bool isDiver)
    {
        (_agent.CachedLinkedDevice.ConnectionType, _agent.CustomDiveComputer.AutoConnect) = (connectionType, autoConnect);
        // Still connected at this point, so there is nothing to connect, whatever the switch and
        // the kind of link.
        Assert.False(Offer.CanConnect);
        _computer.HangUp();
        _diver.Loop.PumpAll();
        // With the link gone, a Low Energy computer is left to the automatic connection if its
        // switch is 1, and to the diver if it is 0. The other kinds need the diver in both
        // positions. Without a link nothing can be downloaded.
        Assert.Equal((isDiver, false), (Offer.CanConnect, Offer.CanDownload));
    }

    [Fact]
    public void New_dives_can_be_downloaded_until_they_wait_or_have_arrived()
    {
        Assert.Equal((DownloadKind.NewDives, 1, true), (Offer.Download, Offer.NewDives.Count, Offer.CanDownload));
        // The key is the start time of the dive as text. While it is noted as a download the dive
        // is no longer new, and taking the note away makes it new again.
        _agent.DownloadsManagement.Add("7", isDiagnostic: false);
        Assert.Equal((0, false), (Offer.NewDives.Count, Offer.CanDownload));
        _agent.DownloadsManagement.Remove("7", isDiagnostic: false);
        Assert.Equal((1, true), (Offer.NewDives.Count, Offer.CanDownload));
        // A stored dive counts as the listed one when start time and serial number agree, so both
        // are set to those of the record and the agent. Saving it leaves no new dive to download.
        var dive = SampleDives.KelpForest();
        (dive.DiveLogHeader.Timestamp, dive.DiveLogHeader.ComputerSerialNumber, dive.FinalLog.ComputerSerialNum) = (7, (int)_agent.SerialNumber, _agent.SerialNumber);
        _diver.Loop.PumpUntil(_diver.Cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(dive), "log", DiveOrigin.DiveComputer));
        Assert.Equal((0, false), (Offer.NewDives.Count, Offer.CanDownload));
    }

    /// <summary>Asked again on the same connection, it would send the next page.</summary>
    [Theory]
    [InlineData(null, 0, false, false, false)]
    [InlineData(null, 1, true, true, false)]
    [InlineData(true, 0, true, false, false)]
    [InlineData(false, 0, false, true, true)]
    [InlineData(false, 1, false, true, true)]
    public void Without_its_list_nobody_says_that_there_are_no_new_dives(bool? hasReadList, int known, bool knowsNewDives, bool canDownload, bool needsNewConnection)
    {
        // The constructor has already put one dive on the list, so only the cases with none need a
        // change.
        if (known == 0) _agent.ManifestCache.Clear();
        _agent.HasReadList = hasReadList;
        // An empty list means "no new dives" only if it was read to its end, which is true here.
        // With null and no dives nothing is known yet. With false the reading failed: the download
        // is still offered but needs a new connection, even if one dive is already known.
        Assert.Equal((knowsNewDives, canDownload, needsNewConnection), (Offer.KnowsNewDives, Offer.CanDownload, Offer.NeedsNewConnection));
        _computer.HangUp();
        _diver.Loop.PumpAll();
        // Hanging up forgets how the reading went, so the next connection starts afresh and may
        // ask for the list again.
        Assert.Null(_agent.HasReadList);
    }

    [Fact]
    public void Older_computers_hand_out_all_or_want_the_diver_to_choose_and_none_does_during_a_firmware_transfer()
    {
        _agent.SupportedLogFormat = LogSupportedFormat.Brennic;
        Assert.Equal((DownloadKind.WholeMemory, true), (Offer.Download, Offer.CanDownload));
        var read = new TaskCompletionSource();
        // A download on the line closes the offer until it has ended; otherwise the same memory
        // could be asked for twice.
        _ = _agent.DCCommandQ.AddToQueue(CommandEvent.DOWNLOAD_LOG, () => read.Task);
        Assert.False(Offer.CanDownload);
        read.SetResult();
        _diver.Loop.PumpAll();

        // The firmware version outweighs the log format: the format is still Brennic, but with
        // version 0 the diver has to choose the dives.
        _agent.CachedLinkedDevice.FirmwareVersion = 0;
        Assert.Equal((DownloadKind.ChosenDives, true), (Offer.Download, Offer.CanDownload));
        // The firmware transfer stays on the line until Dispose completes its task, and the
        // download stays closed meanwhile.
        _ = _agent.DCCommandQ.QueueFinalAction(CommandEvent.UPLOAD_FIRMWARE, () => _running.Task);
        Assert.False(Offer.CanDownload);
    }

    [Fact]
    public void A_run_of_dives_is_one_task_and_each_task_that_waits_can_be_cancelled()
    {
        var queue = _agent.DCCommandQ;
        Assert.Empty(DiveComputerTask.GetAll(queue));
        string[] others = [CommandEvent.UPLOAD_STARTUP_TEXT, CommandEvent.ENABLE_AI, CommandEvent.UPLOAD_STARTUP_TEXT];
        // One shared task holds the first command on the line and leaves the others waiting. The
        // three downloads in a row become one entry, while the two start-up texts remain separate
        // because another command stands between them.
        foreach (var id in Enumerable.Repeat(CommandEvent.DOWNLOAD_LOG, 3).Concat(others)) _ = queue.AddToQueue(id, () => _running.Task);
        _ = queue.QueueFinalAction(CommandEvent.UPLOAD_FIRMWARE, () => _running.Task);
        Assert.Equal(["Download dives (3)", "Set start-up text", "Turn on air integration", "Set start-up text", "Update firmware"], Texts());
        Assert.Equal("Remaining dives: 3", DiveComputerTask.Summarize(queue));

        // The list is made again at each call, so positions refer to what is left. Index 3 is the
        // second start-up text; once that is gone, the firmware update is still the last entry.
        DiveComputerTask.GetAll(queue)[3].Cancel!();
        DiveComputerTask.GetAll(queue)[^1].Cancel!();
        Assert.Equal(["Download dives (3)", "Set start-up text", "Turn on air integration"], Texts());
        // Cancels the run as a whole, but only the two downloads that still wait can be taken out.
        DiveComputerTask.GetAll(queue)[0].Cancel!();
        // The dive on the line still arrives.
        Assert.Equal(["Download dives (1)", "Set start-up text", "Turn on air integration"], Texts());
        // The only download left is already running, so there is nothing to cancel and no action
        // is offered.
        Assert.Null(DiveComputerTask.GetAll(queue)[0].Cancel);
        Assert.True(DiveComputerDialogues.IsDiveComputerBusy(_agent));
        // Ends the running download and, since they share its task, the commands after it. The
        // queue then has no summary and the computer is no longer busy.
        _running.SetResult();
        _diver.Loop.PumpAll();
        Assert.Equal((null, false), (DiveComputerTask.Summarize(queue), DiveComputerDialogues.IsDiveComputerBusy(_agent)));
        Assert.Single(_diver.Ports.Alerts);

        IEnumerable<string> Texts() => DiveComputerTask.GetAll(queue).Select(task => task.Text);
    }

    [Fact]
    public void The_automatic_download_goes_with_the_automatic_connection()
    {
        var options = new DiveComputerOptions(_agent, _diver.Module);
        // Turning off the connection takes the download with it, since a computer that is not
        // connected by itself cannot hand out dives by itself.
        _diver.Loop.PumpUntil(options.SetAutoConnect(false));
        Assert.Equal((false, false, false), (options.AutoConnect, options.AutoDownload, options.CanAutoDownload));
        // Asking for the download alone has no visible effect while the connection is off. It
        // reads as on only once the connection is on again.
        _diver.Loop.PumpUntil(options.SetAutoDownload(true));
        Assert.False(options.AutoDownload);
        _diver.Loop.PumpUntil(options.SetAutoConnect(true));
        Assert.Equal((true, true), (options.AutoConnect, options.AutoDownload));
        // The dependence goes one way: the download can be turned off alone, which is stored as 0
        // and leaves the connection switch on.
        _diver.Loop.PumpUntil(options.SetAutoDownload(false));
        Assert.Equal((true, false, 0), (options.AutoConnect, options.AutoDownload, _diver.Module.Settings.GetBySerialNumber(_agent.SerialNumber)!.AutoDownload));
    }

    /// <summary>Firmware that cannot tell new dives has no automatic download.</summary>
    [Theory]
    [InlineData(ConnectionKinds.LowEnergy, 93, true, true)]
    [InlineData(ConnectionKinds.LowEnergy, 0, true, false)]
    [InlineData(ConnectionKinds.DualMode, 93, false, true)]
    [InlineData(ConnectionKinds.Classic, 93, false, false)]
    public void Switches_are_there_only_where_they_do_something(int connectionType, int firmware, bool hasAutoConnect, bool hasAutoDownload)
    {
        (_agent.CachedLinkedDevice.ConnectionType, _agent.CachedLinkedDevice.FirmwareVersion) = (connectionType, firmware);
        var options = new DiveComputerOptions(_agent, _diver.Module);
        // The two switches follow different rules. Low Energy has the connection switch even with
        // firmware 0, which costs it only the download. Dual mode has the download without the
        // connection switch, and Classic has neither.
        Assert.Equal((hasAutoConnect, hasAutoDownload), (options.HasAutoConnect, options.HasAutoDownload));
    }
}
