using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>
/// One download from an older dive computer. It takes in each file while the next is on the line, and knows in the end what
/// has come.
/// </summary>
/// <param name="connection">To its account go the dives.</param>
/// <param name="awaited">The files of single dives. A dive computer's whole memory isn't among them.</param>
/// <param name="hasFinalRecords">Some dive computers leave them out of native logs.</param>
/// <param name="isCompressed">The files are. Otherwise each is a piece of memory that begins with its log.</param>
internal sealed class OlderDownload(
    OlderConnection connection, ILocalCache localCache, IReadOnlyDictionary<string, ManifestRecord> awaited, bool hasFinalRecords, bool isCompressed = true)
{
    private readonly HashSet<string> _taken = [];
    private Task _work = Task.CompletedTask;
    private string? _lastFile;
    private int _count;
    private bool _hasDiagnostics;
    private bool _isMemoryDamaged;

    /// <summary>Why no dive can be stored, such as a full disk.</summary>
    private Exception? _obstacle;

    public OlderConnection Connection => connection;

    /// <summary>To be asked when no more files come: the last one hasn't, though there was room for it.</summary>
    public bool MayHaveBrokenOff => _obstacle is null && _lastFile != awaited.Keys.LastOrDefault();

    public void Take(DiveLogDownloadedEventArgs log) => (_lastFile, _work) = (log.filename, TakeAfter(_work, log));

    /// <summary>A log that the dive computer gave found no place.</summary>
    public void CannotWrite() => _obstacle ??= new IOException(LocalizeHelper.Get("file/not_written"));

    /// <summary>To be asked when no more files come.</summary>
    public async Task<DownloadEnd> End()
    {
        await _work;
        if (_hasDiagnostics) DialogManagerTool.Add(() => DiveComputerDialogues.ShowDiagnosticDownloadComplete(connection.DiagnosticsFolder), QueuePriority.Medium);
        string[] missing = [.. awaited.Where(file => !_taken.Contains(file.Key)).Select(file => $"#{file.Value.DiveNumber}")];
        var isComplete = missing.Length == 0 && !_isMemoryDamaged && _obstacle is null;
        // When the connection has ended, the diver knows that already.
        return new(_count, isComplete, connection.End.IsCancellationRequested ? null : Describe(missing));
    }

    private string? Describe(string[] missing)
    {
        if (_obstacle is not null) return LocalizeHelper.Format("dc_bt/f_dives_not_saved_0", WriteObstacle.Describe(_obstacle));
        var texts = new List<string>();
        if (_count > 0 && !_hasDiagnostics) texts.Add(LocalizeHelper.Format("dc_bt/f_downloaded_dives_successfully_0", _count));
        if (missing.Length > 0) texts.Add(LocalizeHelper.Format("dc_bt/f_dives_left_out_0", string.Join(", ", missing)));
        if (_isMemoryDamaged) texts.Add(LocalizeHelper.Get("dc_bt/error_trouble_downloading"));
        return texts.Count == 0 ? null : string.Join("\n\n", texts);
    }

    private async Task TakeAfter(Task former, DiveLogDownloadedEventArgs log)
    {
        await former;
        try
        {
            // A dive that arrives after its account was closed is dropped.
            await connection.Session.Run(_ => log.LogFormat == DiveLogDownloadedEventArgs.DIAGNOSTIC_LOG_FORMAT ? Expand(log.filename) : Import(log));
            _taken.Add(log.filename);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"{log.filename} was not taken in: {ex}", LogManager.LOGLEVEL.ERROR);
            if (ReceivedLog.ConcernsAllDives(ex)) _obstacle = ex;
            else _isMemoryDamaged = !awaited.ContainsKey(log.filename);
        }
    }

    private async Task Import(DiveLogDownloadedEventArgs log)
    {
        var record = awaited.GetValueOrDefault(log.filename);
        var format = log.LogFormat switch
        {
            DiveLogDownloadedEventArgs.QUILLETNATIVE_LOG_FORMAT => LogSupportedFormat.QuilletNativeFormat,
            DiveLogDownloadedEventArgs.SELECTIVE_LOG_FORMAT => LogSupportedFormat.BrennicLike,
            _ => LogSupportedFormat.Brennic,
        };
        var diveIds = await localCache.Store(
            await Read(log.filename), received => received.ReadDives(format, connection.Folder, Path.GetFileName(log.filename), record, hasFinalRecords));
        _count += diveIds.Count;
        FileUtil.Discard(log.filename);
    }

    private async Task Expand(string path)
    {
        var received = await Read(path);
        await Task.Run(() => WholeFile.Write(path, received.ExpandDive(connection.Folder)));
        _hasDiagnostics = true;
        _count++;
    }

    private async Task<DeviceResponse<byte[]>> Read(string path)
    {
        var log = await Task.Run(() => PatientFile.ReadBytes(path).Value);
        return new() { Success = true, Data = log, ReceivedLength = log.Length, IsCompressed = isCompressed };
    }
}
