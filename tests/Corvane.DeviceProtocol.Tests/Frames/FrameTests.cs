namespace Corvane.DeviceProtocol.Tests;

public class FrameTests
{
    [Theory]
    [InlineData("C0DB", "DBDCDBDDC0")]
    [InlineData("", "C0")]
    [InlineData("0102", "0102C0")]
    public void A_packet_ends_with_the_only_C0_in_it(string frame, string packet)
        => Assert.Equal(packet, Convert.ToHexString(SLIPUtil.Encode(Convert.FromHexString(frame))));

    [Theory]
    [InlineData("C0C001C002C0", "01")]
    [InlineData("DB41DBDCDBDDC0", "41C0DB")]
    [InlineData("0102", null)]
    [InlineData("C0", null)]
    [InlineData("", null)]
    public void The_first_whole_frame_is_taken_out_of_a_packet(string packet, string? frame)
        => Assert.Equal(frame, SLIPUtil.Decode(Convert.FromHexString(packet)) is { } found ? Convert.ToHexString(found) : null);

    [Fact]
    public void Messages_have_the_bytes_that_dive_computers_know()
    {
        (string Expected, byte[] Actual)[] messages =
        [
            ("22A15E", new ReadDataByIdentifierMessage(0xA15E).DataGram),
            ("628010313233", new ReadDataByIdentifierResponse(0x8010, "123"u8.ToArray()).DataGram),
            ("2E907600", new WriteDataByIdentifierMessage(0x9076, [0]).DataGram),
            ("6E9076", new WriteDataByIdentifierResponse(0x9076).DataGram),
            ("350024E00000000600", new RequestUploadMessage(0, 0xE0000000, 0x600).DataGram),
            ("34101012", new RequestDownloadMessage(0x10, 0, 0x12).DataGram),
            ("3601", new TransferDataMessage(0x101).DataGram),
            ("36020A0B", new TransferDataMessage(2, new byte[] { 10, 11 }).DataGram),
            ("37", new RequestTransferExitMessage().DataGram),
            ("7F2231", new NegativeResponse(0x22, 0x31).DataGram),
            ("FF010400228010", new LoopbusLinkMessageDCCP1(0xFF, 1, 0, [0x22, 0x80, 0x10]).DataGram),
            ("FF01000003228010", new LoopbusLinkMessageDCCP2(0xFF, 1, 0, [0x22, 0x80, 0x10]).DataGram),
        ];
        Assert.Equal(messages.Select(message => message.Expected), messages.Select(message => Convert.ToHexString(message.Actual)));
    }

    [Theory]
    [InlineData(ConnectionProtocols.DCCP1, "01FF050062801041", "62801041")]
    [InlineData(ConnectionProtocols.DCCP1, "01FF030062801041", "6280")]
    [InlineData(ConnectionProtocols.DCCP1, "01FF0100", "")]
    [InlineData(ConnectionProtocols.DCCP1, "01FF0000", null)]
    [InlineData(ConnectionProtocols.DCCP1, "01FF060062801041", null)]
    [InlineData(ConnectionProtocols.DCCP1, "01FF01", null)]
    [InlineData(ConnectionProtocols.DCCP2, "01FF00000462801041", "62801041")]
    [InlineData(ConnectionProtocols.DCCP2, "01FF0000026280104100", "6280")]
    [InlineData(ConnectionProtocols.DCCP2, "01FF00000562801041", null)]
    [InlineData(ConnectionProtocols.DCCP2, "01FF000000", null)]
    public void A_frame_gives_its_message_only_if_all_of_it_is_there(int protocol, string frame, string? message)
    {
        var parsed = ConnectionProtocols.ParseMessage(protocol, Convert.FromHexString(frame));
        Assert.Equal(message, parsed is null ? null : Convert.ToHexString(parsed.Data));
    }

    [Theory]
    [InlineData("74200102", 258u)]
    [InlineData("7400", 0u)]
    [InlineData("744000010000", 65536u)]
    [InlineData("742001", null)]
    [InlineData("74500000000001", null)]
    [InlineData("74", null)]
    public void The_longest_block_is_as_long_as_its_bytes_say(string reply, uint? length)
        => Assert.Equal(length, RequestDownloadResponse.Parse(Convert.FromHexString(reply))?.MaxBlockLength);

    [Fact]
    public void On_the_first_generation_a_long_message_has_its_length_where_the_type_was()
    {
        var packet = ConnectionProtocols.GetProtocolSlipPacket(ConnectionProtocols.DCCP1, 0xFF, 1, 0, new byte[300]);
        Assert.Equal([0xFF, 1, 0x2D, 0x01, 0], packet[..5]);
    }
}
