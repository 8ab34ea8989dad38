/*
 * Connects to simulated dive computers through the device connector and checks protocols, pairing,
 * failures, breaks and timing. Most tests run once for each name in BluetoothSide.Names: they open
 * that side, set faults in its folder by serial number, find the computer and connect. The link is
 * then used with raw packets or, through Speak, with a LoopbusCommunicator. Faults have to be set
 * before the attempt they are meant for. Two tests use a PumpedMainLoop, where waiting goes on
 * only while the test pumps or advances the loop.
 */
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>How dive computers are connected, over the machine's Bluetooth as over a simulated one.</summary>
public class DeviceConnectorAdaptorTests
{
    /// <summary>
    /// Serial numbers, by which a side finds its computers and a folder sets their faults. Where a
    /// test names the kind of connection, the first is reached over Classic and the other two over
    /// LowEnergy.
    /// </summary>
    private const uint Brennic = 0x12C7D, Varrow2 = 0x1C8E5D04, Lorrin = 0x4417B0E2;

    public static TheoryData<string> Sides => [.. BluetoothSide.Names];

    /// <summary>
    /// Each side meets each service with each MTU, which makes 5 times 3, or 15, cases for one
    /// side.
    /// </summary>
    public static MatrixTheoryData<string, string, int> ServicesAndMtus { get; } = new(BluetoothSide.Names, ["DCCP1", "AOBT", "AOBT alone", "DCCP2", "serial port"], [23, 80, 247]);

    [Theory, MemberData(nameof(ServicesAndMtus))]
    public async Task Dive_computers_speak_over_each_of_their_services(string name, string service, int mtu)
    {
        await using var side = await BluetoothSide.Open(name);
        (side.Computers.Mtu, side.Computers.Services) = (mtu, service switch { "AOBT" => SimulatedServices.Aobt, "AOBT alone" => SimulatedServices.AobtAlone, _ => SimulatedServices.Dccp1 });
        // Lorrin stands for DCCP2 and Brennic for the serial port; the other three cases share
        // Varrow2, which differs only by the services set above.
        var computer = side.Find(service switch { "DCCP2" => Lorrin, "serial port" => Brennic, _ => Varrow2 });
        int[] protocols = service switch { "AOBT" or "AOBT alone" => [3], "DCCP2" => [2], _ => [1] };
        Assert.Equal(protocols, (await side.Connector.GetAvailableConnectionProtocols(computer.Id, computer.ConnectionKind)).ConnectionProtocols);

        // Not awaited yet, because one of the cases below expects the attempt to fail.
        var connecting = side.Connector.Connect(computer.Id, computer.ConnectionKind, default);
        // BlueZ has negotiated already, and uses what there is.
        if (name == BluetoothSide.Simulated && mtu == 23 && service != "serial port")
        {
            // On the simulated side an MTU of 23 is too small and fails the attempt. The computer
            // must not stay connected after that. The serial port has no part in this and connects
            // with any of the three numbers.
            Assert.Equal(LinkStatusCode.MTU_CHANGE_ERROR, (await Assert.ThrowsAsync<RadioException>(() => connecting)).Code);
            Assert.False(computer.IsConnected);
            return;
        }

        var (_, link) = await connecting;
        Assert.Equal(computer.ConnectionProtocol, link.ConnectionProtocol);

        // It refuses data that nobody has announced, once they have arrived whole.
        var message = new TransferDataMessage(1, new byte[computer.ConnectionProtocol == ConnectionProtocols.DCCP2 ? 1000 : 200]).DataGram;
        // The lengths are chosen to need several pieces: 200 bytes do not fit into an MTU of 23 or
        // 80, and 1000 not even into 247. An answer therefore shows that the pieces were put
        // together again.
        Assert.True((await link.SendAsync(ConnectionProtocols.GetProtocolSlipPacket(computer.ConnectionProtocol, 0xFF, 0x01, 0, message))).Success);
        var answer = await link.ReadFrameAsync(10_000);
        // The answer is taken out of its SLIP frame and parsed by the link itself, so the way back
        // is tested for each protocol as well.
        Assert.Equal([0x7F, 0x36], link.ParseMessage(SLIPUtil.Decode(answer.Data!)!)!.Data[..2]);
    }

