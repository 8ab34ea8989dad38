/*
 * Tests the connector program as a real process: how it is replaced when killed, how it ends and
 * what it writes. PersistentData.Folder is static and decides which log book a connector belongs
 * to; OpenLogBook points it to a new temporary folder. FindConnector reads the process id from
 * connector.json in the current folder, so it has to be called after a connection and before the
 * folder changes.
 */
using System.Diagnostics;
using System.Text;
using Corvane.DeviceProtocol;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>The program itself, as a process that ends and is killed.</summary>
public sealed class ConnectorProgramTests : IDisposable
{
    private const string Lorrin = "C8:0E:44:17:B0:E2";

    private readonly SimulatedFolder _folder = SimulatedFolder.OfSamples();
    private readonly List<TemporaryFolder> _dataFolders = [];

    public void Dispose()
    {
        // The static folder is reset before the temporary ones are deleted, so it does not go on
        // pointing to one that is gone.
        PersistentData.Folder = null;
        _folder.Dispose();
        foreach (var folder in _dataFolders) folder.Dispose();
    }

    [Fact]
    public async Task A_connector_that_is_killed_drops_its_computers_and_the_next_connection_starts_another()
    {
        OpenLogBook();
        await using var connector = new RunningConnector(_folder.Path);
        var link = await connector.Connect(Lorrin);
        var drop = new TaskCompletionSource<string>();
        // SetResult throws when called twice, so the drop is expected once.
        link.OnDeviceDisconnected += (_, id) => drop.SetResult(id);
        var read = link.ReadFrameAsync(600_000);
        using var process = FindConnector();
        process.Kill();
        Assert.Equal(10, (await read.WaitAsync(Patience.Longest)).ErrorCode);
        Assert.Equal(Lorrin, await drop.Task.WaitAsync(Patience.Longest));

        // The same RunningConnector is used again. It has to start a new process by itself, which
        // the different process id shows.
        await connector.Connect(Lorrin);
        using var next = FindConnector();
        Assert.NotEqual(process.Id, next.Id);
    }

    [Fact]
    public async Task Each_log_book_ends_only_the_connector_that_its_own_crash_has_left()
    {
        var first = OpenLogBook();
        await using var crashed = new RunningConnector(_folder.Path);
        await crashed.Connect(Lorrin);
        // Held from here on, because FindConnector follows the current folder and would later find
        // another process.
        using var left = FindConnector();

        OpenLogBook();
        await using var neighbour = new RunningConnector(_folder.Path);
        await neighbour.Connect(Lorrin);
        using var others = FindConnector();
        Assert.False(left.HasExited);

        // Back to the first log book while its connector still runs, as after a crash. The new one
        // must end that process and leave the neighbour's alone.
        PersistentData.Folder = first;
        await using var restarted = new RunningConnector(_folder.Path);
        await restarted.Connect(Lorrin);
        Assert.True(left.WaitForExit(60_000));
        Assert.False(others.HasExited);
    }

    [Fact]
    public async Task At_the_end_the_connector_lets_go_and_none_is_left()
    {
        OpenLogBook();
        await using var connector = new RunningConnector(_folder.Path);
        await connector.Connect(Lorrin);
        using var process = FindConnector();
        // The clock is static, so the former one is kept and put back in the finally block even if
        // the test fails.
        var clock = MachinePorts.Clock;
        // It would be killed after a second, which never passes.
        MachinePorts.Clock = new TestClock();
        try
        {
            // The await using above disposes the connector again at the end of the test, so
            // DisposeAsync must bear a second call.
            await connector.DisposeAsync().AsTask().WaitAsync(Patience.Longest);
            Assert.True(process.HasExited);
        }
        finally
        {
            MachinePorts.Clock = clock;
        }
    }

    [Fact]
    public async Task Support_can_have_all_traffic_written_down()
    {
        await using var connector = new RunningConnector(_folder.Path);
        var written = new TaskCompletionSource();
        // The handler is in place before the level is set and the frame is sent, so the line
        // cannot be missed. TrySetResult bears several lines that match.
        connector.Daemon.ConnectorLogged += line =>
        {
            if (line.Contains("Send: C0-", StringComparison.Ordinal)) written.TrySetResult();
        };
        connector.Daemon.SetLogLevel(1);
        await (await connector.Connect(Lorrin)).SendAsync([0xC0, 0x00, 0xC0]);
        await written.Task.WaitAsync(Patience.Longest);
    }

    /// <summary>
    /// With -j the program takes commands as lines and ends with 0. With --help it ends with 2, and
    /// its standard output must hold nothing that is not a line of JSON.
    /// </summary>
    [Theory]
    [InlineData("-j", 0)]
    [InlineData("--help", 2)]
    public async Task Nothing_but_lines_leaves_the_program(string argument, int exitCode)
    {
        using var process = Process.Start(new ProcessStartInfo(BTDesktopDaemon.CVC_ConsolePath, [argument])
        {
            Environment = { ["CORVANE_SIMULATE"] = _folder.Path },
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        })!;
        if (argument == "-j")
        {
            // The empty last item puts a line break after the third command, which would otherwise
            // stay an unfinished line.
            await process.StandardInput.WriteAsync(string.Join('\n',
                """{"CommandName":"set_log_level","Level":5}""",
                $$"""{"CommandName":"connect","DeviceID":"{{Lorrin}}","ConnectionKind":2}""",
                """{"CommandName":"scan","ConnectionKind":4}""",
                ""));
            await process.StandardInput.FlushAsync();
        }

        using var output = new MemoryStream();
        var buffer = new byte[1000];
        // More lines than there are devices.
        while (argument == "-j" && output.ToArray().Count(letter => letter == '\n') < 13)
            output.Write(buffer, 0, await process.StandardOutput.BaseStream.ReadAsync(buffer).AsTask().WaitAsync(Patience.Longest));
        // The end of its input tells the program to end. What is left of the output is read before
        // the wait for the exit, as a full pipe could hold the program up.
        process.StandardInput.Close();
        await process.StandardOutput.BaseStream.CopyToAsync(output);
        await process.WaitForExitAsync();
        Assert.Equal(exitCode, process.ExitCode);
        var lines = Encoding.UTF8.GetString(output.ToArray()).Split('\n');
        // The output must end with a line break, which leaves an empty last piece after the split.
        // That piece is left out of the check below.
        Assert.Equal("", lines[^1]);
        Assert.Equal(exitCode == 0, lines.Length > 10);
        Assert.All(lines[..^1], line => Assert.True(line[0] == '{' && line[^1] == '}', line));
    }

    internal static Process FindConnector()
    {
        var note = File.ReadAllText(Path.Combine(PersistentData.Folder, "connector.json")).FromJson<Dictionary<string, object>>()!;
        // The note is read as a dictionary of objects, so the id has to be converted.
        // GetProcessById throws if no such process runs any more.
        return Process.GetProcessById(Convert.ToInt32(note["Id"], null));
    }

    /// <summary>
    /// Gives back the path so that a test can return to this log book later. The folders are kept
    /// in a list because one test opens two.
    /// </summary>
    private string OpenLogBook()
    {
        _dataFolders.Add(new());
        return PersistentData.Folder = _dataFolders[^1].Path;
    }
}
