/*
 * Drives a Radio over BlueZBluetooth against a played BlueZ on a private bus. The constructor puts
 * a TestClock into the static MachinePorts.Clock and wires the radio's events; xUnit then awaits
 * InitializeAsync, which starts the played BlueZ, and after the test DisposeAsync takes it all
 * down again. Because the clock moves only by Advance, a test starts an operation without awaiting
 * it and steps the clock, often inside Patience.Until, until the operation ends. Ended scans and
 * lost links collect in _events, which the tests compare afterwards.
 */
using System.Collections.Concurrent;
using Corvane.DeviceProtocol;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>The Bluetooth of a Linux machine, played on a bus of its own. The clock stands still.</summary>
public sealed partial class BlueZRadioTests : IAsyncLifetime
{
    private const uint Varrow2 = 0x1C8E5D04;
    private const uint Brennic = 0x12C7D;
    /// <summary>
    /// The last four bytes are the serial number Varrow2, 0x1C8E5D04. The radio and the played
    /// BlueZ go by this id, the folder's faults by the serial number.
    /// </summary>
    private const string VarrowId = "C8:0E:1C:8E:5D:04";
    private const string PhoneId = "5C:F3:70:8A:11:2E";

    private readonly SimulatedFolder _folder = SimulatedFolder.OfSamples();
    private readonly PrivateBus _bus = new();
    private readonly PlayedBlueZ _blueZ;
    private readonly Radio _radio;
    /// <summary>
    /// Field initializers run before the constructor's body, so this still reads the clock that was
    /// there before the test's own.
    /// </summary>
    private readonly TimeProvider _formerClock = MachinePorts.Clock;
    private readonly TestClock _clock = new();
    private readonly ConcurrentQueue<string> _events = new();
    private readonly ConcurrentQueue<string?> _questions = new();

    public BlueZRadioTests()
    {
        // The clock is exchanged before the radio and the played BlueZ are built, so neither can
        // pick up the former one.
        MachinePorts.Clock = _clock;
        _radio = new(new BlueZBluetooth(_bus.Address));
        _blueZ = new(_bus.Address, new(_folder.Path)) { Pace = PlayedPace.Quick };
        _radio.ScanFinished += () => _events.Enqueue("scan finished");
        _radio.Disconnected += id => _events.Enqueue("disconnected " + id);
    }

    public ValueTask InitializeAsync() => new(_blueZ.Start());

    /// <summary>
    /// The radio goes first, while the BlueZ and the bus that it talks to still stand, and the
    /// clock goes back last. Some tests have already stopped BlueZ or disposed the bus, so both
    /// must bear being ended again.
    /// </summary>
    public async ValueTask DisposeAsync()
    {
        await _radio.DisposeAsync();
        await _blueZ.DisposeAsync();
        _bus.Dispose();
        _folder.Dispose();
        MachinePorts.Clock = _formerClock;
    }

    [Fact]
    public async Task Devices_in_reach_are_told_of_once_a_second_even_if_their_signal_stays_the_same()
    {
        var found = new ConcurrentDictionary<string, DiscoveredDevice>();
        var updates = new ConcurrentDictionary<string, int>();
        // TryAdd gives false for an id that is already there, so a device told of as new a second
        // time trips the assertion. Repeats have to come through Updated.
        _radio.Discovered += device => Assert.True(found.TryAdd(device.Id, device));
        _radio.Updated += device => updates.AddOrUpdate(device.Id, 1, (_, count) => count + 1);
        Assert.True((await _radio.Scan(4)).Success);
        var seconds = 0;
        await Patience.Until(() =>
        {
            _clock.Advance(TimeSpan.FromSeconds(1));
            seconds++;
            // The count is checked first because Min throws on an empty dictionary. Eleven of the
            // twelve devices have to reach three updates each.
            return updates.Count == 11 && updates.Values.Min() > 2;
        });
        // One update a second is the upper bound: after five steps of the clock no device may have
        // more than five.
        Assert.True(updates.Values.Max() <= seconds);

        // BlueZ remembers headphones, too. The mouse is paired.
        Assert.Equal(12, found.Count);
        Assert.Equal(
            new { Name = "Lorrin", ConnectionKind = 2, ServiceUUID = "1AA44039-1667-4B29-87CC-DFECAAF31D97", ManufacturerData = "FF-FF-02" }.ToJson(),
            Describe(found["C8:0E:44:17:B0:E2"]));
        Assert.Equal(new { Name = (string?)null, ConnectionKind = 2, ServiceUUID = (string?)null, ManufacturerData = (string?)null }.ToJson(), Describe(found["E4:17:D8:06:5B:93"]));
        Assert.Equal((0, true), (found["mouse"].SignalStrength, found["mouse"].Bonded));

        // The comparison is of JSON text, so the names and the order of these properties must
        // match the expected objects above.
        static string Describe(DiscoveredDevice device)
            => new { device.Name, device.ConnectionKind, device.ServiceUUID, ManufacturerData = device.ManufacturerData?.ToHexString() }.ToJson();
    }

