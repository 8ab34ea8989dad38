/*
 * Sends a request over the data link and waits for the reply that belongs to it. Ask has
 * SendDCLinkMessageAsync wrap and send the message, then Expect reads frames until one fits the
 * ExpectedReply or the read fails. Memory transfers run on the same methods, block by block.
 * Nothing here queues requests, so callers must let one exchange end before the next: two at once
 * would read each other's frames.
 */
namespace Corvane.DeviceProtocol;

/// <summary>
/// Sends requests to a dive computer and gives what comes back: one exchange at a time, no request twice.
/// </summary>
internal sealed partial class LoopbusTransport(IDeviceDataLink dataLink, int targetAddress)
{
    private const int ApplicationAddress = 0xFF;
    private const int ReplyTimeout = 10_000;

    /// <summary>
    /// Holds the service id, the parser and the errors for a malformed reply or refusal. It is
    /// shared by all reads, so the identifier of a single request is not in it but goes to Expect
    /// separately.
    /// </summary>
    private static readonly ExpectedReply<ReadDataByIdentifierResponse> RdbiResponse = new(
        ReadDataByIdentifierMessage.SERVICE_MESSAGE_ID, ReadDataByIdentifierResponse.Parse,
        (3, "[LoopbusTransport] Error: Read Data By Identifier Response format incorrect."),
        "[LoopbusTransport] Error: NegativeResponseMessage format incorrect.");

    private static readonly ExpectedReply<WriteDataByIdentifierResponse> WdbiResponse = new(
        WriteDataByIdentifierMessage.SERVICE_MESSAGE_ID, WriteDataByIdentifierResponse.Parse,
        (3, "[LoopbusTransport] Error: Write Data By Identifier Response format incorrect."),
        "[LoopbusTransport] Error: NegativeResponseMessage format incorrect.");

    private static readonly ExpectedReply<RequestDownloadResponse> DownloadResponse = new(
        RequestDownloadMessage.SERVICE_MESSAGE_ID, RequestDownloadResponse.Parse,
        (2, "[LoopbusTransport] RequestDownloadResponseMessage format incorrect."),
        "[LoopbusTransport] Error: Negative Response Parse fail.");

    private static readonly ExpectedReply<RequestUploadResponse> UploadResponse = new(
        RequestUploadMessage.SERVICE_MESSAGE_ID, RequestUploadResponse.Parse,
        (2, "[LoopbusTransport] RequestUploadResponseMessage format incorrect."),
        "[LoopbusTransport] Error: Negative Response Parse fail.");

    /// <summary>
    /// A malformed block gives code 4, whereas a malformed answer to the transfer request gives 2
    /// and one to the exit gives 3.
    /// </summary>
    private static readonly ExpectedReply<TransferDataResponse> DataResponse = new(
        TransferDataMessage.SERVICE_MESSAGE_ID, TransferDataResponse.Parse,
        (4, "[LoopbusTransport] Error: transferDataResponse Parse fail."),
        "[LoopbusTransport] Error: Negative Response Parse fail.")
    {
        NoMessage = (2, "Loopbus parse fail."),
    };

    private static readonly ExpectedReply<RequestTransferExitResponse> ExitResponse = new(
        RequestTransferExitMessage.SERVICE_MESSAGE_ID, RequestTransferExitResponse.Parse,
        (3, "[LoopbusTransport] RequestTransferExitResponse format incorrect."),
        MalformedRefusal: null);

    /// <summary>
    /// The identifier goes into the message and also to Expect, so that a late answer about another
    /// value isn't taken for this one.
    /// </summary>
    public Task<LoopbusResponse<ReadDataByIdentifierResponse>> SendRDBIAsync(int rdbiNumber)
        => Ask(new ReadDataByIdentifierMessage(rdbiNumber).DataGram, RdbiResponse, ReplyTimeout, rdbiNumber);

    public Task<LoopbusResponse<WriteDataByIdentifierResponse>> SendWDBIAsync(int wdbiNumber, byte[] data)
        => Ask(new WriteDataByIdentifierMessage(wdbiNumber, data).DataGram, WdbiResponse, ReplyTimeout, wdbiNumber);

    /// <summary>
    /// The result tells only whether the packet was sent. No frame is read afterwards.
    /// </summary>
    public Task<DataLinkSendResult> SendWDBIWithoutResponseAsync(int wdbiNumber, byte[] data)
        => SendDCLinkMessageAsync(new WriteDataByIdentifierMessage(wdbiNumber, data).DataGram);

    /// <summary>
    /// If sending fails, that error is returned at once, without waiting for a reply or sending
    /// again.
    /// </summary>
    private async Task<LoopbusResponse<T>> Ask<T>(byte[] dataGram, ExpectedReply<T> expected, int timeout, int? identifier = null) where T : class
    {
        var sent = await SendDCLinkMessageAsync(dataGram).ConfigureAwait(false);
        return sent.Success ? await Expect(expected, timeout, identifier).ConfigureAwait(false) : new LoopbusResponse<T>().PropagateErrorFrom(sent);
    }

    private Task<DataLinkSendResult> SendDCLinkMessageAsync(byte[] dataGram)
    {
        // Address 0x81 is reached as 0x80; any other goes out unchanged.
        var target = targetAddress == 0x81 ? 0x80 : targetAddress;
        var packet = ConnectionProtocols.GetProtocolSlipPacket(dataLink.ConnectionProtocol, ApplicationAddress, target, messageType: 0, dataGram);
        Logger.Spam($"LoopbusTransport SendAsync[{dataLink.GetType().Name}]: {packet.ToHexString()}");
        return dataLink.SendAsync(packet);
    }

    /// <param name="timeout">Milliseconds for the reply, whatever else comes before it.</param>
    private async Task<LoopbusResponse<T>> Expect<T>(ExpectedReply<T> expected, int timeout, int? identifier = null) where T : class
    {
        var start = MachinePorts.Clock.GetTimestamp();
        while (true)
        {
            // Each read gets only what is left of the timeout: if a late reply is skipped after
            // 4,000 of 10,000 ms, 6,000 remain. The loop has no time check of its own and relies
            // on ReadFrameAsync to fail when nothing is left.
            var read = await dataLink.ReadFrameAsync(timeout - (int)MachinePorts.Clock.GetElapsedTime(start).TotalMilliseconds).ConfigureAwait(false);
            if (!read.Success) return new LoopbusResponse<T>().PropagateErrorFrom(read);
            byte[]? frame;
            try
            {
                frame = SLIPUtil.Decode(read.Data);
            }
            catch (FormatException ex)
            {
                // A frame that can't be decoded ends the exchange with code 1; it isn't skipped
                // like a late reply.
                return new() { ErrorCode = 1, ErrorMessage = ex.Message, Exception = ex };
            }

            // A frame without a message is passed on as null, and the ExpectedReply decides what
            // that means.
            var message = frame is null ? null : dataLink.ParseMessage(frame);
            // Null means that the frame belongs to another request, so the loop reads on within
            // the same time limit.
            if (expected.Read(message?.Data, identifier) is { } reply) return reply;
            Logger.Debug($"LoopbusTransport skips a late reply: {read.Data!.ToHexString()}");
        }
    }
}
