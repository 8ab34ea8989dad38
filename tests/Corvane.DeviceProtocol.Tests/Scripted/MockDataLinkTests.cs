/*
 * Checks how MockDataLink picks its reply from a script: the first line whose bytes the request
 * begins with wins, and a request that fits none leaves nothing to read.
 */
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public class MockDataLinkTests
{
    [Theory]
    [InlineData(new byte[] { 1, 2, 3 }, new byte[] { 9, 9 })]
    [InlineData(new byte[] { 1, 7, 3, 4 }, new byte[] { 9, 4 })]
    [InlineData(new byte[] { 1, 2, 4 }, new byte[] { 8 })]
    [InlineData(new byte[] { 1, 2 }, null)]
    public async Task The_first_line_that_a_request_begins_with_answers(byte[] request, byte[]? reply)
    {
        // Request 1, 7, 3, 4 fits the first line because offset 1 is ignored. Its byte at 3 goes
        // to offset 1 of the reply, which gives 9, 4, and offset 5 lies outside the reply and
        // changes nothing.
        var link = new MockDataLink(
            [
                new() { MatchMessage = [1, 2, 3], MatchIgnoreOffsets = [1], ReplyBytes = [9, 9], ReflectedReplyBytes = [(3, 1), (0, 5)] },
                new() { MatchMessage = [1, 2, 4], ReplyBytes = [8] },
                new() { MatchMessage = [1, 2, 4], ReplyBytes = [7] },
            ],
            ConnectionKinds.Classic);
        var ready = 0;
        link.OnBlockReady += (_, _) => ready++;
        Assert.True((await link.SendAsync(SLIPUtil.Encode(request))).Success);
        Assert.Equal(reply is null ? 0 : 1, ready);
        Assert.Equal(reply, (await link.ReadFrameAsync(0)).Data);
        Assert.Equal(-100, (await link.ReadFrameAsync(60_000)).ErrorCode);
    }

    [Fact]
    public async Task What_is_no_packet_gets_an_empty_answer()
    {
        var link = new MockDataLink([], ConnectionKinds.Classic);
        // These bytes lack the C0 that ends a SLIP packet.
        await link.SendAsync([1, 2]);
        Assert.Empty((await link.ReadFrameAsync(0)).Data!);
    }
}
