/*
 * Drives a Radio over simulated Bluetooth, from scanning and connecting to pairing by PIN, with a
 * folder deciding which devices are there. The radio's events go as short texts into one queue,
 * which the tests compare with what should have happened. Time stands still until a test moves the
 * loop's clock: Run moves it in small steps until a task is done, and NextEvents waits for a
 * number of events and empties the queue. Connections are therefore made through Run, while a
 * scan's later rounds are set off by advancing the clock by hand.
 */
using System.Collections.Concurrent;
using Corvane.DeviceProtocol;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

public sealed class SimulatedRadioTests : IDisposable
{
    private const uint Lorrin = 0x4417B0E2;

    private readonly PumpedMainLoop _loop = new();
    private readonly SimulatedFolder _folder = SimulatedFolder.OfSamples();
    private readonly Radio _radio;
    private readonly ConcurrentQueue<string> _events = new();

    public SimulatedRadioTests()
    {
        _radio = new(new SimulatedBluetooth(new(_folder.Path)));
        _radio.Discovered += device => _events.Enqueue("found " + device.Name);
        _radio.Updated += device => _events.Enqueue("heard " + device.Name);
        _radio.Removed += device => _events.Enqueue("lost " + device.Name);
        _radio.Disconnected += id => _events.Enqueue("disconnected " + id);
    }

    /// <summary>
    /// The folder is read anew at each use. Single throws unless exactly one computer has this
    /// serial number, which matters because two devices carry the name Lorrin.
    /// </summary>
    private string LorrinId => new SimulatedComputers(_folder.Path).All.Single(computer => computer.SerialNumber == Lorrin).Id;