    [Fact]
    public async Task A_pairing_that_nobody_answers_is_given_up()
    {
        _blueZ.Let(VarrowId, PlayedManner.Away);
        await _radio.Scan(2);
        // Awaiting this at once would hang, as no time passes by itself. Steps of five seconds
        // carry the attempt to its limit, whatever that is.
        var pairing = _radio.Pair(VarrowId, 2);
        await Patience.Until(() =>
        {
            _clock.Advance(TimeSpan.FromSeconds(5));
            return pairing.IsCompleted;
        });
        Assert.False((await pairing).Success);
    }

    [Fact]
    public async Task A_computer_keeps_the_name_that_it_broadcasts()
    {
        var found = new TaskCompletionSource<string?>();
        _radio.Discovered += device =>
        {
            // SetResult throws when called twice, so the test also relies on the computer being
            // discovered once.
            if (device.Id == VarrowId) found.SetResult(device.Name);
        };
        // The link is made and ended before the search, so the name under test is the one told
        // after BlueZ has already dealt with the computer.
        Assert.True((await _radio.Connect(VarrowId, 2, default)).Result.Success);
        await _radio.Disconnect(VarrowId);
        await _radio.Scan(2);
        await Patience.Until(() =>
        {
            _clock.Advance(TimeSpan.FromSeconds(1));
            return found.Task.IsCompleted;
        });
        Assert.Equal("Varrow 2", await found.Task);
    }

    /// <summary>BlueZ keeps the link of one that is killed, and the computer would never be heard again.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Two_connectors_never_share_a_computer_and_one_that_is_killed_leaves_it_free(bool searches)
    {
        _blueZ.Pace.Part = 1;
        await using var other = new RunningConnector(_folder.Path, _bus.Address);
        await other.Connect(VarrowId);
        // The second connector is refused, and the next line makes sure that the refusal has not
        // cost the first one its link.
        Assert.Equal(LinkStatusCode.ALREADY_CONNECTED, (await _radio.Connect(VarrowId, 2, default)).Result.ErrorCode);
        Assert.True(_blueZ.IsConnected(VarrowId));

        using var process = ConnectorProgramTests.FindConnector();
        process.Kill();
        await process.WaitForExitAsync();
        // With a search, the scan alone has to free the computer, which is awaited before
        // connecting. Without one, Connect itself has to get past the link that was left behind.
        if (searches)
        {
            await _radio.Scan(2);
            await Patience.Until(() => !_blueZ.IsConnected(VarrowId));
        }

        var connection = await _radio.Connect(VarrowId, 2, default);
        Assert.True(connection.Result.Success, connection.Result.ErrorMessage);
    }

    /// <summary>BlueZ goes on with it.</summary>
    [Fact]
    public async Task An_attempt_that_was_killed_is_not_in_the_way_of_the_next()
    {
        // BlueZ must know the computer before it goes away; the other connector's attempt then
        // reaches BlueZ and stays open.
        await _radio.Scan(2);
        await Patience.Until(() => _blueZ.Knows(VarrowId));
        _blueZ.Let(VarrowId, PlayedManner.Away);
        await using var other = new RunningConnector(_folder.Path, _bus.Address);
        // The result is dropped because this attempt cannot succeed. The kill has to wait until
        // BlueZ counts the connection, or there would be nothing left over to test.
        _ = other.Daemon.Connect(VarrowId, ConnectionKinds.LowEnergy);
        await Patience.Until(() => _blueZ.Connections == 1);
        using var process = ConnectorProgramTests.FindConnector();
        process.Kill();
        await process.WaitForExitAsync();
        _blueZ.Let(VarrowId, PlayedManner.Usual);
        var connection = await _radio.Connect(VarrowId, 2, default);
        Assert.True(connection.Result.Success, connection.Result.ErrorMessage);
    }

