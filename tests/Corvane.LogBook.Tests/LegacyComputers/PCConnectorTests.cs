/*
 * Checks the connector that starts Bluetooth programs and turns their lines into events, with
 * played programs in place of processes. The constructor gives the connector a factory that
 * records each start in _programs, and event handlers that write a short text for each event into
 * _told. A test begins an attempt, often through Begin or Connect, lets the latest program speak
 * or answer, moves the loop's clock and compares _told as a whole, which catches missing, doubled
 * and misplaced events.
 */
using Corvane.DeviceProtocol;
using Corvane.LogBook.LegacyComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.LegacyComputers;

/// <summary>The programs that are started, and what is made of their lines.</summary>
public sealed class PCConnectorTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly List<PlayedProgram> _programs = [];
    private readonly PCConnector _connector;

    /// <summary>What the connector told, in order.</summary>
    private readonly List<string> _told = [];

    public PCConnectorTests()
    {
        _connector = new(arguments =>
        {
            // Throws before the program is recorded, so a failed start leaves _programs as it was.
            if (arguments.Contains("missing")) throw new FileNotFoundException();
            _programs.Add(new(arguments));
            return _programs[^1];
        });
        _connector.Error += error => _told.Add($"error {error.Code}");
        // Without a response the text would end in a blank, which TrimEnd takes off: a refused
        // WDBI reads "failed WDBI".
        _connector.CommandComplete += end => _told.Add($"{(end.Succeeded ? "done" : "failed")} {end.CommandLine.Command} {end.Response}".TrimEnd());
        _connector.TransferProgress += progress => _told.Add($"{progress.Direction} {progress.Complete}/{progress.Total}");
        _connector.DeviceConnecting += () => _told.Add("connecting");
        _connector.DeviceConnected += () => _told.Add("connected");
        _connector.DeviceDisconnected += () => _told.Add("gone");
        _connector.OnBuildingManifest += () => _told.Add("page");
        _connector.OnDiveLogDownloadComplete += log => _told.Add($"log {log.filename} {log.LogFormat}");
        _connector.OnDiveLogsDownloadComplete += () => _told.Add("all logs");
        _connector.OnDeviceListReceived += device => _told.Add($"{device.Description} {device.SerialNumber} {device.HardwareType} {device.SoftwareVersion} {device.FirmwareType} {device.BluetoothID}");
    }

    /// <summary>
    /// The program started last. Before the first start the index would throw, so a test goes
    /// through Begin or waits for a count.
    /// </summary>
    private PlayedProgram Program => _programs[^1];

    public void Dispose()
    {
        _loop.PumpUntil(_connector.DisposeAsync().AsTask());
        _loop.Dispose();
        _settings.Dispose();
    }

    [Theory]
    [InlineData(0, "-p bluetooth", "-p bluetooth_le", "-p bluetooth")]
    [InlineData(1, "-p bluetooth_le", "-p bluetooth", "-p bluetooth_le")]
    public void A_search_tries_both_kinds_of_Bluetooth_by_turns_until_one_answers(int priority, params string[] programs)
    {
        Settings.BluetoothScanPriority = priority;
        _connector.ScanAndConnect();
        foreach (var (program, i) in programs.Select((program, i) => (program, i)))
        {
            _loop.PumpUntil(() => _programs.Count == i + 1);
            Assert.Equal(program, Program.Arguments);
            Program.Say("[Info #110] Scanning for dive computer...", "[Error #175] No dive computer found.");
            if (i == 2) Program.Connect();
            // The failures of the first two rounds are told to nobody, so only the third round has
            // events to wait for.
            _loop.PumpUntil(() => i < 2 || _told.Count == 2);
            // While the search goes on, the next program comes between 7.4 and 7.6 seconds after a
            // classic one, and between 14.9 and 15.1 after the other kind. The count below holds
            // the lower end, the start of the next round the upper.
            _loop.Advance(TimeSpan.FromSeconds(program == "-p bluetooth" ? 7.4 : 14.9));
            Assert.Equal(i + 1, _programs.Count);
            _loop.Advance(TimeSpan.FromSeconds(0.2));
        }

        _loop.Advance(TimeSpan.FromSeconds(60));
        Assert.Equal(3, _programs.Count);
        Assert.Equal([true, true, false], _programs.Select(program => program.WasToldToEnd));
        Assert.Equal(["connecting", "connected"], _told);
    }

    /// <summary>What the program says, and what is told of it. "-" stands for its end.</summary>
    [Theory]
    [InlineData(true, "[Error #151] No Bluetooth.", "error 151")]
    [InlineData(true, "[Info #115] Found.|[Error #160] No.", "connecting|error 160")]
    [InlineData(false, "[Error #175] No dive computer found.", "error 175")]
    [InlineData(false, "[Info #115] Found.|[Error #170] Too late.", "connecting|error 160")]
    [InlineData(false, "[Info #115] Found.|-", "connecting|error 160")]
    [InlineData(false, "[Info #115] Found.|[Info #106] Connected.|[Error #190] Bad.|[Info #106] Connected.|-", "connecting|connected|error 190|gone")]
    [InlineData(false, "[Info #106] Connected.|[BluetoothConnection] [Info #105]|[Info #05] What?|[Info #99] Gone.|-", "connected|gone")]
    public void Whatever_ends_an_attempt_is_told_once_and_leaves_no_program(bool isSearch, string said, string told)
    {
        Begin(isSearch);
        foreach (var line in said.Split('|'))
        {
            if (line == "-") Program.Die();
            else Program.Say(line);
        }

        // The case with error 190 may stop waiting at that event. The minute that follows leaves
        // time for its end, and would bring out a second event or another program.
        _loop.PumpUntil(() => Program.WasToldToEnd || _told.Contains("error 190"));
        _loop.Advance(TimeSpan.FromSeconds(60));
        Assert.Equal(told.Split('|'), _told);
        Assert.True(Program.WasToldToEnd);
        // Errors 151 and 160 end even a search, where 170 and 175 lead to another program.
        Assert.Single(_programs);
    }

    [Fact]
    public void A_search_goes_on_when_the_dive_computer_that_was_found_does_not_answer()
    {
        Begin(isSearch: true);
        Program.Say("[Info #115] Found.", "[Error #170] Too late.");
        _loop.PumpUntil(() => _programs.Count == 2);
        // In a search the error stays untold, whereas a direct attempt with the same lines tells
        // error 160.
        Assert.Equal(["connecting"], _told);
    }

    [Fact]
    public void A_program_that_cannot_be_started_is_told()
    {
        _connector.ConnectTo("missing", CONNECTION_PROTOCOL.BLUETOOTH_CLASSIC);
        _loop.PumpUntil(() => _told.Count == 1);
        Assert.Equal(["error 60"], _told);
    }

    [Fact]
    public void The_next_attempt_takes_the_place_of_the_former()
    {
        Begin(isSearch: true);
        _connector.ConnectTo("A1", CONNECTION_PROTOCOL.BLUETOOTH_CLASSIC);
        // One that nobody wants any more before it is started never is.
        _loop.PumpUntil(() => _programs.Count == 2);
        _connector.ConnectTo("B2 -x", CONNECTION_PROTOCOL.BLUETOOTH_LOW_ENERGY);
        _loop.PumpUntil(() => _programs.Count == 3);
        // A replaced search that was still alive would try its other kind of Bluetooth within this
        // minute.
        _loop.Advance(TimeSpan.FromSeconds(60));
        Assert.Equal(["-p bluetooth", "-p bluetooth -d A1", "-p bluetooth_le -d B2 -x"], _programs.Select(program => program.Arguments));
        Assert.Equal([true, true, false], _programs.Select(program => program.WasToldToEnd));
    }

    [Fact]
    public void A_dive_computer_without_a_device_list_is_asked_for_its_values()
    {
        Connect();
        // The refused DEVICELIST makes the connector ask for three values one by one. Two answers
        // are characters in hexadecimal: 31-32-33 becomes the serial number 123, and the last
        // becomes "v44 Loopbus", of which the firmware type keeps Loopbus. The hardware type 08-08
        // stays as it comes.
        Program.Answer = command => command switch
        {
            RDBICommand { DataID: 0x8010 } => ["[Info #521] 31-32-33"],
            RDBICommand { DataID: 0x8050 } => ["[Info #521] 08-08"],
            RDBICommand => ["[Info #521] 76-34-34-20-4C-6F-6F-70-62-75-73"],
            _ => ["[Error #50] No answer."],
        };
        _connector.SendCommand(ConnectorCommand.DeviceList(128));
        _loop.PumpUntil(() => _told.Count == 1);
        Assert.Equal([$"Quillet 123 08-08 v44 Loopbus Loopbus {PlayedProgram.Id}"], _told);
        Assert.Equal(["DEVICELIST 80", "RDBI 80 8010", "RDBI 80 8050", "RDBI 80 8011"], Program.Heard);
    }

    /// <summary>What comes of a command, the program's answers to it, and whether the connection stays.</summary>
    [Theory]
    [InlineData("DEVICELIST 80", "[Info #405] 2, 7, 5 Tank, v1, DF=0 0 0, UL=0 0 0 HT=xx-xx LANG=xx|[Info #410] End.", "error 425|failed DEVICELIST|gone")]
    [InlineData("DEVICELIST 80", "", "error 425|failed RDBI|gone")]
    [InlineData("RDBI 80 9030", "", "failed RDBI")]
    [InlineData("RDBI 80 9030", "[Info #511] Late.|[Info #521] 66-5B 0D", "done RDBI 66-5B0D")]
    [InlineData("WDBI 80 9076 00", "[Error #516] No.", "failed WDBI")]
    [InlineData("UPLOAD 80 E0000000 600 x", "[receive] 512/1536|[Info #205] Done.", "Receive 512/1536|page|done UPLOAD")]
    [InlineData("UPLOAD 80 E0000000 600 x", "", "error 275|failed UPLOAD|gone")]
    [InlineData("DOWNLOAD 1 8000000 x", "[send] 9/10|[Error #365] CRC.", "Send 9/10|error 365|failed DOWNLOAD|gone")]
    public void Each_command_ends_once(string command, string answers, string told)
    {
        Connect();
        Program.Answer = _ => answers.Split('|', StringSplitOptions.RemoveEmptyEntries);
        // In this state a finished UPLOAD is told as a page before it is told as done.
        _connector.State = ConnectorTransferState.BuildManifest;
        _connector.SendCommand(ConnectorCommand.Parse(command));
        // A DEVICELIST that gets no answer goes over to RDBI, so it is RDBI that fails in the end.
        // One that is answered and still fails does so under its own name.
        var expected = told.Split('|');
        // Silence ends by the connector's own time limits, so longer pauses are allowed when there
        // are no answers.
        _loop.PumpUntil(() => _told.Count >= expected.Length, longestPause: TimeSpan.FromSeconds(answers.Length == 0 ? 30 : 1));
        _loop.Advance(TimeSpan.FromSeconds(60));
        Assert.Equal(expected, _told);
        // A failed RDBI or WDBI sent by itself leaves the connection up, while the other failures
        // here end it.
        Assert.Equal(told.EndsWith("gone", StringComparison.Ordinal), Program.WasToldToEnd);
    }

    [Fact]
    public void A_row_of_logs_goes_on_behind_one_that_fails_and_ends_once()
    {
        Connect();
        Program.Answer = command => command is UploadCompressedCommand { FilePath: "b" } ? ["[Error #255] No."] : ["[Info #205] Done."];
        // The format that is told goes with the address: 80000000 gives 2, C0001000 gives 1 and
        // B0001000 gives 3.
        foreach (var (address, path) in new[] { ("80000000", "a"), ("80002000", "b"), ("C0001000", "c"), ("B0001000", "d") })
            _connector.QueueCommand(ConnectorCommand.UploadCompressed(address, "600", path, "10", 1));
        _connector.BeginUploadCommandQueue();
        _loop.PumpUntil(() => _told.Contains("all logs"));
        // The failed b gives no log, yet c and d follow, and the row ends after the last.
        Assert.Equal(
            ["log a 2", "done UPLOADCOMPRESSED", "failed UPLOADCOMPRESSED", "log c 1", "done UPLOADCOMPRESSED", "log d 3", "done UPLOADCOMPRESSED", "all logs"],
            _told);
    }

    /// <summary>
    /// The wait is there because the program need not have started when the call returns. The count
    /// of one makes this fit only for the first attempt of a test.
    /// </summary>
    private void Begin(bool isSearch)
    {
        if (isSearch) _connector.ScanAndConnect();
        else _connector.ConnectTo("A1", CONNECTION_PROTOCOL.BLUETOOTH_LOW_ENERGY);
        _loop.PumpUntil(() => _programs.Count == 1);
    }

    private void Connect()
    {
        Begin(isSearch: false);
        Program.Connect();
        _loop.PumpUntil(() => _told.Contains("connected"));
        // Drops what the connecting told, so that a test compares just what comes of its commands.
        _told.Clear();
    }
}