    [Theory, MemberData(nameof(Sides))]
    public async Task A_dive_computer_may_want_to_be_paired_before_it_speaks(string name)
    {
        await using var side = await BluetoothSide.Open(name);
        foreach (var (serialNumber, kind) in new[] { (Varrow2, ConnectionKinds.LowEnergy), (Brennic, ConnectionKinds.Classic) })
        {
            side.Folder.SetFaults(serialNumber, new { Pin = "0427" });
            var computer = side.Find(serialNumber);
            var questions = 0;
            // Each attempt asks once. The first question gets the wrong pin, 1234, and the attempt
            // fails; the second gets 0427 and the link is made, which leaves the count at 2.
            side.Bluetooth.PinRequested += Answer;
            Assert.Equal(ConnectionStatusCodes.STATUS_PAIRING_CANCELLED, (await Assert.ThrowsAsync<RadioException>(() => side.Connector.Connect(computer.Id, kind, default))).Code);
            Assert.False(computer.IsConnected);
            var (_, link) = await side.Connector.Connect(computer.Id, kind, default);
            Assert.Equal(2, questions);
            Assert.Equal(DiveLogSerialNumberUtil.SerialNumberToHex(serialNumber), (await Speak(link).GetSerialNumberAsync()).Data);
            // Each round has its own handler with its own count. If this one stayed, it would
            // answer the next computer's first question with 0427, and the attempt that should
            // fail could succeed.
            side.Bluetooth.PinRequested -= Answer;

            void Answer(PinCommand question) => side.Bluetooth.AnswerPin(new() { DeviceID = question.DeviceID, Pin = questions++ == 0 ? "1234" : "0427" });
        }
    }

    [Theory, MemberData(nameof(Sides))]
    public async Task A_device_that_is_not_connected_says_why(string name)
    {
        await using var side = await BluetoothSide.Open(name);
        side.Folder.SetFaults(Varrow2, new { RefusesConnection = true });
        await AssertFails(ConnectionStatusCodes.STATUS_GATTERROR, side.Find(Varrow2).Id, ConnectionKinds.LowEnergy);
        await AssertFails(LinkStatusCode.CONNECT_ERROR_NO_SERVICE, "5C:F3:70:8A:11:2E", ConnectionKinds.LowEnergy);
        // A kind of 0 fails with its own code although the computer is in reach.
        await AssertFails(275, side.Find(Varrow2).Id, 0);
        // The fault has not been taken back, yet this attempt must succeed: the refusal was used
        // up by the first one, and the failures in between leave nothing behind that blocks the
        // computer.
        await side.Connector.Connect(side.Find(Varrow2).Id, ConnectionKinds.LowEnergy, default);

        async Task AssertFails(int code, string id, int kind) => Assert.Equal(code, (await Assert.ThrowsAsync<RadioException>(() => side.Connector.Connect(id, kind, default))).Code);
    }

    [Theory, MemberData(nameof(Sides))]
    public async Task A_piece_that_is_refused_is_noticed_at_once(string name)
    {
        await using var side = await BluetoothSide.Open(name);
        // The same refusal is reported with a different code by each computer, 900 and 13. The
        // link has to survive it, so the serial number is then read over the same link.
        foreach (var (serialNumber, code) in new[] { (Varrow2, 900), (Lorrin, 13) })
        {
            side.Folder.SetFaults(serialNumber, new { RefusesPiece = true });
            var (_, link) = await side.Connector.Connect(side.Find(serialNumber).Id, ConnectionKinds.LowEnergy, default);
            Assert.Equal(code, (await link.SendAsync(new byte[100])).ErrorCode);
            Assert.True((await Speak(link).GetSerialNumberAsync()).Success);
        }
    }

