using System.Collections.Concurrent;
using System.Diagnostics;
using Corvane.DeviceProtocol;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>The Bluetooth of a Linux machine, played on a bus of its own. The clock stands still.</summary>
public sealed class BlueZRadioTests : IAsyncLifetime
{
    private const uint Varrow2 = 0x1C8E5D04;
    private const uint Lorrin = 0x4417B0E2;
    private const string VarrowId = "C8:0E:1C:8E:5D:04";
    private const string PhoneId = "5C:F3:70:8A:11:2E";

    private readonly SimulatedFolder _folder = SimulatedFolder.OfSamples();
    private readonly PrivateBus _bus = new();
    private readonly PlayedBlueZ _blueZ;
    private readonly BlueZRadio _radio;
    private readonly TimeProvider _formerClock = MachinePorts.Clock;
    private readonly TestClock _clock = new();
    private readonly ConcurrentQueue<string> _events = new();

    public BlueZRadioTests()
    {
        MachinePorts.Clock = _clock;
        _radio = new(_bus.Address);
        _blueZ = new(_bus.Address, new(_folder.Path));
        _radio.ScanFinished += () => _events.Enqueue("scan finished");
        _radio.Disconnected += id => _events.Enqueue("disconnected " + id);
    }

    public static MatrixTheoryData<string, int> ServicesAndMtus { get; } = new(["DCCP1", "AOBT", "AOBT alone", "DCCP2"], [23, 80, 517]);

    public ValueTask InitializeAsync() => new(_blueZ.Start());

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
        _radio.Discovered += device => Assert.True(found.TryAdd(device.Id, device));
        _radio.Updated += device => updates.AddOrUpdate(device.Id, 1, (_, count) => count + 1);
        Assert.True((await _radio.Scan(4)).Success);
        var seconds = 0;
        await Until(() =>
        {
            _clock.Advance(TimeSpan.FromSeconds(1));
            seconds++;
            return updates.Count == 11 && updates.Values.Min() > 2;
        });
        Assert.True(updates.Values.Max() <= seconds);

        // BlueZ remembers headphones, too. The mouse is paired.
        Assert.Equal(12, found.Count);
        Assert.Equal(
            new { Name = "Lorrin", ConnectionKind = 2, ServiceUUID = "1AA44039-1667-4B29-87CC-DFECAAF31D97", ManufacturerData = "FF-FF-02" }.ToJson(),
            Describe(found["C8:0E:44:17:B0:E2"]));
        Assert.Equal(new { Name = (string?)null, ConnectionKind = 2, ServiceUUID = (string?)null, ManufacturerData = (string?)null }.ToJson(), Describe(found["E4:17:D8:06:5B:93"]));
        Assert.Equal((0, true), (found["mouse"].SignalStrength, found["mouse"].Bonded));

