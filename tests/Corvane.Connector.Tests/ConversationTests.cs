/*
 * Feeds command lines to a Conversation and checks the lines it writes back. Say hands over one
 * line, the ScriptedRadio notes what it is asked and raises its events, and Lines cuts what the
 * conversation writes into single lines, which Hear takes from a channel in the order written. A
 * line that has been heard is gone, so each Hear goes on where the last one stopped. Waiting is
 * limited by Patience.Longest, so an answer that never comes fails the test instead of holding it
 * up.
 */
using System.Text;
using System.Threading.Channels;
using Corvane.DeviceProtocol;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

public sealed class ConversationTests : IAsyncDisposable
{
    private readonly ScriptedRadio _radio = new();
    private readonly Lines _lines = new();
    private readonly Conversation _conversation;

    public ConversationTests() => _conversation = new(_radio, _lines);

    public async ValueTask DisposeAsync()
    {
        // One test has disposed of the conversation already by the time this runs, so a second
        // disposal must do no harm.
        await _conversation.DisposeAsync().AsTask().WaitAsync(Patience.Longest);
        await _lines.DisposeAsync();
    }

    /// <summary>A command, what the radio is asked, and what the application hears.</summary>
    [Theory]
    [InlineData("""{"CommandName":"scantypes","ReceiptNumber":-1}""", "",
        """{"Payload":{"AvailableScanTypes":[2],"Success":true,"ErrorCode":0,"ErrorMessage":null,"Exception":null},"ReceiptNumber":-1}""")]
    [InlineData("""{"commandname":"scan","connectionkind":5,"news":1}""", "scan 5", "devicediscovered", "deviceupdated", "deviceremoved", "scanfinished", "true")]
    [InlineData("""{"CommandName":"stopscan"}""", "", "The radio is broken.")]
    [InlineData("""{"CommandName":"bondeddevices"}""", "bonded", "true")]
    [InlineData("""{"CommandName":"protocols","DeviceID":"A1","ConnectionKind":2}""", "protocols A1 2", "true")]
    [InlineData("""{"CommandName":"pair","DeviceID":"A1","ConnectionKind":2}""", "pair A1 2", "0427", "pinsettled", "true")]
    [InlineData("""{"CommandName":"pin","DeviceID":"A1","PairingKind":"x","Pin":"0427"}""", "pin A1 x 0427", "true")]
    [InlineData("""{"CommandName":"sendblock","DeviceID":"B2","Data":"wA=="}""", "", "\"ErrorCode\":99")]
    [InlineData("""{"CommandName":"readblock","DeviceID":"B2","Timeout":5000}""", "", "\"ErrorCode\":99")]
    [InlineData("""{"CommandName":"make tea"}""", "", """{"ErrorCode":55,"ErrorMessage":"There is no such command."}""")]
    [InlineData("""{"CommandName":"pin","DeviceID":{"Pin":"0427"}}""", "", """{"ErrorCode":55,"ErrorMessage":"This line is no command."}""")]
    [InlineData("""{"CommandName":"connect","DeviceID":null}""", "", "no command")]
    [InlineData("""{"CommandName":"sendblock","DeviceID":"A1","Data":"%"}""", "", "no command")]
    [InlineData("null", "", "no such command")]
    [InlineData("", "", "no such command")]
    public async Task Every_line_is_answered(string command, string asked, params string[] heard)
    {
        // An empty command still reaches the conversation as one empty line, because Say adds the
        // line end.
        Say(command);
        var lines = await Hear(heard.Length);
        // Fragments are compared by position: for the pair command the first line must hold 0427,
        // the second pinsettled and the third true, so the order of events and answer is tested
        // too.
        for (var i = 0; i < heard.Length; i++) Assert.Contains(heard[i], lines[i], StringComparison.Ordinal);
        // Nothing is asked when the conversation answers by itself, and nothing is noted either
        // for scan types or for a stopped scan, as those two methods of the radio leave no note.
        Assert.Equal(asked, string.Join('|', _radio.Asked));
        Assert.False(_lines.Heard.Reader.TryRead(out _));
    }

    [Fact]
    public async Task A_new_read_takes_over_from_one_that_still_waits()
    {
        // The timeouts are so long that only the second read can end the first. The third read
        // stays open, so just two lines come: the answer to connect, and then the first read's
        // failure under its own receipt number 2.
        Say("""{"CommandName":"connect","ReceiptNumber":1,"DeviceID":"A1"}""");
        Say("""{"CommandName":"readblock","ReceiptNumber":2,"DeviceID":"A1","Timeout":600000}""");
        Say("""{"CommandName":"readblock","ReceiptNumber":3,"DeviceID":"A1","Timeout":600000}""");
        var lines = await Hear(2);
        Assert.Contains("\"ErrorCode\":10", lines[1], StringComparison.Ordinal);
        Assert.EndsWith("\"ReceiptNumber\":2}", lines[1], StringComparison.Ordinal);

        // The scripted link gives each packet back reversed, so AQI= goes out and AgE= comes in.
        // That brings three lines: the event, the answer to sendblock and the answer to the open
        // read. The check looks through all three and does not depend on their order.
        Say("""{"CommandName":"sendblock","ReceiptNumber":4,"DeviceID":"A1","Data":"AQI="}""");
        Assert.Contains(await Hear(3), line => line.StartsWith("""{"Payload":{"Data":"AgE=",""", StringComparison.Ordinal) && line.EndsWith("\"ReceiptNumber\":3}", StringComparison.Ordinal));
    }

