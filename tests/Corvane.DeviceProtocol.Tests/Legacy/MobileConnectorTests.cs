/*
 * Drives a MobileConnector over a ScriptedConnection and checks both sides of it: the bytes of its
 * requests, and the status lines, command ends and events it tells, gathered in one list. The
 * constructor subscribes and connects, so a test starts with an open link. A test then scripts the
 * replies, sends commands and pumps the main loop until an expected entry appears. Time stands in
 * the loop too, so silence is played by advancing its clock. PlayMemory and PlayBus script the two
 * longer exchanges, reading memory and listing the devices on the bus.
 */
using System.Text;
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public sealed class MobileConnectorTests : IDisposable
{
    /// <summary>
    /// Requests to this id carry 80 as the second byte of their frame.
    /// </summary>
    private const int Gateway = ConnectorCommand.GATEWAY_DEVICE_ID;

    private readonly PumpedMainLoop _loop = new();
    private readonly TemporaryFolder _folder = new();
    private readonly ScriptedConnection _connection = new();
    private readonly MobileConnector _connector;

    /// <summary>What the connector told, in order: numbered lines, ends of commands, events.</summary>
    private readonly List<string> _told = [];

    public MobileConnectorTests()
    {
        _connector = new(new Mobile.LegacyTransport(_connection), _connection);
        _connector.Info += status => _told.Add($"{status.Code},{status.Text}");
        _connector.Error += status => _told.Add($"error {status.Code},{status.Text}");
        // Trimming lets an end without a response read as "done WDBI", with no space behind it.
        _connector.CommandComplete += end => _told.Add($"{(end.Succeeded ? "done" : "failed")} {end.CommandLine.Command} {end.Response}".TrimEnd());
        _connector.OnDiveLogDownloadComplete += log => _told.Add($"log {Path.GetFileName(log.filename)} {log.LogFormat}");
        _connector.OnDiveLogsDownloadComplete += () => _told.Add("all logs");
        _connector.OnBuildingManifest += () => _told.Add("page");
        _connector.OnFirmwareUploadComplete += () => _told.Add("firmware");
        _connector.DeviceDisconnected += () => _told.Add("gone");
        // Comes after the subscriptions, so nothing told on connecting is missed. The address
        // turns up again in the description of a listed dive computer.
        _connector.ConnectTo("A1", CONNECTION_PROTOCOL.DONT_CARE);
    }

    public void Dispose()
    {
        _loop.Dispose();
        _folder.Dispose();
    }

    /// <summary>
    /// A frame is FF, the device, a length in two bytes, the request and a closing C0. The length
    /// is one more than the request, so three bytes give 04 00. Device 81 goes out as 80. In the
    /// last case C0 and DB are escaped as DB DC and DB DD, and the length still counts them
    /// unescaped.
    /// </summary>
    [Theory]
    [InlineData("22 80 10", 0x01, "FF01040022 8010 C0")]
    [InlineData("22 80 10", 0x81, "FF80040022 8010 C0")]
    [InlineData("2E C0 DB", 0x80, "FF8004002E DBDC DBDD C0")]
    public void A_request_goes_out_in_its_frame(string request, int device, string packet)
    {
        _connector.SendCommand(ConnectorCommand.UDS(request, device));
        Assert.Equal(packet.Replace(" ", "", StringComparison.Ordinal), Convert.ToHexString(Assert.Single(_connection.Packets)));
    }

    [Fact]
    public void A_long_request_has_its_length_in_two_bytes()
    {
        _connector.SendCommand(ConnectorCommand.UDS(string.Join(' ', Enumerable.Repeat("1", 300)), Gateway));
        // 300 bytes and one more are 301, or 012D, sent with the low byte first.
        Assert.Equal([0xFF, 0x80, 0x2D, 0x01], _connection.Packets[0][..4]);
    }

    [Fact]
    public void Commands_take_turns_and_each_end_names_its_own()
    {
        _connector.SendCommand(ConnectorCommand.ReadSerialNumber(Gateway));
        _connector.SendCommand(ConnectorCommand.CheckSpeedBoostSupported(Gateway));
        _connector.SendCommand(ConnectorCommand.RDBI(0x9030, Gateway));
        // The other two wait in line until the first has ended.
        Assert.Single(_connection.Requests);

        // What answers something else is skipped.
        foreach (var late in new byte[][] { [0x62, 0x90, 0x30, 7], [0x76, 1, 2], [0x7F, 0x2E, 0x31] }) _connection.Say(late);
        _connection.Say(0x62, 0x80, 0x10, 0x41, 0x42);
        Expect("done RDBI 41-42");
        // The same refusal that was skipped above now counts, because the write is the command in
        // progress.
        _connection.Say(0x7F, 0x2E, 0x31);
        Expect("failed WDBI");
        // The third request must be out before the clock moves, or the silence would not be its
        // own.
        _loop.PumpUntil(() => _connection.Requests.Count == 3);
        _loop.Advance(TimeSpan.FromSeconds(10));
        Expect("failed RDBI");
        Assert.Equal(
            [
                "520,RDBI message sent.", "521,41-42", "done RDBI 41-42",
                "510,WDBI message sent.", "error 515,WDBI message error.", "failed WDBI",
                "520,RDBI message sent.", "error 525,RDBI message error.", "failed RDBI",
            ],
            _told);
    }

    /// <summary>
    /// The upload is never answered here, so an ordinary command would have to wait behind it. The
    /// exit command goes out at once and is done without a reply. The upload it breaks off ends as
    /// failed, but without the usual error line.
    /// </summary>
    [Fact]
    public void The_farewell_waits_for_nobody_and_what_it_breaks_off_ends_without_a_word()
    {
        _connector.SendCommand(ConnectorCommand.Upload("E0000000", "600", _folder.File("page"), Gateway));
        _connector.SendCommand(ConnectorCommand.GracefulExit(Gateway));
        Assert.Equal([0x2E, 0x90, 0x20, 0], _connection.Requests[1]);
        _connector.Disconnect();
        Expect("gone");
        Assert.Equal(["200,Downloading from dive computer...", "510,WDBI message sent.", "done WDBI", "failed UPLOAD", "gone"], _told);

        _told.Clear();
        // Without a link a command fails on the spot, with no status line and without the loop
        // being pumped.
        _connector.SendCommand(ConnectorCommand.ReadTime(1));
        Assert.Equal(["failed RDBI"], _told);
    }

    /// <summary>
    /// Bytes are hex numbers parted by spaces, so a comma is wrong, 100 is more than one byte
    /// holds, and an empty text has nothing to write.
    /// </summary>
    [Theory]
    [InlineData("0A,1B")]
    [InlineData("100")]
    [InlineData("")]
    public void Bytes_that_are_none_fail_before_anything_is_sent(string bytes)
    {
        _connector.SendCommand(ConnectorCommand.WDBI(0x9010, bytes, Gateway));
        Assert.Equal(["error 55,Command format not recognized.", "failed WDBI"], _told);
        Assert.Empty(_connection.Requests);
    }

    [Fact]
    public void A_reply_may_be_cut_anywhere_and_the_next_may_follow_at_once()
    {
        var first = ScriptedConnection.Pack(0x62, 0x80, 0x10, 0xC0, 0xDB);
        _connector.SendCommand(ConnectorCommand.ReadSerialNumber(Gateway));
        _connector.SendCommand(ConnectorCommand.ReadTime(Gateway));
        // The first DB opens the escape DB DC that stands for C0. Cutting right behind it splits
        // the pair, which the decoder has to carry over to the next notification.
        var cut = Array.IndexOf(first, (byte)0xDB) + 1;
        _connection.Hear(first[..cut]);
        // The second reply arrives together with the end of the first, so it must be held against
        // the second command and not be skipped as one that answers something else.
        _connection.Hear([.. first[cut..], .. ScriptedConnection.Pack(0x62, 0x90, 0x30, 1)]);
        Expect("done RDBI 01");
        Assert.Contains("done RDBI C0-DB", _told);
    }

    [Fact]
    public void Memory_comes_in_counted_blocks()
    {
        // 300 blocks, so that the counter starts over.
        var memory = Enumerable.Range(0, 3_000).Select(i => (byte)i).ToArray();
        _connection.Answer = PlayMemory(memory, block: 10);
        var progress = new List<LegacyTransferProgress>();
        _connector.TransferProgress += progress.Add;
        // The state counts at the moment of sending. It is set back before the transfer has ended,
        // and "page" is told all the same.
        _connector.State = ConnectorTransferState.DiagnosticsManifestTransfer;
        _connector.SendCommand(ConnectorCommand.Upload("E0000000", "BB8", _folder.File("new folder", "page"), Gateway));
        _connector.State = ConnectorTransferState.Default;
        Expect("done UPLOAD");
        Assert.Equal(["200,Downloading from dive computer...", "page", "205,Download from dive computer complete.", "done UPLOAD"], _told);
        // The folder did not exist before, so the transfer has to create it.
        Assert.Equal(memory, File.ReadAllBytes(_folder.File("new folder", "page")));
        // After 35 and 00 comes 24: two bytes of size and four of address. The address follows
        // first, then 0BB8, which is 3000.
        Assert.Equal("350024E00000000BB8", Convert.ToHexString(_connection.Requests[0]));
        // Request 0 opens the transfer, so request n asks for block n, counted from 1. The counter
        // is one byte and goes from 255 to 0, not back to 1.
        Assert.Equal([255, 0, 1], _connection.Requests[255..258].Select(request => (int)request[1]));
        Assert.Equal(new(TransferDirection.Receive, 3_000, 3_000), progress[^1]);
    }

    [Fact]
    public void A_compressed_log_ends_with_a_zero_and_fills_its_file_with_more()
    {
        // The blocks are 1 2 3, 4 5 0 and 7 8. The zero in the second ends the log, so 7 and 8 do
        // not reach the file, and zeros fill it to the A, or ten, bytes asked for.
        _connection.Answer = PlayMemory([1, 2, 3, 4, 5, 0, 7, 8], block: 3);
        _connector.State = ConnectorTransferState.LegacyLogTransfer;
        _connector.SendCommand(ConnectorCommand.UploadCompressed("DD000000", "A", _folder.File("log"), "10", 1));
        Expect("done UPLOADCOMPRESSED");
        Assert.Contains("log log 0", _told);
        Assert.Equal([1, 2, 3, 4, 5, 0, 0, 0, 0, 0], File.ReadAllBytes(_folder.File("log")));
    }

    [Fact]
    public void A_dive_computer_that_sends_only_empty_blocks_is_given_up()
    {
        // The counter is right in these replies and none comes late, so neither check would stop
        // the transfer. Only noticing that no bytes arrive keeps it from asking forever.
        _connection.Answer = request => request[0] switch { 0x35 => [[0x75, 0x10, 8]], 0x36 => [[0x76, request[1]]], _ => [] };
        _connector.SendCommand(ConnectorCommand.Upload("E0000000", "5", _folder.File("page"), Gateway));
        Expect("failed UPLOAD");
    }

    /// <summary>
    /// Five bytes are wanted, in messages of at most eight. The first block has counter 2 where 1
    /// is due and is refused with 73. The second brings six bytes, more than are still wanted, and
    /// gets 71. The third is longer than the announced eight and gets 24.
    /// </summary>
    [Theory]
    [InlineData("7602AAAA", "7F7673")]
    [InlineData("7601AAAAAAAAAAAA", "7F7671")]
    [InlineData("7601AAAAAAAAAAAAAAAAAAAA", "7F7624")]
    public void The_dive_computer_hears_which_block_was_wrong(string block, string refusal)
    {
        _connection.Answer = request => request[0] switch { 0x35 => [[0x75, 0x10, 8]], 0x36 => [Convert.FromHexString(block)], _ => [] };
        _connector.SendCommand(ConnectorCommand.Upload("E0000000", "5", _folder.File("page"), Gateway));
        Expect("failed UPLOAD");
        Assert.Contains("error 255,Download from dive computer failed.", _told);
        Assert.Equal(refusal, Convert.ToHexString(_connection.Requests[^1]));
        // A failed transfer must not leave a file that could pass for a whole one.
        Assert.False(File.Exists(_folder.File("page")));
    }

    /// <summary>
    /// The first size is close to 4 GB. In the second case the message length of 2 is used up by
    /// the reply code and the counter, which leaves no room for data.
    /// </summary>
    [Theory]
    [InlineData("FFFFFFFF", 100)]
    [InlineData("600", 2)]
    public void Sizes_that_make_no_sense_fail(string size, byte block)
    {
        _connection.Answer = _ => [[0x75, 0x10, block]];
        _connector.SendCommand(ConnectorCommand.Upload("E0000000", size, _folder.File("page"), Gateway));
        Expect("failed UPLOAD");
    }

    /// <summary>
    /// The byte behind 77 is the verdict: 00 accepts, 01 and 02 have error lines of their own. A
    /// missing verdict or a refusal ends in the general error.
    /// </summary>
    [Theory]
    [InlineData("7700", "310,Send to dive computer complete.", "done DOWNLOAD")]
    [InlineData("7701", "error 365,Send data failed CRC check.", "failed DOWNLOAD")]
    [InlineData("7702", "error 375,Send data version rejected by dive computer.", "failed DOWNLOAD")]
    [InlineData("77", "error 350,Send to dive computer failed.", "failed DOWNLOAD")]
    [InlineData("7F3772", "error 350,Send to dive computer failed.", "failed DOWNLOAD")]
    public void The_dive_computer_judges_what_it_was_sent(string verdict, string line, string end)
    {
        var file = _folder.File("firmware");
        File.WriteAllBytes(file, [.. Enumerable.Range(0, 1_000).Select(i => (byte)i)]);
        _connection.Answer = request => request[0] switch
        {
            0x34 => [[0x74, 0x20, 0, 130]],
            0x36 => [[0x76, request[1]]],
            _ => [Convert.FromHexString(verdict)],
        };
        _connector.SendCommand(ConnectorCommand.Download("8000000", file, 1));
        Expect(end);
        // The status line stands right before the end of the command, so on success the firmware
        // event has been told before both.
        Assert.Equal(line, _told[^2]);
        Assert.Equal(end.StartsWith("done", StringComparison.Ordinal), _told.Contains("firmware"));
        // 1000 bytes make seven pieces of 128 and one of 104, each two longer when sent. The first
        // and last requests open and close the transfer and are left out.
        Assert.Equal([.. Enumerable.Repeat(130, 7), 106], _connection.Requests[1..^1].Select(request => request.Length));
    }

    [Fact]
    public void The_dive_computer_is_found_behind_other_devices_on_its_bus()
    {
        DiveComputer? found = null;
        _connector.OnDeviceListReceived += device => found = device;
        // Must be set before the list is asked for, as it appears in the description as [Classic].
        _connection.BluetoothState = ConnectionState.ConnectedClassic;
        _connection.Answer = PlayBus(id => id == 5 ? "Sensor" : "Brennic\0");
        _connector.SendCommand(ConnectorCommand.DeviceList(Gateway));
        _loop.PumpUntil(() => found is not null);
        _loop.PumpAll();
        Assert.Equal(
            [
                "400,Listing Loopbus devices...",
                "405,5, 12C7D, 5 Sensor, v06, DF=1 8000000 100000, UL=1 DD000000 20080 HT=xx-xx LANG=12",
                "405,1, 12C7D, 5 Brennic\0, v06, DF=1 8000000 100000, UL=1 DD000000 20080 HT=xx-xx LANG=12",
                "410,End of device list.",
            ],
            _told);
        // The line told above keeps the zero character of the name and HT=xx-xx. The computer read
        // from it has dropped the one and filled in the other.
        Assert.Equal("Id: 1, 12C7D, 5 Brennic, v06, DF=1 8000000 100000, UL=1 DD000000 20080 HT=02-02 LANG=12 [A1] [Classic] ||", found!.ToString());
        // The ids are all kept, although no line is told for 128.
        Assert.Equal([5, 1, 128], _connector.DeviceList.Select(device => device.Id));
    }

    /// <summary>
    /// The first bus lists only device 5, a sensor, and the second refuses to list. Both end with
    /// the same error, while silence has one of its own.
    /// </summary>
    [Theory]
    [InlineData("628000 05", "425,Could not retrive device list.")]
    [InlineData("7F2231", "425,Could not retrive device list.")]
    [InlineData("", "50,The dive computer doesn't answer.")]
    public void A_bus_without_a_dive_computer_ends_the_list(string bus, string error)
    {
        var answer = PlayBus(_ => "Sensor");
        // Only the question for the list is answered from the test data. Later ones, such as that
        // for a name, go to the usual bus.
        _connection.Answer = request => request is [_, 0x80, 0] ? bus.Length == 0 ? [] : [Convert.FromHexString(bus.Replace(" ", "", StringComparison.Ordinal))] : answer(request);
        _connector.SendCommand(ConnectorCommand.DeviceList(Gateway));
        if (bus.Length == 0)
        {
            _loop.Advance(TimeSpan.FromSeconds(10));
            // Silence makes the connector ask a second time. That request must be out before the
            // clock moves again, since it has its own time to wait.
            _loop.PumpUntil(() => _connection.Requests.Count == 2);
            _loop.Advance(TimeSpan.FromSeconds(10));
        }

        Expect("failed DEVICELIST");
        Assert.Equal("error " + error, _told[^2]);
    }

    [Fact]
    public void A_dive_computer_that_misses_the_first_question_is_known_all_the_same()
    {
        var answer = PlayBus(_ => "Talvin");
        // A request is recorded before its answer is asked for, so the count is already 1 for the
        // first question, which alone goes unanswered.
        _connection.Answer = request => _connection.Requests.Count == 1 ? [] : answer(request);
        var found = new List<DiveComputer>();
        _connector.OnDeviceListReceived += found.Add;
        _connector.SendCommand(ConnectorCommand.DeviceList(Gateway));
        _loop.Advance(TimeSpan.FromSeconds(10));
        _loop.PumpUntil(() => found.Count > 0);
        Assert.Equal("Talvin", Assert.Single(found).Description.TrimEnd('\0'));
    }

    [Fact]
    public void A_log_that_fails_does_not_end_the_queue()
    {
        var memory = PlayMemory([1, 2, 0], block: 3);
        // The fourth byte of the opening request is the first of the address, so only the log at
        // B0001000 is refused.
        _connection.Answer = request => request is [0x35, _, _, 0xB0, ..] ? [[0x7F, 0x35, 0x31]] : memory(request);
        foreach (var address in new[] { "80001000", "B0001000", "C0001000" }) _connector.QueueCommand(ConnectorCommand.UploadCompressed(address, "3", _folder.File(address), "10", 1));
        _connector.BeginUploadCommandQueue();
        // A second start while the queue is running must change nothing; the list below has every
        // log and "all logs" just once.
        _connector.BeginUploadCommandQueue();
        Expect("all logs");
        Assert.Equal(
            ["log 80001000 2", "done UPLOADCOMPRESSED", "failed UPLOADCOMPRESSED", "log C0001000 1", "done UPLOADCOMPRESSED", "all logs"],
            _told.Where(line => !char.IsDigit(line[0])));
    }

    [Fact]
    public void A_lost_link_ends_the_queue_once()
    {
        for (var dive = 1; dive <= 3; dive++) _connector.QueueCommand(ConnectorCommand.UploadCompressed("80001000", "3", _folder.File("log"), "10", 1));
        _connector.BeginUploadCommandQueue();
        // Nothing is answered, so the first log is still under way and two are waiting. Only the
        // first tells a failure; the others are dropped without an end of their own.
        _connection.Disconnect();
        Expect("gone");
        Assert.Equal(["failed UPLOADCOMPRESSED", "all logs", "gone"], _told.Where(line => !char.IsDigit(line[0])));

        // The next connection begins with nothing left of it.
        _told.Clear();
        _connector.ConnectTo("A1", CONNECTION_PROTOCOL.DONT_CARE);
        // An empty queue is finished at once, so a log left over from the lost link would show up
        // here instead.
        _connector.BeginUploadCommandQueue();
        Assert.Equal(["all logs"], _told);
    }

    private static Func<byte[], byte[][]> PlayMemory(byte[] memory, int block)
    {
        // Kept between requests, so one script serves a whole transfer, and an opening request
        // sets it back for the next. Past the end of the memory, blocks are empty.
        var position = 0;
        return request =>
        {
            switch (request[0])
            {
                case 0x35:
                    position = 0;
                    // The announced length counts the reply code and the counter as well as the
                    // data.
                    return [[0x75, 0x10, (byte)(block + 2)]];
                case 0x36:
                    var next = memory.Skip(position).Take(block).ToArray();
                    position += next.Length;
                    return [[0x76, request[1], .. next]];
                default:
                    return [[0x77]];
            }
        };
    }

    /// <summary>Devices 5, 1 and 128, which refuse to tell their firmware id.</summary>
    private static Func<byte[], byte[][]> PlayBus(Func<int, string> name) => request =>
    {
        // The two bytes behind the request code form the identifier. Values are hex without the
        // reply head: 050180 is the list of ids, 0C appears in the device line as LANG=12, and for
        // names the low byte is the device id. An empty value becomes a refusal below.
        var value = (request[1] << 8 | request[2]) switch
        {
            0x8000 => "050180",
            0x8010 => Text("12C7D"),
            0x8011 => Text("v06"),
            0x8012 => "0C",
            0x8020 => "010800000000100000",
            0x8021 => "01DD00000000020080",
            > 0x8100 => "05" + Text(name(request[2])),
            _ => "",
        };
        return [value.Length == 0 ? [0x7F, 0x22, 0x31] : [0x62, request[1], request[2], .. Convert.FromHexString(value)]];

        static string Text(string text) => Convert.ToHexString(Encoding.ASCII.GetBytes(text));
    };

    /// <summary>
    /// Looks through all that was told so far, so an entry already there ends the wait at once.
    /// </summary>
    private void Expect(string told) => _loop.PumpUntil(() => _told.Contains(told));
}
