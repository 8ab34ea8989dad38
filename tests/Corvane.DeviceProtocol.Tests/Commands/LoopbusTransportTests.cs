/*
 * Checks the layer that sends one request and waits for the reply that belongs to it, and the
 * block transfers built on that. The scripted link answers requests through Answer or speaks
 * unasked through Say, and it records requests and the timeout of each wait. In a transfer, 34 or
 * 35 opens it, numbered 36 requests carry the blocks and 37 closes it. DownloadAsync sends data to
 * the computer and UploadAsync fetches it. The loop's clock stands still unless a test moves it,
 * so waits can be checked to the millisecond.
 */
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public sealed class LoopbusTransportTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly ScriptedLink _link = new();
    private readonly LoopbusTransport _transport;

    public LoopbusTransportTests() => _transport = new(_link, 1);

    public void Dispose() => _loop.Dispose();

    [Fact]
    public void What_comes_too_late_is_not_taken_for_the_next_reply()
    {
        // The first five replies belong to another identifier or another service, refusals
        // included, and have to be passed over. Only the last one repeats 8011, so its 9 is the
        // result.
        _link.Answer = _ => [[0x62, 0x80, 0x10, 1], [0x7F, 0x2E, 0x31], [0x6E, 0x80, 0x11], [0x76, 1, 2], [0x77], [0x62, 0x80, 0x11, 9]];
        Assert.Equal([9], _loop.PumpUntil(_transport.SendRDBIAsync(0x8011)).Response!.DataRecords);
    }

    [Fact]
    public void Late_replies_do_not_prolong_the_wait()
    {
        var read = _transport.SendRDBIAsync(0x8011);
        for (var second = 1; second < 10; second++)
        {
            _loop.Advance(TimeSpan.FromSeconds(1));
            _link.Say(0x62, 0x80, 0x10, 1);
            // Waits until the transport has started its next wait before the clock moves again.
            // Otherwise a second could pass between two waits and the remaining time would come
            // out differently.
            _loop.PumpUntil(() => _link.Timeouts.Count > second);
        }

        // The ten seconds count from the request: nine late replies, one a second, leave 1000
        // milliseconds for the tenth wait.
        Assert.Equal(1000, _link.Timeouts[^1]);
        _loop.Clock.Advance(TimeSpan.FromSeconds(1));
        Assert.Equal((false, 10), Outcome(_loop.PumpUntil(read)));
    }

    /// <summary>
    /// In turn: an identifier without data, a reply of another service (0x50 is the 80 in the
    /// text), a refusal that is one byte too long, and nothing at all. Each has its own code, so
    /// callers can tell them apart.
    /// </summary>
    [Theory]
    [InlineData("628010", 3, "[LoopbusTransport] Error: Read Data By Identifier Response format incorrect.")]
    [InlineData("5001", 4, "[LoopbusTransport] Error: Unexpected ServiceMessage. ReadDataByIdentifierResponse [80]")]
    [InlineData("7F223100", 2, "[LoopbusTransport] Error: NegativeResponseMessage format incorrect.")]
    [InlineData("", 5, "[LoopbusTransport] Error: Loopbus link message format incorrect.")]
    public void A_reply_that_makes_no_sense_is_a_failure(string reply, int code, string message)
    {
        _link.Answer = _ => [Convert.FromHexString(reply)];
        var read = _loop.PumpUntil(_transport.SendRDBIAsync(0x8010));
        Assert.Equal((false, code, message), (read.Success, read.ErrorCode, read.ErrorMessage));
    }

    [Fact]
    public void A_message_without_data_is_a_failure_on_the_first_generation_too()
    {
        var link = new ScriptedLink(ConnectionProtocols.DCCP1) { Answer = _ => [[]] };
        Assert.Equal((false, 5), Outcome(_loop.PumpUntil(new LoopbusTransport(link, 1).SendRDBIAsync(0x8010))));
    }

    [Fact]
    public void A_refusal_is_an_answer()
    {
        _link.Answer = _ => [[0x7F, 0x22, 0x31]];
        var read = _loop.PumpUntil(_transport.SendRDBIAsync(0x8010));
        // At this level a refusal is a successful exchange, so callers have to look at
        // NegativeResponse as well as Success.
        Assert.True(read.Success);
        Assert.Equal(0x31, read.NegativeResponse!.ResponseCode);
    }

    [Fact]
    public void A_dive_computer_takes_data_in_blocks_of_the_length_it_likes()
    {
        var taken = new List<byte>();
        var steps = new List<string>();
        _link.Answer = request =>
        {
            // The length 5 counts the service byte and the block number, which leaves 3 bytes of
            // data in each block.
            if (request[0] == 0x34) return [[0x74, 0x10, 5]];
            // The closing request is a single byte, so the start is capped at the length to keep
            // the range valid.
            taken.AddRange(request[Math.Min(2, request.Length)..]);
            return [[(byte)(request[0] + 0x40), 0xEE]];
        };
        var data = Enumerable.Range(0, 800).Select(value => (byte)value).ToArray();
        var sent = _loop.PumpUntil(_transport.DownloadAsync(
            0, 0x08000000, data, progress => steps.Add($"{progress.Direction} {progress.TransferredBytes}"), (bytes, total) => steps.Add($"{bytes}/{total}")));

        Assert.True(sent is { Success: true, Response: not null });
        Assert.Equal(data, taken);
        Assert.Equal("340024080000000320", Convert.ToHexString(_link.Requests[0]));
        // 800 bytes in threes make 267 blocks, the last with 2 bytes. The number is one byte and
        // wraps: block 255 is followed by 0, and the last is 11.
        Assert.Equal(Enumerable.Range(1, 267).Select(block => (byte)block), _link.Requests[1..^1].Select(request => request[1]));
        Assert.Equal([0x37], _link.Requests[^1]);
        // The total is reported once before the first block, then both callbacks follow each
        // block.
        Assert.Equal(["0/800", "Send 3", "3/800"], steps[..3]);
        Assert.Equal("Send 800", steps[^1]);
        Assert.Equal([25_000, 25_001], _link.Timeouts[..2]);
        Assert.Equal(25_000, _link.Timeouts[^1]);
    }

    /// <summary>
    /// A length of 2 leaves no room for data. A refused opening gives its reason as the code. A
    /// refused block still counts as a success, but with no Response, so callers must check both. A
    /// reply of another service is an error.
    /// </summary>
    [Theory]
    [InlineData("741002", "", false, LinkStatusCode.SEND_SIZE_ERROR)]
    [InlineData("7F3470", "", false, 0x70)]
    [InlineData("741012", "7F3672", true, 0)]
    [InlineData("741012", "50", false, 4)]
    public void Data_that_is_not_taken_ends_the_transfer(string answer, string blockAnswer, bool success, int code)
    {
        _link.Answer = request => [Convert.FromHexString(request[0] == 0x34 ? answer : blockAnswer)];
        var sent = _loop.PumpUntil(_transport.DownloadAsync(0, 0, new byte[100], _ => { }, null));
        Assert.Equal((success, code, null), (sent.Success, sent.ErrorCode, sent.Response));
        // The opening and at most one block: after a failure neither further blocks nor the
        // closing request may follow.
        Assert.True(_link.Requests.Count <= 2);
    }

    [Fact]
    public void What_was_received_is_followed_by_zeros_and_counted()
    {
        _link.Answer = Blocks(_ => Enumerable.Repeat((byte)7, 0x100));
        var given = _loop.PumpUntil(_transport.UploadAsync(0, 0xE0000000, 0x600, _ => { }));
        // The array is longer than what was asked for, so its length says nothing about the data;
        // readers have to cut it at ReceivedLength.
        Assert.Equal((0x1200, 0x600), (given.Response!.Length, given.ReceivedLength));
        Assert.Equal(0x5FF, Array.LastIndexOf(given.Response, (byte)7));
        Assert.Equal(["350024E00000000600", "3601", "3602", "3603", "3604", "3605", "3606", "37"], _link.Requests.Select(Convert.ToHexString));
        Assert.All(_link.Timeouts, timeout => Assert.Equal(10_000, timeout));
    }

    [Fact]
    public void A_compressed_stream_ends_with_a_block_that_ends_in_0_and_may_be_longer_than_announced()
    {
        // Only the last byte of a block counts: the 0 that starts each [0, 1] does not end the
        // stream. 300 blocks of 2 bytes give 600, six times the announced 100.
        _link.Answer = Blocks(block => block < 300 ? [0, 1] : [5, 0]);
        var given = _loop.PumpUntil(_transport.UploadAsync(LoopbusTransport.Compressed, 0x80000000, 100, _ => { }));
        Assert.Equal(600, given.ReceivedLength);
        // Bytes 596 to 599 are the last two blocks, and the 0 after them is padding.
        Assert.Equal([0, 1, 5, 0, 0], given.Response![596..601]);
    }

    /// <summary>
    /// Empty blocks bring no progress, and blocks of 200 ones never show the closing 0. Both have
    /// to end in an error after a few requests instead of running on.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(200)]
    public void A_stream_without_an_end_is_given_up(int blockLength)
    {
        _link.Answer = Blocks(_ => Enumerable.Repeat((byte)1, blockLength));
        var given = _loop.PumpUntil(_transport.UploadAsync(LoopbusTransport.Compressed, 0x80000000, 100, _ => { }));
        Assert.Equal((false, LinkStatusCode.RECEIVE_ERROR), Outcome(given));
        Assert.True(_link.Requests.Count <= 10);
    }

    [Fact]
    public void More_than_a_dive_computer_holds_is_not_even_asked_for()
    {
        // The limit is 64 MiB; one byte more is turned down before a request goes out.
        Assert.Equal((false, DeviceResponseCodes.OUT_OF_RANGE), Outcome(_loop.PumpUntil(_transport.UploadAsync(0, 0, (64 << 20) + 1, _ => { }))));
        Assert.Empty(_link.Requests);
    }

    private static (bool Success, int Code) Outcome(IDeviceResponse response) => (response.Success, response.ErrorCode);

    /// <summary>Gives the blocks of an upload, counted from 1.</summary>
    private static Func<byte[], byte[][]> Blocks(Func<int, IEnumerable<byte>> content)
    {
        // The count lives in the returned function, so each upload needs a fresh one. It is an int
        // and goes on past 255, where the block number in the request wraps.
        var block = 0;
        return request => request[0] switch
        {
            0x35 => [[0x75, 0x10, 0xFF]],
            0x36 => [[0x76, request[1], .. content(++block)]],
            _ => [[0x77]],
        };
    }
}
