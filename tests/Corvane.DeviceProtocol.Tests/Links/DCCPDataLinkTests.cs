/*
 * Checks how DCCPDataLink joins notifications into packets and cuts packets into writes, over a
 * scripted channel. The two protocol generations differ in framing: the second ends a packet with
 * C0, the first puts two bytes, the number of slices and the index, before each slice. Incoming
 * tests feed the channel, then close it and read what is left. Outgoing tests look at what was
 * written to it.
 */
namespace Corvane.DeviceProtocol.Tests;

public class DCCPDataLinkTests
{
    /// <summary>
    /// Notifications are parted by spaces. One may hold a piece of a packet, or the end of one and
    /// the start of the next. The closing C0 stays in the packet, and a C0 with nothing before it
    /// makes none.
    /// </summary>
    [Theory]
    [InlineData("01 02 03C0", "010203C0")]
    [InlineData("01C002C003 04C0", "01C0 02C0 0304C0")]
    [InlineData("C0 C0C001C0", "01C0")]
    public async Task Packets_end_where_their_framing_says(string notifications, string packets)
    {
        var channel = new ScriptedChannel(mtu: 23);
        var link = new DCCPDataLink(DccpDataLinkProfile.Dccp2(channel, ConnectionKinds.LowEnergy));
        var ready = 0;
        link.OnBlockReady += (_, _) => ready++;
        foreach (var notification in notifications.Split(' ')) channel.Notify(notification);
        Assert.Equal(packets, await Received(link, channel));
        // Told once for a packet, not for a notification.
        Assert.Equal(packets.Split(' ').Length, ready);
    }

    /// <summary>
    /// 020001 is slice 0 of 2 with the byte 01. A slice whose first one was missed is dropped, a
    /// new first slice discards an unfinished packet, and a notification too short for its two
    /// leading bytes is ignored.
    /// </summary>
    [Theory]
    [InlineData("020001 0201C0", "01C0")]
    [InlineData("0100AAC0 0100BBC0", "AAC0 BBC0")]
    [InlineData("0201C0 0100BBC0", "BBC0")]
    [InlineData("030001 0100BBC0 0302C0", "BBC0")]
    [InlineData("01 0100BBC0", "BBC0")]
    public async Task On_the_first_generation_a_packet_is_all_that_came_since_its_first_slice(string notifications, string packets)
    {
        var channel = new ScriptedChannel(mtu: 23);
        var link = new DCCPDataLink(DccpDataLinkProfile.Dccp1(channel, ConnectionKinds.LowEnergy));
        foreach (var notification in notifications.Split(' ')) channel.Notify(notification);
        Assert.Equal(packets, await Received(link, channel));
    }

    [Fact]
    public void A_packet_without_an_end_does_not_fill_the_memory()
    {
        var buffer = new LoopbusDccp2ReceiveBuffer();
        for (var i = 0; i < 3; i++) Assert.Empty(buffer.OnData(new byte[100_000]));
        // 300,000 bytes came without an end, so less than 200,000 shows that the buffer has let
        // some go.
        Assert.True(buffer.OnData([SLIPUtil.END]).Sum(packet => packet.Length) < 200_000);
    }

    /// <summary>
    /// With an MTU of 23 a write holds 20 bytes. The first generation spends two on its head, so 40
    /// bytes go as 18, 18 and 4. Its writes stop at 60 even if the MTU allows more, so 58 bytes fit
    /// in one and 59 need two.
    /// </summary>
    [Theory]
    [InlineData(ConnectionProtocols.DCCP2, 23, 45, "20 20 5")]
    [InlineData(ConnectionProtocols.DCCP2, 23, 20, "20")]
    [InlineData(ConnectionProtocols.DCCP1, 23, 40, "20:3.0 20:3.1 6:3.2")]
    [InlineData(ConnectionProtocols.DCCP1, 247, 59, "60:2.0 3:2.1")]
    [InlineData(ConnectionProtocols.DCCP1, 247, 58, "60:1.0")]
    public async Task Packets_are_cut_into_what_a_dive_computer_takes(int protocol, int mtu, int length, string chunks)
    {
        var channel = new ScriptedChannel(mtu);
        Assert.True((await Link(protocol, channel).SendAsync(new byte[length])).Success);
        Assert.Equal(chunks, string.Join(' ', channel.Written.Select(chunk
            => protocol == ConnectionProtocols.DCCP2 ? $"{chunk.Length}" : $"{chunk.Length}:{chunk[0]}.{chunk[1]}")));
    }

    /// <summary>
    /// An empty packet has nothing to send. The long one would need 256 slices of 58 bytes, but
    /// their number must fit in one byte. Both are refused before the first write.
    /// </summary>
    [Theory]
    [InlineData(ConnectionProtocols.DCCP2, 0)]
    [InlineData(ConnectionProtocols.DCCP1, (255 * 58) + 1)]
    public async Task A_packet_that_can_not_be_cut_is_not_sent(int protocol, int length)
    {
        var channel = new ScriptedChannel(mtu: 247);
        Assert.Equal(13, (await Link(protocol, channel).SendAsync(new byte[length])).ErrorCode);
        Assert.Empty(channel.Written);
    }

    [Fact]
    public async Task A_packet_ends_with_the_first_piece_that_can_not_be_written()
    {
        var channel = new ScriptedChannel(mtu: 23) { FailsAt = 2 };
        Assert.False((await Link(ConnectionProtocols.DCCP2, channel).SendAsync(new byte[100])).Success);
        // 100 bytes would take five writes, so nothing was sent after the failure.
        Assert.Equal(2, channel.Written.Count);
    }

    [Fact]
    public void The_end_of_the_channel_is_told_once()
    {
        var channel = new ScriptedChannel(mtu: 23);
        var link = Link(ConnectionProtocols.DCCP2, channel);
        var heard = new List<(object?, string)>();
        link.OnDeviceDisconnected += (sender, id) => heard.Add((sender, id));
        channel.Disconnect();
        channel.Disconnect();
        // The sender is the link and not the channel, which is what a listener with several links
        // needs.
        Assert.Equal([(link, "A1")], heard);
    }

    private static DCCPDataLink Link(int protocol, ScriptedChannel channel) => new(protocol == ConnectionProtocols.DCCP2
        ? DccpDataLinkProfile.Dccp2(channel, ConnectionKinds.LowEnergy)
        : DccpDataLinkProfile.Dccp1(channel, ConnectionKinds.LowEnergy));

    /// <summary>What can still be read once the channel has gone, after which a read ends at once.</summary>
    private static async Task<string> Received(DCCPDataLink link, ScriptedChannel channel)
    {
        // Closing first lets the last read fail at once instead of waiting out its long limit.
        // Packets already received must still be readable afterwards.
        channel.Disconnect();
        var packets = new List<string>();
        while (await link.ReadFrameAsync(600_000) is { Success: true } read) packets.Add(Convert.ToHexString(read.Data!));
        return string.Join(' ', packets);
    }
}
