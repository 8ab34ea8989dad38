/*
 * Runs the shipped connector program as a process and talks to it over its standard input and
 * output. A test sets up the folder or the bus, calls Start, waits with HearUntil for the line
 * that reports the connection, and then gives commands with Say. HearUntil takes lines for good,
 * so the marks must be waited for in the order in which the program writes them. What the dive
 * computer received is read from the simulated folder afterwards.
 */
using System.Diagnostics;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>The program as applications start it for older dive computers: command lines in, numbered lines out.</summary>
public sealed class LegacyProgramTests : IDisposable
{
    /// <summary>
    /// The last four bytes of an address are the serial number: 1C:8E:5D:04 belongs to 0x1C8E5D04,
    /// the number under which the folder knows the same computer.
    /// </summary>
    private const string Brennic = "C8:0E:00:01:2C:7D";
    private const string Varrow2 = "C8:0E:1C:8E:5D:04";
    private const string Lorrin = "C8:0E:44:17:B0:E2";

    private readonly SimulatedFolder _folder = SimulatedFolder.OfSamples();
    private readonly TemporaryFolder _files = new();
    private Process? _program;

    /// <summary>Where BlueZ has the dive computers in reach; none when the program simulates them itself.</summary>
    private string _systemBus = "";

    public void Dispose()
    {
        // Disposing of a Process does not end the program, so it is killed first; otherwise it
        // could go on using the folders that are deleted next.
        if (_program is { HasExited: false }) _program.Kill();
        _program?.Dispose();
        _folder.Dispose();
        _files.Dispose();
    }

    [Fact]
    public async Task The_first_older_computer_is_found_and_gives_its_memory()
    {
        Start("-p", "bluetooth");
        Assert.Equal(
            [
                "[Info #110] Scanning for dive computer...",
                $"[Info #120] Details [Brennic] [{Brennic}]",
                "[Info #115] Scan found dive computer.",
                "[Info #106] Loopbus connection to dive computer.",
            ],
            await HearUntil("#106"));
        Say("DEVICELIST 80");
        // The list ends with the line marked #410, so the computer's own line is the last but one.
        Assert.Equal("[Info #405] 1, 12C7D, 5 Brennic, v24, DF=1 8000000 100000, UL=1 DD000000 20080 HT=xx-xx LANG=xx", (await HearUntil("#410"))[^2]);

        // The path has a blank in it and stands unquoted at the end of the command, so the program
        // must take the rest of the line as the file's name.
        var file = _files.File("my dives", "memory");
        Say("UPLOADCOMPRESSED 1 DD000000 20080 10 " + file);
        // The total is the length asked for: hexadecimal 20080 is 131200 bytes.
        Assert.Equal("[receive] 252/131200", (await HearUntil("#205"))[2]);
        var memory = SimulatedFolder.Samples.Single(sample => sample.Name.StartsWith(DiveComputersConstId.Brennic, StringComparison.Ordinal)).Content;
        // Brings the sample to the length that was asked for; where it is shorter, zero bytes fill
        // the rest, and the program's file must have them too.
        Array.Resize(ref memory, 0x20080);
        Assert.Equal(memory, await File.ReadAllBytesAsync(file));

        // The application goes without a word: the dive computer is free all the same.
        _program!.StandardInput.Close();
        await HearUntil("#99");
        await _program.WaitForExitAsync().WaitAsync(Patience.Longest);
        Assert.Equal(["9020 00 farewell"], _folder.Received(0x12C7D));
    }

    [Fact]
    public async Task A_computer_takes_what_it_is_told_and_sent()
    {
        // The bytes count up and begin again after 255, so a piece that is missing or out of place
        // shows in the comparison unless it is shifted by a multiple of 256.
        var firmware = Enumerable.Range(0, 5_000).Select(i => (byte)i).ToArray();
        await File.WriteAllBytesAsync(_files.File("image"), firmware);
        Start("-p", "bluetooth_le", "-d", Varrow2);
        await HearUntil("#106");
        Say("WDBI 80 9030 6A 45 08 4D");
        Say("RDBI 80 8010");
        // A line that is no command must not keep the program from going on. The filter below
        // picks only the lines marked #511 and #521, so whatever is said about this one does not
        // matter.
        Say("make tea");
        Assert.Equal(["[Info #511] WDBI returned successfully.", "[Info #521] 31-43-38-45-35-44-30-34"], (await HearUntil("#521")).Where(line => line.Contains("1]", StringComparison.Ordinal)));
        Say("DOWNLOAD 1 8000000 " + _files.File("image"));
        Assert.Contains("[send] 5000/5000", await HearUntil("#310"));
        // The program ends by itself after the download, and what the computer received is
        // compared only then.
        await HearUntil("#99");
        Assert.Equal(firmware, _folder.Received(0x1C8E5D04, "firmware"));
        Assert.Equal("9030 6A45084D clock: 2026-07-01 12:30:05", _folder.Received(0x1C8E5D04)[0]);
    }

