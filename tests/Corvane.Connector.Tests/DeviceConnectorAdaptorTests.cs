using Corvane.DeviceProtocol;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>How dive computers are connected, over the machine's Bluetooth as over a simulated one.</summary>
public class DeviceConnectorAdaptorTests
{
    private const uint Brennic = 0x12C7D, Varrow2 = 0x1C8E5D04, Lorrin = 0x4417B0E2;

    public static TheoryData<string> Sides => [.. BluetoothSide.Names];

    public static MatrixTheoryData<string, string, int> ServicesAndMtus { get; } = new(BluetoothSide.Names, ["DCCP1", "AOBT", "AOBT alone", "DCCP2", "serial port"], [23, 80, 247]);

    [Theory, MemberData(nameof(ServicesAndMtus))]
    public async Task Dive_computers_speak_over_each_of_their_services(string name, string service, int mtu)
    {
        await using var side = await BluetoothSide.Open(name);
        (side.Computers.Mtu, side.Computers.Services) = (mtu, service switch { "AOBT" => SimulatedServices.Aobt, "AOBT alone" => SimulatedServices.AobtAlone, _ => SimulatedServices.Dccp1 });
        var computer = side.Find(service switch { "DCCP2" => Lorrin, "serial port" => Brennic, _ => Varrow2 });
        int[] protocols = service switch { "AOBT" or "AOBT alone" => [3], "DCCP2" => [2], _ => [1] };
        Assert.Equal(protocols, (await side.Connector.GetAvailableConnectionProtocols(computer.Id, computer.ConnectionKind)).ConnectionProtocols);

        var connecting = side.Connector.Connect(computer.Id, computer.ConnectionKind, default);
        // BlueZ has negotiated already, and uses what there is.
        if (name == BluetoothSide.Simulated && mtu == 23 && service != "serial port")
        {
            Assert.Equal(LinkStatusCode.MTU_CHANGE_ERROR, (await Assert.ThrowsAsync<RadioException>(() => connecting)).Code);
            Assert.False(computer.IsConnected);
            return;
        }

        var (_, link) = await connecting;
        Assert.Equal(computer.ConnectionProtocol, link.ConnectionProtocol);

        // It refuses data that nobody has announced, once they have arrived whole.
        var message = new TransferDataMessage(1, new byte[computer.ConnectionProtocol == ConnectionProtocols.DCCP2 ? 1000 : 200]).DataGram;
        Assert.True((await link.SendAsync(ConnectionProtocols.GetProtocolSlipPacket(computer.ConnectionProtocol, 0xFF, 0x01, 0, message))).Success);
        var answer = await link.ReadFrameAsync(10_000);
        Assert.Equal([0x7F, 0x36], link.ParseMessage(SLIPUtil.Decode(answer.Data!)!)!.Data[..2]);
    }
}
