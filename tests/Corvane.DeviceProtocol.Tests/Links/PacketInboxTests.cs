/*
 * Checks how PacketInbox matches packets with readers, whichever of them comes first, and what a
 * cancelled read or a closed inbox gives.
 */
namespace Corvane.DeviceProtocol.Tests;

public class PacketInboxTests
{
    private readonly PacketInbox _inbox = new();

    [Fact]
    public async Task Packets_go_to_the_readers_in_the_order_of_both()
    {
        var first = _inbox.Read(10_000);
        var second = _inbox.Read(10_000);
        for (byte packet = 1; packet <= 3; packet++) _inbox.Add([packet]);
        // The third read starts when packet 3 is already held, while the first two were waiting
        // before any packet came.
        var packets = await Task.WhenAll(first, second, _inbox.Read(10_000));
        Assert.Equal([1, 2, 3], packets.Select(read => (int)read.Data![0]));
    }

    [Fact]
    public async Task A_read_that_was_given_up_takes_no_packet_with_it()
    {
        using var givenUp = new CancellationTokenSource();
        var read = _inbox.Read(10_000, givenUp.Token);
        await givenUp.CancelAsync();
        _inbox.Add([7]);
        Assert.Equal((false, 10), ((await read).Success, (await read).ErrorCode));
        // A timeout of 0 fails although packet 7 is held, and leaves it for the next read.
        Assert.False((await _inbox.Read(0)).Success);
        Assert.Equal([7], (await _inbox.Read(1)).Data);
    }

    [Fact]
    public async Task A_closed_inbox_gives_what_it_holds_and_keeps_nobody_waiting()
    {
        _inbox.Add([1]);
        _inbox.Close();
        Assert.Equal([1], (await _inbox.Read(600_000)).Data);
        Assert.False((await _inbox.Read(600_000)).Success);
    }
}
