using System.Collections.Concurrent;
using System.Globalization;
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>
/// A connector program for older dive computers, with one that holds the dives of some log files. It says what the test
/// wants it to say.
/// </summary>
public sealed class PlayedProgram : IConnectorProcess
{
    public const string Id = "AA:BB:CC:DD:EE:FF";

    private readonly BlockingCollection<string> _lines = [];
    private readonly List<string> _heard = [];
    private readonly List<StoredLog> _logs = [];
    private int _pagesRead;

    /// <param name="logs">From the newest to the oldest. A memory image stands alone.</param>
    public PlayedProgram(IEnumerable<string> arguments, params IEnumerable<LogFile> logs)
    {
        Arguments = string.Join(' ', arguments);
        foreach (var log in logs) _logs.Add(StoredLog.Read(log.Content, log.Name.EndsWith('z') ? 16 : 32, (uint)_logs.Count * 0x10000 + 0x1000));
    }

    public string Arguments { get; }

    /// <summary>The dive computer's line in a device list.</summary>
    public string Device { get; set; } = "1, 31F4A82C, 5 Talvin, v09 Loopbus, DF=1 8000000 100000, UL=1 80000000 20080 HT=15-12 LANG=00";

    /// <summary>What reads bring, by data identifier. Anything else is refused.</summary>
    public Dictionary<int, string> Values { get; } = new() { [0x8010] = "33-31", [0x8061] = "00-03", [0x9030] = "", [0x9076] = "A5" };

    /// <summary>The lines that answer a command in place of the usual ones; none for these.</summary>
    public Func<ConnectorCommand, string[]?> Answer { get; set; } = _ => null;

    public bool WasToldToEnd { get; private set; }

    /// <summary>The commands so far.</summary>
    public string[] Heard
    {
        get
        {
            lock (_heard) return [.. _heard];
        }
    }

    public string? Read() => _lines.TryTake(out var line, Timeout.Infinite) ? line : null;

    public Task Write(string line)
    {
        lock (_heard) _heard.Add(line);
        var command = ConnectorCommand.Parse(line);
        Say(Answer(command) ?? Obey(command));
        return Task.CompletedTask;
    }

    public void Say(params string[] lines)
    {
        foreach (var line in lines)
            if (!_lines.IsAddingCompleted) _lines.Add(line);
    }

    public void Connect() => Say($"[Info #120] Details [Talvin] [{Id}]", "[Info #115] Scan found dive computer.", "[Info #106] Loopbus connection to dive computer.");

    public void Die() => _lines.CompleteAdding();

    public Task End(CancellationToken patience)
    {
        WasToldToEnd = true;
        Die();
        return Task.CompletedTask;
    }

    /// <summary>The next page of the dive computer's list of dives.</summary>
    public byte[] NextPage()
    {
        var page = new byte[ManifestParser.MANIFEST_SIZE];
        page.AsSpan().Fill(0xFF);
        byte[] records = [.. _logs.Skip(_pagesRead++ * ManifestParser.MAXIMUM_MANIFEST_ITEMS).Take(ManifestParser.MAXIMUM_MANIFEST_ITEMS).SelectMany(log => log.ToManifestRecord())];
        records.CopyTo(page, 0);
        return page;
    }

    /// <summary>Writes a file, and answers the lines that tell of its download.</summary>
    public static string[] Give(string path, byte[] content)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path, content);
        return [string.Create(CultureInfo.InvariantCulture, $"[receive] {content.Length}/{content.Length}"), "[Info #205] Download from dive computer complete."];
    }

    private string[] Obey(ConnectorCommand command) => command switch
    {
        RDBICommand read when Values.TryGetValue(read.DataID, out var value) => ["[Info #520] RDBI message sent.", $"[Info #521] {value}"],
        RDBICommand => ["[Error #525] RDBI message error."],
        WDBICommand { DataID: 0x9020 } => ["[Info #99] The dive computer has disconnected."],
        WDBICommand => ["[Info #511] WDBI returned successfully."],
        UploadCommand list => Give(list.FilePath, NextPage()),
        UploadCompressedCommand log => GiveLog(log),
        DownloadCommand => ["[send] 0/0", "[send] 512/1024", "[Info #310] Send to dive computer complete."],
        _ => [$"[Info #405] {Device}", "[Info #410] End of device list."],
    };

    /// <summary>Zeros fill the memory that was asked for.</summary>
    private string[] GiveLog(UploadCompressedCommand command)
    {
        var log = _logs.Find(log => log.RowLength == 16 || log.Address == (command.MemAddress & 0xFFFFFFF));
        return log is null ? ["[Error #255] Download from dive computer failed."] : Give(command.FilePath, [.. log.Compressed, .. new byte[Math.Max(0, (int)command.MemSize - log.Compressed.Length)]]);
    }
}