    [Theory]
    [InlineData("-p bluetooth -d 00:11:22:33:44:55", "[Error #175]")]
    [InlineData("-p bluetooth_le -d " + Lorrin, "[Error #160]")]
    [InlineData("-p bluetooth", "[Error #160] Could not connect to the dive computer. ")]
    public async Task Without_a_connection_the_program_ends_with_the_reason(string arguments, string error)
    {
        // Matters only to the last case, where no address is given and the program comes upon
        // Brennic; the other two fail for their own reasons, an address that is not there and a
        // computer that is not reached this way.
        _folder.SetFaults(0x12C7D, new { RefusesConnection = true });
        Start(arguments.Split(' '));
        Assert.StartsWith(error, (await HearUntil(null))[^1], StringComparison.Ordinal);
    }

    [Theory]
    [InlineData("-p bluetooth")]
    [InlineData("-p bluetooth_le -d " + Varrow2)]
    public async Task Bluetooth_that_is_switched_off_is_the_reason(string arguments)
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "BlueZ is on Linux only.");
        using var bus = new PrivateBus();
        await using var blueZ = new PlayedBlueZ(bus.Address, new(_folder.Path));
        await blueZ.Start();
        blueZ.Switch(on: false);
        // Has to be set before Start, which builds the program's environment from it.
        _systemBus = bus.Address;
        Start(arguments.Split(' '));
        Assert.Equal("[Error #151] Bluetooth is switched off or missing.", (await HearUntil(null))[^1]);
    }

    [Fact]
    public async Task A_link_that_drops_ends_the_transfer_and_then_the_program()
    {
        _folder.SetFaults(0x12C7D, new { DropsAfterBlocks = 3 });
        Start("-p", "bluetooth", "-d", Brennic);
        await HearUntil("#106");
        Say("UPLOADCOMPRESSED 1 DD000000 20080 10 " + _files.File("memory"));
        // Said while the transfer may still be running. The drop must end the program all the
        // same, with the failed transfer told before the disconnection and nothing after it.
        Say("RDBI 80 8010");
        Assert.Equal(["[Error #255] Download from dive computer failed.", "[Info #99] The dive computer has disconnected."], (await HearUntil(null))[^2..]);
        // A transfer that breaks off must not leave half a file behind.
        Assert.False(File.Exists(_files.File("memory")));
    }

    private void Start(params string[] arguments) => _program = Process.Start(new ProcessStartInfo(
        Path.Combine(FileUtil.ShippedFolder, "corvaneconnector.bundle", OperatingSystem.IsMacOS() ? "Contents/Resources/CorvaneConnectorMac" : "CorvaneConnectorPC.exe"), arguments)
    {
        // Just one of the two variables has a value: the folder when no bus is set, or else the
        // bus, so the program either simulates the computers or looks for them through BlueZ.
        Environment = { ["CORVANE_SIMULATE"] = _systemBus.Length == 0 ? _folder.Path : "", [PrivateBus.SystemBusVariable] = _systemBus },
        RedirectStandardInput = true,
        RedirectStandardOutput = true,
    })!;

    private void Say(string line)
    {
        _program!.StandardInput.WriteLine(line);
        _program.StandardInput.Flush();
    }

    /// <summary>The lines up to the one with this mark, or up to the program's end.</summary>
    private async Task<List<string>> HearUntil(string? mark)
    {
        var heard = new List<string>();
        // ReadLineAsync gives null at the end of the output. That is the regular end when no mark
        // is given, and a failure, shown with the lines heard so far, when one is. The time limit
        // holds for each line and not for the whole call.
        while (await _program!.StandardOutput.ReadLineAsync().WaitAsync(Patience.Longest) is { } line)
        {
            heard.Add(line);
            if (mark is not null && line.Contains(mark, StringComparison.Ordinal)) return heard;
        }

        Assert.True(mark is null, $"{mark} never came: {string.Join('\n', heard)}");
        return heard;
    }
}