    [Fact]
    public async Task A_computer_that_hangs_has_not_answered_in_time()
    {
        // The clock is not advanced here, so no limit that runs on it can end the attempt. The
        // short TimeToAnswer of the played BlueZ brings the end within real time.
        _blueZ.Pace.TimeToAnswer = TimeSpan.FromMilliseconds(500);
        _blueZ.Let(VarrowId, PlayedManner.Hangs);
        Assert.Equal(10, (await _radio.Connect(VarrowId, 2, default).WaitAsync(Patience.Longest)).Result.ErrorCode);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Nothing_stays_connected_when_the_diver_gives_up(bool asked)
    {
        using var attempt = new CancellationTokenSource();
        // Two moments of giving up: the computer asks for a PIN and the handler below cancels, or
        // it is away and the attempt is cancelled while it still waits.
        if (asked) _folder.SetFaults(Varrow2, new { Pin = "0427" });
        else _blueZ.Let(VarrowId, PlayedManner.Away);
        _radio.PinRequested += _ => attempt.Cancel();
        await _radio.Scan(2);
        var connection = _radio.Connect(VarrowId, 2, attempt.Token);
        // This timer runs on real time, not on the test's clock, and starts after Connect so that
        // the attempt is under way.
        if (!asked) attempt.CancelAfter(500);
        Assert.False((await connection.WaitAsync(Patience.Longest)).Result.Success);
        await Patience.Until(() => !_blueZ.IsConnected(VarrowId));
        // Neither event may come: a link that was never finished is not told of as lost, and the
        // search has not ended.
        Assert.Empty(_events);
    }

    [Fact]
    public async Task An_address_that_nobody_hears_of_is_given_up()
    {
        _blueZ.Let(VarrowId, PlayedManner.Away);
        var connection = _radio.Connect(VarrowId, 2, default);
        // The wait below ends when the next timer is exactly 20 seconds off. Advancing sooner
        // would use up time before the limit has begun: 19 seconds must leave the attempt open,
        // and the twentieth must end it.
        var patience = TimeSpan.FromSeconds(20);
        // It begins a moment after the search.
        await Patience.Until(() => _blueZ.IsSearching && _clock.UntilNext(patience) == patience);
        _clock.Advance(TimeSpan.FromSeconds(19));
        Assert.False(connection.IsCompleted);
        _clock.Advance(TimeSpan.FromSeconds(1));
        Assert.Equal(LinkStatusCode.BT_CONNECT_FAIL_MISSING_PERIPHERAL, (await connection).Result.ErrorCode);
        Assert.False(_blueZ.IsSearching);
        // The phone fails for another reason and without any step of the clock, so this answer
        // does not come from a time limit.
        Assert.Equal(LinkStatusCode.CONNECT_ERROR_NO_SERVICE, (await _radio.Connect(PhoneId, 2, default)).Result.ErrorCode);
    }

    [Fact]
    public async Task An_attempt_ends_in_time_but_not_while_the_diver_looks_for_the_PIN()
    {
        await _radio.Scan(2);
        _folder.SetFaults(Varrow2, new { Pin = "0427" });
        var asked = new TaskCompletionSource();
        _radio.PinRequested += _ => asked.TrySetResult();
        var connection = _radio.Connect(VarrowId, 2, default);
        await asked.Task.WaitAsync(Patience.Longest);
        // Three minutes are far more than the 35 seconds that end the second attempt below, so the
        // wait for the PIN cannot count towards the limit.
        _clock.Advance(TimeSpan.FromMinutes(3));
        _radio.AnswerPin(new() { DeviceID = VarrowId, Pin = "0427" });
        Assert.True((await connection).Result.Success);
        await _radio.Disconnect(VarrowId);

        // BlueZ goes on for seconds.
        _blueZ.Let(VarrowId, PlayedManner.Away);
        connection = _radio.Connect(VarrowId, 2, default);
        // A real pause, so that the attempt has set its time limit before the clock jumps. A jump
        // made earlier would not count for it.
        await Task.Delay(500);
        _clock.Advance(TimeSpan.FromSeconds(35));
        Assert.Equal(10, (await connection.WaitAsync(Patience.Longest)).Result.ErrorCode);
    }

    [Fact]
    public async Task The_search_rests_while_a_computer_is_connected()
    {
        _folder.SetFaults(Varrow2, new { Pin = "0427" });
        await _radio.Scan(2);
        Assert.True(_blueZ.IsSearching);
        var asked = new TaskCompletionSource();
        _radio.PinRequested += _ => asked.SetResult();
        var connection = _radio.Connect(VarrowId, 2, default);
        await asked.Task.WaitAsync(Patience.Longest);
        // The search is off while the link is being made, seen here at the PIN question, and on
        // again once Connect has succeeded, until StopScan.
        Assert.False(_blueZ.IsSearching);
        // The PIN was set as 0427; the answer without its leading zero has to be accepted as well.
        _radio.AnswerPin(new() { DeviceID = VarrowId, Pin = "427" });
        Assert.True((await connection).Result.Success);
        Assert.True(_blueZ.IsSearching);
        await _radio.StopScan();
        Assert.False(_blueZ.IsSearching);
    }

    /// <summary>
    /// The code is what a new scan answers after the drop, with 0 for success. It also sets the
    /// number of events: with 0 the search goes on and only the link is told of, otherwise the scan
    /// ends too.
    /// </summary>
    [Theory]
    [InlineData("computer walks away", 0)]
    [InlineData("adapter off", ConnectDeviceResult.BLUETOOTH_NOT_ENABLED)]
    [InlineData("BlueZ ends", LinkStatusCode.NO_BLUETOOTH_RADIO)]
    [InlineData("bus ends", LinkStatusCode.NO_BLUETOOTH_RADIO)]
    public async Task A_link_that_drops_is_told_of_once_and_can_be_made_again(string what, int code)
    {
        await _radio.Scan(2);
        var link = (await _radio.Connect(VarrowId, 2, default)).Link!;
        // The read is left open with a limit far beyond the test, so that the drop is what ends
        // it.
        var read = link.ReadFrameAsync(600_000);
        await (what switch
        {
            "computer walks away" => Do(() => _blueZ.Let(VarrowId, PlayedManner.Away)),
            "adapter off" => Do(() => _blueZ.Switch(on: false)),
            "BlueZ ends" => _blueZ.Stop(),
            _ => Do(_bus.Dispose),
        });
        Assert.Equal(10, (await read.WaitAsync(Patience.Longest)).ErrorCode);
        Assert.False((await link.SendAsync([0xC0])).Success);
        _clock.Advance(TimeSpan.FromSeconds(1));
        await Patience.Until(() => _events.Count == (code == 0 ? 1 : 2));
        // Link and search hear of it each for itself.
        Assert.Equal(code == 0 ? ["disconnected " + VarrowId] : ["disconnected " + VarrowId, "scan finished"], _events.Order());
        // A disposed bus cannot be started again, so this case has no second connection.
        if (what == "bus ends") return;

        var scan = _radio.Scan(2);
        await Patience.Until(() =>
        {
            _clock.Advance(TimeSpan.FromSeconds(1));
            return scan.IsCompleted;
        });
        Assert.Equal(code, (await scan).ErrorCode);

        // BlueZ has to run before its adapter is switched on and the computer comes back. Each
        // case needs one of these steps; the others change nothing for it.
        if (what == "BlueZ ends") await _blueZ.Start();
        _blueZ.Switch(on: true);
        _blueZ.Let(VarrowId, PlayedManner.Usual);
        var again = await _radio.Connect(VarrowId, 2, default);
        Assert.True(again.Result.Success, again.Result.ErrorMessage);
        await _radio.Disconnect(VarrowId);
        // The second event belongs to the Disconnect above: an end that was asked for is told of
        // like a drop.
        await Patience.Until(() => _events.Count(e => e.StartsWith("disconnected", StringComparison.Ordinal)) == 2);
        await Patience.Until(() => !_blueZ.IsConnected(VarrowId));

        static Task Do(Action action)
        {
            action();
            return Task.CompletedTask;
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Without_Bluetooth_nobody_waits(bool hasBus)
    {
        // BlueZ is missing from a working bus, or the bus is gone as well. The clock stands still,
        // so both answers must come without a time limit running out.
        await _blueZ.Stop();
        if (!hasBus) _bus.Dispose();
        Assert.Equal(LinkStatusCode.NO_BLUETOOTH_RADIO, (await _radio.Scan(4).WaitAsync(Patience.Longest)).ErrorCode);
        Assert.Equal(LinkStatusCode.NO_BLUETOOTH_RADIO, (await _radio.Connect(VarrowId, 2, default).WaitAsync(Patience.Longest)).Result.ErrorCode);
    }
}
