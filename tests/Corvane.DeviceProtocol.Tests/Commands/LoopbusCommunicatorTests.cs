/*
 * Checks how a communicator turns commands into request bytes and replies into values, against a
 * scripted link instead of a dive computer. A test sets the link's Answer, a function from a
 * request to the replies it causes, then runs a command and looks at the result and at the
 * recorded Requests. A positive reply starts with the request's first byte plus 0x40 and mostly
 * repeats the identifier; a refusal is 7F, the refused service and a reason. Read wraps this up
 * for commands that ask for one value.
 */
using System.Globalization;
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public class LoopbusCommunicatorTests
{
    private readonly ScriptedLink _link = new();

    /// <summary>
    /// Each use creates a new communicator on the same link, so nothing is remembered from one call
    /// to the next except what the link has recorded.
    /// </summary>
    private LoopbusCommunicator Communicator => new(_link, null, SetTimeStyle.HessikV7, 1);

    [Fact]
    public async Task Values_are_what_the_bytes_mean()
    {
        // One character per byte: 30 41 31 FF gives 0, A, 1 and ÿ, so bytes above 7F are kept
        // rather than replaced.
        Assert.Equal("0A1ÿ", (await Read("304131FF", dc => dc.GetSerialNumberAsync())).Data);
        Assert.Equal("02-0A", (await Read("020A", dc => dc.GetFWIDCodeAsync())).Data);
        Assert.Equal(200, (await Read("C8", dc => dc.GetOemAsync())).Data);
        // The number may come in one byte or in two, high byte first.
        Assert.Equal(3, (await Read("0003", dc => dc.GetOemAsync())).Data);
        Assert.False((await Read("5A", dc => dc.GetAIEnabledAsync())).Data);
        // Zero means enabled here, the reverse of what one would expect.
        Assert.True((await Read("00", dc => dc.GetAIEnabledAsync())).Data);
        Assert.Equal(LogSupportedFormat.BrennicLike, (await Read("0190", dc => dc.GetLogFormatTypeAsync())).Data);
        Assert.Equal(LogSupportedFormat.Brennic, (await Read("01DD", dc => dc.GetLogFormatTypeAsync())).Data);
        // The first byte is the kind and the next four are the address; a reply without an address
        // gives 0.
        Assert.Equal(new(LogSupportKind.Compressed, 0x80000000), (await Read("0180000000", dc => dc.QueryLogUploadSupport())).Data);
        Assert.Equal(new(LogSupportKind.Uncompressed, 0), (await Read("02", dc => dc.QueryLogUploadSupport())).Data);
    }

    /// <summary>
    /// The digits after the V have to form a whole number, in either case of the letter; 5.1 does
    /// not and gives -1.
    /// </summary>
    [Theory]
    [InlineData("V92 Full", 92)]
    [InlineData("v58", 58)]
    [InlineData("V5.1 Full", -1)]
    public async Task A_firmware_version_is_a_number(string text, int version)
        => Assert.Equal(version, (await Read(Convert.ToHexString(System.Text.Encoding.ASCII.GetBytes(text)), dc => dc.GetCurrentFirmwareVersionAsync())).Data);

    [Fact]
    public async Task Replies_that_are_too_short_are_failures()
    {
        Assert.Equal(5, (await Read("5639", dc => dc.GetCurrentFirmwareVersionStringAsync())).ErrorCode);
        Assert.Equal(5, (await Read("01", dc => dc.GetLogFormatTypeAsync())).ErrorCode);
    }

    [Fact]
    public async Task The_second_half_of_the_model_number_is_read_only_after_the_first()
    {
        // The reply is \"A\" for the identifier that ends in 5E and \"B\" for the other, so \"AB\"
        // proves the order in which the halves are joined.
        _link.Answer = request => [[0x62, .. request[1..], request[2] == 0x5E ? (byte)'A' : (byte)'B']];
        Assert.Equal("AB", (await Communicator.GetModelNumberAsciiAsync()).Data);
        _link.Requests.Clear();
        _link.Answer = _ => [[0x7F, 0x22, 0x31]];
        var refused = await Communicator.GetModelNumberAsciiAsync();
        // One request shows that the refusal of the first half kept the second from being asked
        // for.
        Assert.Equal((1, "RDBI not supported", 1), (refused.ErrorCode, refused.ErrorMessage, _link.Requests.Count));
    }

    [Fact]
    public async Task The_start_up_text_has_two_lines_of_22_characters()
    {
        _link.Answer = request => [[0x6E, .. request[1..3]]];
        Assert.True((await Communicator.SendUpdateStartupTextAsync("Zoë", new string('x', 30))).Data);
        // Each line fills exactly 22 bytes: \"Zoë\" takes three, with ë as the single byte EB, and
        // 19 zeros follow, while the 30 x are cut to 22.
        Assert.Equal([0x2E, 0x90, 0x10, (byte)'Z', (byte)'o', 0xEB, .. new byte[19], .. Enumerable.Repeat((byte)'x', 22)], _link.Requests[0]);

        Assert.False((await Communicator.SendUpdateStartupTextAsync("", "潜水")).Success);
        // The count is still one, so text that does not fit one byte per character is turned down
        // before anything is sent.
        Assert.Single(_link.Requests);
    }

    [Fact]
    public async Task A_refused_change_says_so()
    {
        _link.Answer = _ => [[0x7F, 0x2E, 0x31]];
        var refused = await Communicator.SendSpeedBoostAsync();
        Assert.Equal((false, 1, "Negative Response from dive computer. 2E:31"), (refused.Success, refused.ErrorCode, refused.ErrorMessage));
    }

    /// <summary>
    /// 9030 takes local time as if it were UTC: midnight of 2024-01-01 is 65920080. The other form
    /// writes UTC to 9031, the offset in minutes to 9032 and summer time to 9033. Kathmandu gives
    /// 0x159 = 345 minutes, and 6591AFA4 is 20,700 seconds before that midnight. In summer the
    /// offset leaves out one hour: Lord Howe, 11 hours ahead, gives 0x258 = 600 and 1.
    /// </summary>
    [Theory]
    [InlineData("Asia/Kathmandu", 6, "2024-01-01", "9031 6591AFA4,9032 00000159,9033 00000000")]
    [InlineData("Europe/Paris", 6, "2024-07-01", "9031 6681D560,9032 0000003C,9033 00000001")]
    [InlineData("Asia/Yangon", 6, "2024-01-01", "9030 65920080")]
    [InlineData("Asia/Yangon", 7, "2024-01-01", "9031 6591A518,9032 00000186,9033 00000000")]
    [InlineData("America/St_Johns", 7, "2024-01-01", "9031 659231B8,9032 FFFFFF2E,9033 00000000")]
    [InlineData("America/St_Johns", 7, "2024-07-01", "9030 6681F180")]
    [InlineData("Australia/Lord_Howe", 7, "2024-01-01", "9031 659165D0,9032 00000258,9033 00000001")]
    [InlineData("Africa/Casablanca", 7, "2024-01-01", "9031 6591F270,9032 0000003C,9033 00000000")]
    [InlineData("Europe/Paris", 7, "2024-10-27T00:30Z", "9031 671D8988,9032 0000003C,9033 00000001")]
    [InlineData("Europe/Paris", 7, "2024-10-27T01:30Z", "9031 671D9798,9032 0000003C,9033 00000000")]
    [InlineData("Africa/Abidjan", 7, "2024-01-01", "9030 65920080")]
    [InlineData("Asia/Kathmandu", 5, "2024-01-01", "9030 65920080")]
    public async Task The_clock_is_set_with_its_zone_if_the_firmware_knows_that(string zone, int firmware, string time, string written)
    {
        // The zone has to be in place before the time is parsed, because Parse turns a time with Z
        // into a local one. The two October times are both 02:30 in Paris, and only the summer
        // time flag and UTC tell them apart.
        using var _ = new LocalTimeZone(zone);
        _link.Answer = request => [[0x6E, .. request[1..3]]];
        using var communicator = DiveComputerCommunicatorFactory.CreateDeviceCommunicator("Lorrin", _link, firmware);
        Assert.True((await communicator.SendSetTimeAsync(DateTime.Parse(time, CultureInfo.InvariantCulture))).Data);
        Assert.Equal(written, string.Join(',', _link.Requests.Select(request => $"{Convert.ToHexString(request[1..3])} {Convert.ToHexString(request[3..])}")));
    }

    [Fact]
    public async Task A_clock_that_took_only_half_is_not_set()
    {
        using var _ = new LocalTimeZone("Europe/Paris");
        // The first two of the three writes are refused and only 9033 is accepted. All three are
        // sent, and the success of the last must not hide the earlier refusals.
        _link.Answer = request => [request[2] == 0x33 ? [0x6E, .. request[1..3]] : [0x7F, 0x2E, request[2]]];
        var result = await Communicator.SendSetTimeAsync(new DateTime(2024, 1, 1));
        Assert.Equal((false, "Negative Response from dive computer. 2E:31", 3), (result.Success, result.ErrorMessage, _link.Requests.Count));
    }

    [Fact]
    public async Task A_log_comes_in_the_form_that_the_dive_computer_supports()
    {
        // Pairs the computer's answer about log support with the format byte of the request that
        // follows: only 1 asks for compressed data, and an unknown 0 is treated like 2.
        foreach (var (support, format) in new[] { (1, 0x10), (2, 0), (0, 0) })
        {
            _link.Requests.Clear();
            _link.Answer = request => request[0] == 0x22 ? [[0x62, .. request[1..], (byte)support]] : [[0x7F, request[0], 0x31]];
            var refused = await Communicator.GetSelectiveDiagnosticLogAsync(0, 0x40);
            Assert.Equal((DeviceResponseCodes.OUT_OF_RANGE, format), (refused.ErrorCode, _link.Requests[1][1]));
            // Address 0 goes out as B0000000 and size 0x40 as 0140, so neither is sent just as it
            // was passed in.
            Assert.Equal("24B00000000140", Convert.ToHexString(_link.Requests[1][2..]));
        }
    }

    [Fact]
    public async Task A_transfer_that_the_dive_computer_breaks_off_gives_nothing()
    {
        // The transfer is opened normally and refused at its first block, with 0x31 = 49. The log
        // read passes that number on, while list, firmware and picture each report a code of their
        // own.
        _link.Answer = request => request[0] == 0x36 ? [[0x7F, 0x36, 0x31]] : [[(byte)(request[0] + 0x40), 0x10, 0xFF]];
        var log = await Communicator.GetSelectiveBrennicLogAsync(0x10, 0x200);
        Assert.Equal((false, 49, "NEGATIVE_RESPONSE_CODE_49"), (log.Success, log.ErrorCode, log.ErrorMessage));
        Assert.Equal((false, 1), ((await Communicator.GetManifestAsync()).Success, (await Communicator.GetManifestAsync()).ErrorCode));
        Assert.Equal((false, 35), ((await Communicator.SendFirmwareUpdateAsync([1])).Success, (await Communicator.SendFirmwareUpdateAsync([1])).ErrorCode));
        Assert.Equal(33, (await Communicator.SendStartupImageAsync([1])).ErrorCode);
    }

    [Fact]
    public async Task The_farewell_waits_for_no_reply()
    {
        Assert.True((await Communicator.SendGracefulDisconnectAsync()).Data);
        // No recorded timeout means that no reply was waited for, which matters because the
        // computer may be gone before it could answer.
        Assert.Empty(_link.Timeouts);
        Assert.Equal([0x2E, 0x90, 0x20, 1], _link.Requests[0]);
    }

    private Task<DeviceResponse<T>> Read<T>(string data, Func<LoopbusCommunicator, Task<DeviceResponse<T>>> command)
    {
        // Puts the data behind the echoed identifier, so the same helper serves any command that
        // reads a single value.
        _link.Answer = request => [[0x62, .. request[1..], .. Convert.FromHexString(data)]];
        return command(Communicator);
    }
}