    [Theory, MemberData(nameof(Sides))]
    public async Task A_serial_line_that_breaks_within_a_packet_ends_once_and_can_be_made_again(string name)
    {
        await using var side = await BluetoothSide.Open(name);
        side.Folder.SetFaults(Brennic, new { DropsAfterBlocks = 2 });
        var (line, link) = await side.Connector.Connect(side.Find(Brennic).Id, ConnectionKinds.Classic, default);
        // The end may be told of later than the failed transfer returns, so the test waits for the
        // event before it counts.
        var (ends, told) = (0, new TaskCompletionSource());
        link.OnDeviceDisconnected += (_, _) =>
        {
            ends++;
            told.TrySetResult();
        };
        Assert.False((await Speak(link).GetBrennicLogsAsync(compressed: true)).Success);
        await Task.WhenAll(line.Ended, told.Task).WaitAsync(Patience.Longest);
        // A send on the broken line must fail without raising the event again, which the count of
        // 1 below confirms.
        Assert.False((await link.SendAsync([0xC0])).Success);
        Assert.Equal(1, ends);

        // The fault is not cleared here either: the drop happens once, and the whole transfer
        // succeeds on the new link.
        var (_, again) = await side.Connector.Connect(side.Find(Brennic).Id, ConnectionKinds.Classic, default);
        Assert.True((await Speak(again).GetBrennicLogsAsync(compressed: true)).Success);
    }

    [Theory, MemberData(nameof(Sides))]
    public async Task An_attempt_has_one_result_whatever_becomes_of_the_link(string name)
    {
        await using var side = await BluetoothSide.Open(name);
        using var loop = new PumpedMainLoop();
        var results = new List<ConnectToDiveComputerResult>();
        side.Folder.SetFaults(Varrow2, new { IsSilent = true });
        // The computer connects but does not answer, so the attempt ends with code 10 instead of
        // waiting for ever.
        Assert.Equal((false, 10), Connect(Varrow2, ConnectionKinds.LowEnergy, isSilent: true));
        // BlueZ says that it has let go of a dive computer a moment before.
        loop.PumpUntil(() => !side.Find(Varrow2).IsConnected);

        Assert.Equal((true, 0), Connect(Varrow2, ConnectionKinds.LowEnergy));
        Assert.Equal((true, 0), Connect(Brennic, ConnectionKinds.Classic));
        // Skips the silent computer's result, which is the first in the list and a failure.
        Assert.Equal([1, 1], results.Skip(1).Select(result => result.ConnectedDevice!.ConnectionProtocol));
        // The radio is disposed of here, while the loop can still be pumped. At the end of the
        // test the loop goes before the side, as it was declared after it.
        loop.PumpUntil(side.Bluetooth.DisposeAsync().AsTask());

        (bool, int) Connect(uint serialNumber, int kind, bool isSilent = false)
        {
            var computer = side.Find(serialNumber);
            var connection = side.Connector.ConnectToDevice(computer.Id, kind, computer.Name);
            var pause = TimeSpan.FromSeconds(1);
            // Connecting and waiting for the result are pumped apart, so that the pause of up to
            // 35 seconds is granted only to a silent computer that is already connected.
            // Everything else must get on within pauses of one second.
            loop.PumpUntil(() => computer.IsConnected || connection.IsCompleted, pause);
            results.Add(loop.PumpUntil(connection, isSilent ? TimeSpan.FromSeconds(35) : pause));
            return (results[^1].Success, results[^1].ErrorCode);
        }
    }

    [Fact]
    public async Task A_connection_is_a_fast_one_while_somebody_writes()
    {
        using var loop = new PumpedMainLoop();
        await using var side = await BluetoothSide.Open(BluetoothSide.Simulated);
        var connecting = side.Connector.Connect(side.Find(Varrow2).Id, ConnectionKinds.LowEnergy, default);
        var (line, link) = loop.PumpUntil(connecting, longestPause: TimeSpan.FromSeconds(1));
        // Three rounds take 4.5 seconds in all, yet the link stays fast, because each write starts
        // the time anew. Only when half a second more has passed, 2 seconds after the last write,
        // does it fall back to balanced.
        for (var i = 0; i < 3; i++)
        {
            loop.PumpUntil(link.SendAsync([0xC0]));
            loop.Advance(TimeSpan.FromSeconds(1.5));
            Assert.Equal(LEPriority.HIGH_POWERED, ((SimulatedGattLink)line).Priority);
        }

        loop.Advance(TimeSpan.FromSeconds(0.5));
        Assert.Equal(LEPriority.BALANCED, ((SimulatedGattLink)line).Priority);
    }

    private static LoopbusCommunicator Speak(IDeviceDataLink link) => new(link, supportedCommands: null, SetTimeStyle.NoTimezone, targetAddress: 1);
}