        static string Describe(DiscoveredDevice device)
            => new { device.Name, device.ConnectionKind, device.ServiceUUID, ManufacturerData = device.ManufacturerData?.ToHexString() }.ToJson();
    }

    [Theory, MemberData(nameof(ServicesAndMtus))]
    public async Task Dive_computers_speak_over_each_of_their_services(string service, int mtu)
    {
        (_blueZ.Mtu, _blueZ.Services) = ((ushort)mtu, service switch { "AOBT" => PlayedServices.Aobt, "AOBT alone" => PlayedServices.AobtAlone, _ => PlayedServices.Dccp1 });
        var computer = new SimulatedComputers(_folder.Path).All.Single(computer => computer.SerialNumber == (service == "DCCP2" ? Lorrin : Varrow2));
        var connection = await _radio.Connect(computer.Id, 4, default);
        Assert.True(connection.Result.Success, connection.Result.ErrorMessage);
        Assert.Equal((ConnectionKinds.LowEnergy, computer.ConnectionProtocol), (connection.Result.ConnectionKind, connection.Result.ConnectionProtocol));

        Assert.Equal(service switch { "AOBT" => [3, 1], "AOBT alone" => [3], "DCCP2" => [2], _ => [1] }, (await _radio.GetProtocols(computer.Id, 2)).ConnectionProtocols);

        // It refuses data that nobody has announced, once they have arrived whole.
        var message = new TransferDataMessage(1, new byte[computer.ConnectionProtocol == ConnectionProtocols.DCCP2 ? 1000 : 200]).DataGram;
        Assert.True((await connection.Link!.Send(ConnectionProtocols.GetProtocolSlipPacket(computer.ConnectionProtocol, 0xFF, 0x01, 0, message))).Success);
        var answer = await connection.Link.Read(10_000, default).WaitAsync(TimeSpan.FromSeconds(10));
        Assert.Equal([0x7F, 0x36], ConnectionProtocols.ParseMessage(computer.ConnectionProtocol, SLIPUtil.Decode(answer.Data!))!.Data[..2]);
    }

    [Theory]
    [InlineData(false, "0427", 0)]
    [InlineData(true, "000427", 0)]
    [InlineData(false, "1234", LinkStatusCode.CONNECT_ERROR)]
    [InlineData(true, "", LinkStatusCode.CONNECT_ERROR)]
    public async Task A_pairing_asks_the_diver(bool compares, string answer, int code)
    {
        _folder.SetFaults(Varrow2, new { Pin = "0427", ComparesPin = compares });
        _radio.PinRequested += question =>
        {
            Assert.Equal((VarrowId, compares ? PinCommand.ConfirmPinMatch : PinCommand.ProvidePin, compares ? "000427" : null), (question.DeviceID, question.PairingKind, question.Pin));
            _radio.AnswerPin(new() { DeviceID = VarrowId, Pin = answer });
        };
        Assert.Equal(code, (await _radio.Connect(VarrowId, 2, default)).Result.ErrorCode);
        await Until(() => _blueZ.IsConnected(VarrowId) == (code == 0));
    }

    [Fact]
    public async Task A_computer_can_be_paired_without_being_connected()
    {
        _folder.SetFaults(Varrow2, new { Pin = "0427" });
        _radio.PinRequested += question => _radio.AnswerPin(new() { DeviceID = question.DeviceID, Pin = "0427" });
        Assert.True((await _radio.Pair(VarrowId, 2)).Success);
        Assert.Equal(["mouse", VarrowId], (await _radio.GetBondedDevices()).BondedDevices.Select(device => device.Id).OrderDescending());
        await Until(() => !_blueZ.IsConnected(VarrowId));
    }

    [Fact]
    public async Task Two_connectors_never_share_a_computer_and_one_that_is_killed_leaves_it_free()
    {
        await using var other = new RunningConnector(_folder.Path, _bus.Address);
        await other.Connect(VarrowId);
        Assert.Equal(LinkStatusCode.ALREADY_CONNECTED, (await _radio.Connect(VarrowId, 2, default)).Result.ErrorCode);
        Assert.True(_blueZ.IsConnected(VarrowId));

        using var process = ConnectorProgramTests.FindConnector();
        process.Kill();
        await process.WaitForExitAsync();
        var connection = await _radio.Connect(VarrowId, 2, default);
        Assert.True(connection.Result.Success, connection.Result.ErrorMessage);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Nothing_stays_connected_when_the_diver_gives_up(bool asked)
    {
        using var attempt = new CancellationTokenSource();
        if (asked) _folder.SetFaults(Varrow2, new { Pin = "0427" });
        else _blueZ.Move(VarrowId, away: true);
        _radio.PinRequested += _ => attempt.Cancel();
        await _radio.Scan(2);
        var connection = _radio.Connect(VarrowId, 2, attempt.Token);
        if (!asked) attempt.CancelAfter(500);
        Assert.False((await connection.WaitAsync(TimeSpan.FromSeconds(10))).Result.Success);
        await Until(() => !_blueZ.IsConnected(VarrowId));
        Assert.Empty(_events);
    }

    [Fact]
    public async Task An_address_that_nobody_hears_of_is_given_up()
    {
        _blueZ.Move(VarrowId, away: true);
        var connection = _radio.Connect(VarrowId, 2, default);
        await Until(() => _blueZ.IsSearching);
        _clock.Advance(TimeSpan.FromSeconds(19));
        Assert.False(connection.IsCompleted);
        // The patience may begin a moment after the search.
        await Until(() =>
        {
            _clock.Advance(TimeSpan.FromSeconds(1));
            return connection.IsCompleted;
        });
        Assert.Equal(LinkStatusCode.BT_CONNECT_FAIL_MISSING_PERIPHERAL, (await connection).Result.ErrorCode);
        Assert.False(_blueZ.IsSearching);
        Assert.Equal(LinkStatusCode.CONNECT_ERROR_NO_SERVICE, (await _radio.Connect(PhoneId, 2, default)).Result.ErrorCode);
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
        await asked.Task.WaitAsync(TimeSpan.FromSeconds(10));
        Assert.False(_blueZ.IsSearching);
        _radio.AnswerPin(new() { DeviceID = VarrowId, Pin = "427" });
        Assert.True((await connection).Result.Success);
        Assert.True(_blueZ.IsSearching);
        await _radio.StopScan();
        Assert.False(_blueZ.IsSearching);
    }

    [Theory]
    [InlineData("computer walks away", 0)]
    [InlineData("adapter off", ConnectDeviceResult.BLUETOOTH_NOT_ENABLED)]
    [InlineData("BlueZ ends", LinkStatusCode.NO_BLUETOOTH_RADIO)]
    [InlineData("bus ends", LinkStatusCode.NO_BLUETOOTH_RADIO)]
    public async Task A_link_that_drops_is_told_of_once_and_can_be_made_again(string what, int code)
    {
        await _radio.Scan(2);
        var link = (await _radio.Connect(VarrowId, 2, default)).Link!;
        var read = link.Read(600_000, default);
        await (what switch
        {
            "computer walks away" => Do(() => _blueZ.Move(VarrowId, away: true)),
            "adapter off" => Do(() => _blueZ.Switch(on: false)),
            "BlueZ ends" => _blueZ.Stop(),
            _ => Do(_bus.Dispose),
        });
        Assert.Equal(10, (await read.WaitAsync(TimeSpan.FromSeconds(10))).ErrorCode);
        Assert.False((await link.Send([0xC0])).Success);
        _clock.Advance(TimeSpan.FromSeconds(1));
        await Until(() => _events.Count == (code == 0 ? 1 : 2));
        Assert.Equal(code == 0 ? ["disconnected " + VarrowId] : ["disconnected " + VarrowId, "scan finished"], _events);
        if (what == "bus ends") return;

        var scan = _radio.Scan(2);
        await Until(() =>
        {
            _clock.Advance(TimeSpan.FromSeconds(1));
            return scan.IsCompleted;
        });
        Assert.Equal(code, (await scan).ErrorCode);

        if (what == "BlueZ ends") await _blueZ.Start();
        _blueZ.Switch(on: true);
        _blueZ.Move(VarrowId, away: false);
        var again = await _radio.Connect(VarrowId, 2, default);
        Assert.True(again.Result.Success, again.Result.ErrorMessage);
        await _radio.Disconnect(VarrowId);
        await Until(() => _events.Count(e => e.StartsWith("disconnected", StringComparison.Ordinal)) == 2);
        await Until(() => !_blueZ.IsConnected(VarrowId));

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
        await _blueZ.Stop();
        if (!hasBus) _bus.Dispose();
        var watch = Stopwatch.StartNew();
        Assert.Equal(LinkStatusCode.NO_BLUETOOTH_RADIO, (await _radio.Scan(4)).ErrorCode);
        Assert.Equal(LinkStatusCode.NO_BLUETOOTH_RADIO, (await _radio.Connect(VarrowId, 2, default)).Result.ErrorCode);
        Assert.True(watch.Elapsed < TimeSpan.FromSeconds(2));
    }

    private static async Task Until(Func<bool> done)
    {
        for (var watch = Stopwatch.StartNew(); !done(); await Task.Delay(20)) Assert.True(watch.Elapsed < TimeSpan.FromSeconds(20), "It never came about.");
    }
}