    /// <summary>Each write wakes the application.</summary>
    [Fact]
    public async Task What_a_command_brings_at_once_is_one_write()
    {
        Say("""{"CommandName":"connect","ReceiptNumber":1,"DeviceID":"A1"}""");
        await Hear(1);
        // The count is taken once the answer to connect has been heard, so that its write is
        // already included. The event and the answer to sendblock may then add just one.
        var writes = _lines.Writes;
        Say("""{"CommandName":"sendblock","ReceiptNumber":2,"DeviceID":"A1","Data":"AQI="}""");
        var lines = await Hear(2);
        Assert.Equal("""{"Payload":"A1","EventName":"blockready"}""", lines[0]);
        Assert.EndsWith("\"ReceiptNumber\":2}", lines[1], StringComparison.Ordinal);
        Assert.Equal(writes + 1, _lines.Writes);
    }

    [Fact]
    public async Task A_line_of_another_thread_overtakes_none()
    {
        // A1 is found while the command is still running, and its line may be held back until
        // then. When another thread finds B2, both lines must be out before that thread ends, A1
        // first. C3 and the failure follow as the third and fourth lines.
        _radio.Connecting = _ =>
        {
            _radio.Find("A1");
            var other = new Thread(() => _radio.Find("B2"));
            other.Start();
            other.Join();
            // This has to be counted before C3 is found, and without taking lines from the
            // channel, since Hear reads all four later.
            Assert.True(_lines.Heard.Reader.Count == 2, "The other thread's line waits for this command.");
            _radio.Find("C3");
            throw new InvalidOperationException("The radio is broken.");
        };
        Say("""{"CommandName":"connect","ReceiptNumber":1,"DeviceID":"A1"}""");
        var lines = await Hear(4);
        Assert.Equal(["A1", "B2", "C3"], lines.Take(3).Select(line => line.FromJson<NamedEventWithPayload<DiscoveredDevice>>()!.Payload!.Id));
        Assert.Contains("The radio is broken.", lines[3], StringComparison.Ordinal);
    }

    [Fact]
    public async Task A_link_that_drops_at_once_is_told_of_after_its_connection()
    {
        _radio.Connecting = _ =>
        {
            // The link drops before the conversation has even been given the connection. The
            // application must still hear the answer first, or it would be told of the end of a
            // connection it does not know.
            _radio.Drop("A1");
            return Task.FromResult(new RadioConnection(new() { Success = true }, new ScriptedRadioLink()));
        };
        Say("""{"CommandName":"connect","ReceiptNumber":1,"DeviceID":"A1"}""");
        var lines = await Hear(2);
        Assert.EndsWith("\"ReceiptNumber\":1}", lines[0], StringComparison.Ordinal);
        Assert.Equal("""{"Payload":"A1","EventName":"devicedisconnected"}""", lines[1]);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Who_gives_up_or_goes_ends_the_attempt_to_connect(bool says)
    {
        _radio.Connecting = async cancellation =>
        {
            // The delay ends only by cancellation, which throws, so the line after it is not
            // reached; it spares the lambda a return value.
            await Task.Delay(Timeout.Infinite, cancellation);
            throw new InvalidOperationException("unreachable");
        };
        Say("""{"CommandName":"connect","ReceiptNumber":1,"DeviceID":"A1","ConnectionKind":2}""");
        if (says) Say("""{"CommandName":"disconnect","ReceiptNumber":2,"DeviceID":"A1"}""");
        else await _conversation.DisposeAsync().AsTask().WaitAsync(Patience.Longest);
        // With a disconnect there are two answers, and the failed one to connect comes first, as
        // the scripted disconnect itself succeeds. When the conversation is disposed of, only
        // connect is answered. In the radio's notes below, the pin entry ends in two blanks
        // because the refusal carries neither kind nor pin.
        var lines = await Hear(says ? 2 : 1);
        Assert.Contains("\"Success\":false", lines[0], StringComparison.Ordinal);
        // What the diver is asked is refused first.
        Assert.Equal(["connect A1 2", "pin A1  ", "disconnect A1"], _radio.Asked.Take(3));
    }

    /// <summary>
    /// Each call brings a reader of its own that ends after one line, so the conversation has to
    /// keep its links from one Run to the next. Run must also return while a command still waits,
    /// as some tests say the next line during a read or an attempt to connect.
    /// </summary>
    private void Say(string line) => _conversation.Run(new StringReader(line + "\n"));

    private async Task<List<string>> Hear(int count)
    {
        var lines = new List<string>();
        while (lines.Count < count) lines.Add(await _lines.Heard.Reader.ReadAsync().AsTask().WaitAsync(Patience.Longest));
        return lines;
    }

    /// <summary>The application's end: each write has whole lines.</summary>
    private sealed class Lines : MemoryStream
    {
        public Channel<string> Heard { get; } = Channel.CreateUnbounded<string>();

        public int Writes { get; private set; }

        public override void Write(ReadOnlySpan<byte> buffer)
        {
            // Counted before the lines are queued, so whoever has heard a line finds its write in
            // the count.
            Writes++;
            var lines = Encoding.UTF8.GetString(buffer);
            Assert.EndsWith("\n", lines, StringComparison.Ordinal);
            // The last line end is cut off first, or the split would yield an empty line more:
            // "a\nb\n" gives a and b. The channel has no bound, so TryWrite does not turn a line
            // away for want of room.
            foreach (var line in lines[..^1].Split('\n')) Heard.Writer.TryWrite(line);
        }
    }
}