    public void Dispose()
    {
        // The radio goes first, since its shutdown is asynchronous and needs the loop to pump it
        // to the end.
        _loop.PumpUntil(_radio.DisposeAsync().AsTask());
        _folder.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void A_scan_hears_all_that_is_in_reach_every_second()
    {
        // A connected computer is silent, and there are two Lorrins.
        Assert.True(Run(_radio.Connect(LorrinId, 2, default)).Result.Success);
        Run(_radio.Scan(4));
        // In ordinal order, as NextEvents sorts, with the nameless device first. Lorrin stands
        // here once because the other one is connected and silent.
        string[] names = ["", "Brennic", "Lorrin", "Mia's phone", "OVIK 2", "Quillet", "Quillet 3", "Talvin", "Talvin TX", "Varrow 2"];
        Assert.Equal(names.Select(name => "found " + name), NextEvents(names.Length));

        File.Delete(Directory.GetFiles(_folder.Path, "Brennic*").Single());
        _loop.Advance(TimeSpan.FromSeconds(1));
        // Nine devices are heard and one is lost, so again ten events. The lost one can be
        // appended at the end because \"heard\" sorts before \"lost\".
        Assert.Equal(names.Except(["Brennic"]).Select(name => "heard " + name).Append("lost Brennic"), NextEvents(names.Length));

        Run(_radio.StopScan());
        _loop.Advance(TimeSpan.FromSeconds(5));
        Assert.Empty(_events);
    }

    [Fact]
    public void A_connection_ends_once_whoever_ends_it()
    {
        var link = Run(_radio.Connect(LorrinId, 2, default)).Link!;
        Assert.Equal(LinkStatusCode.ALREADY_CONNECTED, Run(_radio.Connect(LorrinId, 2, default)).Result.ErrorCode);
        Run(_radio.Disconnect(LorrinId));
        // Ending a connection that has already ended must not raise the event a second time.
        Run(_radio.Disconnect(LorrinId));
        Assert.Equal(["disconnected " + LorrinId], _events);
        // The link object outlives its connection, so both directions have to report failure from
        // then on.
        Assert.False(Run(link.ReadFrameAsync(60_000)).Success);
        Assert.False(Run(link.SendAsync([0xC0])).Success);

        Assert.True(Run(_radio.Connect(LorrinId, 2, default)).Result.Success);
        _loop.PumpUntil(_radio.DisposeAsync().AsTask());
        // Disposing the radio ended the open connection, which adds the second event to the one
        // from Disconnect.
        Assert.Equal(2, _events.Count);
    }

    [Fact]
    public void What_is_no_dive_computer_or_refuses_or_is_gone_says_so()
    {
        _folder.SetFaults(Lorrin, new { RefusesConnection = true });
        Assert.Equal(LinkStatusCode.CONNECT_ERROR, Run(_radio.Connect(LorrinId, 2, default)).Result.ErrorCode);
        // The refusal is used up by the first attempt, so the same computer accepts the second.
        Assert.True(Run(_radio.Connect(LorrinId, 2, default)).Result.Success);
        var phone = new SimulatedComputers(_folder.Path).InReach().Single(device => device.Name == "Mia's phone");
        Assert.Equal(LinkStatusCode.CONNECT_ERROR_NO_SERVICE, Run(_radio.Connect(phone.Address, 2, default)).Result.ErrorCode);
        Assert.Equal(LinkStatusCode.BT_CONNECT_FAIL_MISSING_PERIPHERAL, Run(_radio.Connect("00:00:00:00:00:01", 2, default)).Result.ErrorCode);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_computer_with_a_PIN_is_connected_once_the_diver_has_confirmed_it(bool compares)
    {
        _folder.SetFaults(Lorrin, new { Pin = "0427", ComparesPin = compares });
        var questions = new List<PinCommand>();
        // The handler reads this variable at the time of the question, so the test changes the
        // diver's answer between attempts: first a wrong one, then none at all (null), then the
        // right PIN.
        var answer = "";
        _radio.PinRequested += question =>
        {
            questions.Add(question);
            if (answer is not null) _radio.AnswerPin(new() { DeviceID = question.DeviceID, PairingKind = question.PairingKind, Pin = answer });
        };
        Assert.False(Run(_radio.Connect(LorrinId, 2, default)).Result.Success);

        answer = null;
        using var givenUp = new CancellationTokenSource();
        var attempt = _radio.Connect(LorrinId, 2, givenUp.Token);
        _loop.Advance(TimeSpan.FromSeconds(1));
        // With the question unanswered the attempt stays open, and only the cancellation ends it.
        Assert.False(attempt.IsCompleted);
        givenUp.Cancel();
        Assert.False(Run(attempt).Result.Success);

        answer = "0427";
        Assert.True(Run(_radio.Connect(LorrinId, 2, default)).Result.Success);
        // If the PIN is to be compared, the question brings it along for display; otherwise it is
        // null and the diver has to type it.
        Assert.All(questions, question => Assert.Equal((LorrinId, compares ? "0427" : null), (question.DeviceID, question.Pin)));
        Assert.All(questions, question => Assert.Equal(compares, question.PairingKind == PinCommand.ConfirmPinMatch));

        // It is paired now.
        Run(_radio.Disconnect(LorrinId));
        Assert.True(Run(_radio.Connect(LorrinId, 2, default)).Result.Success);
        // Three questions came from the wrong, the missing and the right answer; the connection
        // after pairing asked no fourth.
        Assert.Equal(3, questions.Count);
    }

    private T Run<T>(Task<T> task)
    {
        // A tenth of a second passes for each look at an unfinished task, so delays inside the
        // radio run out. The clock stops with the task, which keeps further scan rounds from
        // slipping in.
        _loop.PumpUntil(() =>
        {
            if (!task.IsCompleted) _loop.Advance(TimeSpan.FromMilliseconds(100));
            return task.IsCompleted;
        });
        return task.Result;
    }

    /// <summary>In the order of the alphabet.</summary>
    private IEnumerable<string> NextEvents(int count)
    {
        // Waits for at least this many but takes all that are queued, so a surplus event makes the
        // caller's comparison fail.
        _loop.PumpUntil(() => _events.Count >= count);
        var events = _events.Order(StringComparer.Ordinal).ToArray();
        _events.Clear();
        return events;
    }
}
