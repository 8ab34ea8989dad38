/*
 * Checks when DataLinkKeepAlive puts its own request on a link that is otherwise idle. The
 * keep-alive wraps a ScriptedLink, which notes the packets it is given and answers from a script.
 * Pass moves the clock of the pumped loop, so four seconds take no real time. A test uses the
 * link, lets time pass and then compares Ticks, the number of noted packets that equal the
 * keep-alive's request byte for byte.
 */
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public sealed class DataLinkKeepAliveTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    /// <summary>
    /// The script answers the keep-alive's request at once and is silent on others, so one tick
    /// does not hold up the next.
    /// </summary>
    private readonly ScriptedLink _link = new(ConnectionProtocols.DCCP1) { Answer = request => request is [0x22, 0x80, 0x10] ? [SerialNumber] : [] };
    private readonly DataLinkKeepAlive _keepAlive;

    public DataLinkKeepAliveTests() => _keepAlive = new(_link);

    private static byte[] SerialNumber => [0x62, 0x80, 0x10, 1];

    /// <summary>
    /// The first four bytes are the header that ScriptedLink cuts off for DCCP1, 22 80 10 is the
    /// request that Answer knows, and C0 ends the SLIP packet.
    /// </summary>
    private static byte[] Tick => [0xFF, 0x80, 4, 0, 0x22, 0x80, 0x10, 0xC0];

    private int Ticks => _link.Packets.Count(packet => packet.SequenceEqual(Tick));

    public void Dispose()
    {
        _keepAlive.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void An_idle_link_is_used_every_four_seconds_once_somebody_has_used_it()
    {
        Pass(60);
        Assert.Equal(0, Ticks);
        Send(new ReadDataByIdentifierMessage(0x8011).DataGram);
        Pass(3.9);
        Assert.Equal(0, Ticks);
        Pass(0.2);
        Assert.Equal(1, Ticks);
        // 4.1 seconds have gone since the request. Eight more make 12.1, which takes in the ticks
        // at 8 and 12.
        Pass(8);
        Assert.Equal(3, Ticks);
    }

    [Fact]
    public void A_reply_that_somebody_waits_for_is_left_alone()
    {
        var read = _keepAlive.ReadFrameAsync(20_000);
        Pass(15);
        Assert.Equal(0, Ticks);
        _link.Say(1);
        Assert.True(_loop.PumpUntil(read).Success);
        // Nothing was sent before, so reading counts as use too, and the four seconds run from the
        // reply.
        Pass(4);
        Assert.Equal(1, Ticks);
    }

    [Fact]
    public void A_request_waits_until_the_keep_alive_has_its_reply()
    {
        _link.Answer = _ => [];
        Send([1]);
        // The tick goes out here and stays unanswered, so a request sent now could take the tick's
        // reply for its own.
        Pass(4);
        var sent = _keepAlive.SendAsync(_link.Packets[0]);
        Assert.Equal((2, false), (_link.Packets.Count, sent.IsCompleted));
        _link.Say(SerialNumber);
        Assert.True(_loop.PumpUntil(sent).Success);
        Assert.Equal(3, _link.Packets.Count);
    }

    [Theory]
    [InlineData(ConnectionProtocols.DCCP1)]
    [InlineData(ConnectionProtocols.DCCP2)]
    public void Nothing_comes_between_the_blocks_of_a_firmware(int protocol)
    {
        var link = new ScriptedLink(protocol);
        using var keepAlive = new DataLinkKeepAlive(link);
        Send(new RequestDownloadMessage(0, 0x08000000, 200_000).DataGram, keepAlive);
        Pass(20);
        Assert.Single(link.Packets);
    }

    [Fact]
    public void An_upload_as_long_as_a_firmware_request_does_not_end_it()
    {
        Send(new RequestUploadMessage(0, 0x80000000, 70_000).DataGram);
        Pass(4);
        Assert.Equal(1, Ticks);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void It_ends_with_the_link_and_with_its_user(bool byLink)
    {
        Send([1]);
        if (byLink) _link.Disconnect();
        else _keepAlive.Dispose();
        // ScriptedLink goes on noting packets after Disconnect, so a late tick would be counted.
        Send([1]);
        Pass(20);
        Assert.Equal(0, Ticks);
    }

    private void Send(byte[] message, DataLinkKeepAlive? keepAlive = null)
    {
        keepAlive ??= _keepAlive;
        _loop.PumpUntil(keepAlive.SendAsync(ConnectionProtocols.GetProtocolSlipPacket(keepAlive.ConnectionProtocol, 0xFF, 1, 0, message)));
    }

    private void Pass(double seconds) => _loop.Advance(TimeSpan.FromSeconds(seconds));
}
