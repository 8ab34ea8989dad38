/*
 * Downloads dives from a simulated dive computer through handlers that write files rather than
 * fill the log book. Each test calls Connect, which empties the list of failures and starts
 * listening, then picks a handler and runs Download on the diver's pumped loop. What happened is
 * read from the file names in a folder, from the dives that still count as not downloaded, and
 * from the failures in _told.
 */
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

/// <summary>Dives that go from a dive computer into files.</summary>
public sealed class DownloadedFilesTests : IDisposable
{
    private const uint Talvin = 0x31F4A82C;

    private readonly LogFile[] _files = [.. SampleDives.Daily(3).Select(LogFile.Of)];
    private readonly TemporaryFolder _folder = new();
    private readonly SimulatedConnections _connections;
    /// <summary>
    /// Failures only: the listener added in Connect drops successful responses, so a single entry
    /// means that one failure was reported.
    /// </summary>
    private readonly List<IDeviceResponse> _told = [];

    public DownloadedFilesTests()
    {
        // The firmware data are static and shared between test classes, so they are loaded afresh
        // before a computer connects.
        FirmwareDataSupport.Startup(FirmwareDataUtility.GetFirmwareDataCombined());
        _connections = new(_files);
    }

    private DiverWithComputers Diver => _connections.Diver;

    private string DiagnosticFolder => Path.Combine(Diver.Session.Account.Config.DataPath, "DiagnosticLog");

    public void Dispose()
    {
        _connections.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void Another_log_book_takes_the_dives_that_were_saved_to_a_folder()
    {
        // The fault counts dives from 1: with 2 it is _files[1] that gets no file, and dive number
        // 2 that is still to be downloaded at the end.
        _connections.Folder.SetFaults(Talvin, new { CutDive = 2 });
        var agent = Connect();
        var handler = new QNFToFileDownloadHandler(agent);
        // Nothing has been chosen yet, so the first call gives false. The same handler can be
        // asked again once a path is there.
        Assert.False(Diver.Loop.PumpUntil(handler.SetFilePath()));
        Diver.Ports.ChosenPaths = [_folder.Path];
        Assert.True(Diver.Loop.PumpUntil(handler.SetFilePath()));
        Download(agent, handler);

        // A log that was cut short would look like a whole one.
        Assert.Equal([_files[0].Name, _files[2].Name], Directory.GetFiles(_folder.Path).Select(Path.GetFileName).Order());
        // The handler fills files only. The log book stays empty until the import below reads the
        // two files back.
        Assert.Empty(Diver.Cache.GetDiveLogList());
        var import = Diver.Loop.PumpUntil(Diver.Cache.UpsertLogDataAsync(Directory.GetFiles(_folder.Path), ImportDiveUtil.ReadCvLogFile, DiveOrigin.File));
        Assert.Equal((2, 0), (import.NewIds.Count, import.Failures.Count));
        Assert.Equal([2u], DiveLogDownloadUtil.GetUnQueuedDives(agent).Select(record => record.DiveNumber));
    }

    [Fact]
    public void A_folder_that_takes_no_files_ends_the_download()
    {
        var agent = Connect();
        var handler = new QNFToFileDownloadHandler(agent);
        // Nothing creates this folder. The result of SetFilePath is left unchecked, because the
        // test is about what the download reports afterwards.
        Diver.Ports.ChosenPaths = [_folder.File("gone")];
        Diver.Loop.PumpUntil(handler.SetFilePath());
        Download(agent, handler);
        var failure = Assert.Single(_told);
        Assert.Equal(DeviceResponseCodes.FATAL_ERROR, failure.ErrorCode);
        // It is no use to connect the dive computer again.
        Assert.StartsWith(LocalizeHelper.Get("file/folder_missing"), ResponseHandler.GetShortMessage(failure), StringComparison.Ordinal);
        // One failure for three dives shows that the download stopped instead of failing once for
        // each, and none of the three counts as downloaded.
        Assert.Equal(3, DiveLogDownloadUtil.GetUnQueuedDives(agent).Count);
    }

    [Fact]
    public void Diagnostics_become_files_that_can_be_shared_as_an_archive()
    {
        var agent = Connect();
        Download(agent, Diagnostics(agent));
        Assert.Equal(_files.Select(file => file.Name + ".diag"), Directory.GetFiles(DiagnosticFolder).Select(Path.GetFileName).Order());
        Diver.Loop.Advance(TimeSpan.FromSeconds(1));
        Assert.Equal("dc_bt/on_diagnostics_downloaded", Assert.Single(Diver.Ports.Alerts).Text);

        var shared = new List<string>();
        Diver.Loop.PumpUntil(DiagnosticDiveComputerDownloadHandler.Share(Diver.Session.Account, archive =>
        {
            // Unpacks inside the callback, while Share is still running. Once Share has ended, the
            // diagnostic folder is expected to be empty.
            Assert.True(FileUtil.DecompressZipFile(_folder.Path, archive));
            return Task.CompletedTask;
        }));
        Assert.Equal(_files.Select(file => file.Name + ".diag"), Directory.GetFiles(_folder.Path).Select(Path.GetFileName).Order());
        Assert.Empty(Directory.GetFiles(DiagnosticFolder));
    }

    [Fact]
    public void Diagnostics_that_fail_make_neither_dives_nor_a_dialog_of_success()
    {
        _connections.Folder.SetFaults(Talvin, new { DropsAfterBlocks = 10 });
        var agent = Connect();
        Download(agent, Diagnostics(agent));
        Diver.Loop.Advance(TimeSpan.FromSeconds(1));
        Assert.Empty(Diver.Ports.Alerts);
        var failure = Assert.Single(_told);
        Assert.Equal(DeviceResponseCodes.FATAL_ERROR, failure.ErrorCode);
        // The popup comes as a function that shows nothing until it is called, so the alert
        // appears only now.
        Diver.Loop.PumpUntil(ResponseHandler.GetErrorPopup(failure)!());
        Assert.Equal("dc_bt/diagnostics_downloaded_error", Assert.Single(Diver.Ports.Alerts).Text);

        // A second way to fail: the log format is changed after connecting, and the download
        // answers with error 800. The last entry is read, whatever came before it.
        agent = Connect();
        agent.SupportedLogFormat = LogSupportedFormat.BrennicLike;
        Download(agent, Diagnostics(agent));
        Assert.Equal(800, _told[^1].ErrorCode);
        Assert.Empty(Diver.Cache.GetDiveLogList());
    }

    private DCDeviceAgent Connect()
    {
        var agent = _connections.Connect(Talvin);
        _told.Clear();
        // The list is cleared after connecting, so responses reported during the connection itself
        // do not count.
        agent.ConnectionRelay.OnReportDiveComputerResponse += response => _told.AddRange(response.Success ? [] : [response]);
        return agent;
    }

    private DiveComputerDownloadHandler Diagnostics(DCDeviceAgent agent) => Diver.Module.Downloads.GetHandler(agent, DiveComputerDownloadHandlerFactory.TypeOfHandler.Diagnostic);

    /// <summary>
    /// The manifest is copied into a new list, so the selection stays the same even if the agent
    /// changes its own during the download.
    /// </summary>
    private void Download(DCDeviceAgent agent, DiveComputerDownloadHandler handler)
        => Diver.Loop.PumpUntil(DiveLogDownloadUtil.DownloadSelectedDives(agent, [.. agent.ManifestCache], handler));
}
