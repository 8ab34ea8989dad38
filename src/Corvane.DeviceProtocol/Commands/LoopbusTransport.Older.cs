namespace Corvane.DeviceProtocol;

/// <content>How the oldest way of speaking with dive computers asks for memory, and for anything else.</content>
internal partial class LoopbusTransport
{
    private const int BlockReply = 0x76;
    private const int TransferSuspended = 0x71;
    private const int WrongCounter = 0x73;
    private const int WrongOrder = 0x24;

    /// <summary>Empty blocks that a dive computer may send while it needs a moment.</summary>
    private const int MostEmptyBlocks = 255;

    /// <summary>Sends any request. What comes back is the whole reply.</summary>
    public Task<LoopbusResponse<byte[]>> SendRequestAsync(byte[] request)
    {
        var expected = new ExpectedReply<byte[]>(request[0], reply => reply.ToArray(), default, "");
        var namesValue = request is [ReadDataByIdentifierMessage.SERVICE_MESSAGE_ID or WriteDataByIdentifierMessage.SERVICE_MESSAGE_ID, _, _, ..];
        return Ask(request, expected, ReplyTimeout, namesValue ? (request[1] << 8) | request[2] : null);
    }

    /// <summary>
    /// Fetches exactly as much memory as is asked for: zeros follow a compressed stream that ends before. Blocks are counted,
    /// and the dive computer hears which one was wrong.
    /// </summary>
    public async Task<LoopbusResponse<byte[]>> UploadExactlyAsync(int dataFormat, uint memAddress, uint memSize, Action<int> onProgress)
    {
        if (memSize > LargestUpload) return Failed($"No dive computer holds a piece of {memSize} bytes");
        var request = await Ask(new RequestUploadMessage(dataFormat, memAddress, memSize).DataGram, UploadResponse, ReplyTimeout);
        if (request.Response is not { MaxBlockLength: > 2 and var longest }) return Failed(request.Success ? "No data is given" : request.ErrorMessage);

        var memory = new byte[memSize];
        var (received, empty) = (0, 0);
        var hasEnded = false;
        for (var counter = 1; !hasEnded; counter = NextBlock(counter))
        {
            var reply = await Ask(new TransferDataMessage(counter).DataGram, DataResponse, ReplyTimeout);
            if (reply.Response is not { Data: var block } answer) return Failed(reply.Success ? "Negative Response" : reply.ErrorMessage);
            if (block.Length > longest) return await RefuseBlock(WrongOrder, "Transfer data response invalid");
            if (!block.AsSpan().TryCopyTo(memory.AsSpan(received))) return await RefuseBlock(TransferSuspended, "Transfer has gone oversize");
            if (answer.BlockCounter != counter) return await RefuseBlock(WrongCounter, "Block counter in wrong position");
            if (block.Length == 0 && ++empty > MostEmptyBlocks) return Failed("No data comes");
            received += block.Length;
            onProgress(received);
            hasEnded = received == memSize || dataFormat != 0 && block is [.., 0];
        }

        var exit = await Ask(new RequestTransferExitMessage().DataGram, ExitResponse, ReplyTimeout);
        return exit.Success ? new() { Success = true, Response = memory } : Failed(exit.ErrorMessage);

        static LoopbusResponse<byte[]> Failed(string? reason) => new() { ErrorCode = LinkStatusCode.RECEIVE_ERROR, ErrorMessage = reason };

        async Task<LoopbusResponse<byte[]>> RefuseBlock(int code, string reason)
        {
            await SendDCLinkMessageAsync(new NegativeResponse(BlockReply, code).DataGram);
            return Failed(reason);
        }
    }
}
