namespace Corvane.DeviceProtocol;

/// <content>Whole pieces of a dive computer's memory, in blocks. A transfer that fails is left as it is.</content>
internal partial class LoopbusTransport
{
    /// <summary>The data format of a stream that the dive computer compresses, and that ends with a block whose last byte is 0.</summary>
    public const int Compressed = 0x10;

    private const int DownloadTimeout = 25_000;
    private const int DownloadBlockTimeout = 25_001;

    /// <summary>No dive computer has more memory: a larger piece is asked for only if the list of dives is damaged.</summary>
    private const uint LargestUpload = 64 << 20;

    /// <summary>How many times the size asked for may come before a stream counts as endless.</summary>
    private const int LongestStream = 16;

    /// <summary>Sends data to the dive computer.</summary>
    /// <param name="progressAction">Gets the bytes sent and all bytes, before each block.</param>
    /// <returns>What the dive computer says at the end; older ones judge the data.</returns>
    public async Task<LoopbusResponse<RequestTransferExitResponse>> DownloadAsync(
        int dataFormat, uint memAddress, byte[] dataBytes, Action<TransferProgressEventArgs> onProgress, Action<int, int>? progressAction)
    {
        var result = new LoopbusResponse<RequestTransferExitResponse>();
        var start = MachinePorts.Clock.GetTimestamp();
        var request = await Ask(new RequestDownloadMessage(dataFormat, memAddress, (uint)dataBytes.Length).DataGram, DownloadResponse, DownloadTimeout);
        if (!request.Success) return result.PropagateErrorFrom(request);
        if (request.NegativeResponse is { } refusal) return Refused<RequestTransferExitResponse>(refusal, "DOWNLOAD_REQUEST_NEGATIVE_RESPONSE");

        var blockSize = (int)Math.Min(request.Response!.MaxBlockLength, ConnectionProtocols.LongestDataGram) - 2;
        var sent = 0;
        for (var counter = 1; sent < dataBytes.Length; counter = NextBlock(counter))
        {
            if (blockSize <= 0) return new() { ErrorCode = LinkStatusCode.SEND_SIZE_ERROR, ErrorMessage = "The dive computer takes no data." };
            progressAction.Raise(sent, dataBytes.Length);
            var block = dataBytes.AsMemory(sent, Math.Min(blockSize, dataBytes.Length - sent));
            var sending = await SendDCLinkMessageAsync(new TransferDataMessage(counter, block).DataGram);
            if (!sending.Success) return BlockFailed(sending, "sendDCLinkMessage");
            var reply = await Expect(DataResponse, DownloadBlockTimeout);
            if (!reply.Success) return BlockFailed(reply, "ExpectTransferDataResponseAsync");
            if (reply.NegativeResponse is not null) return new() { Success = true, NegativeResponse = reply.NegativeResponse };
            sent += block.Length;
            onProgress(new(TransferDirection.Send, sent, dataBytes.Length));
        }

        var exit = await Ask(new RequestTransferExitMessage().DataGram, ExitResponse, DownloadTimeout);
        if (exit.Success) Logger.Debug($"Download to DC took {MachinePorts.Clock.GetElapsedTime(start)} and sent {sent} bytes. Expected to send {dataBytes.Length}");
        return exit;
    }

    /// <summary>
    /// Fetches a piece of the dive computer's memory. What comes back is longer than what was received: zeros follow,
    /// and a compressed stream that was cut off at a zero ends just like a whole one.
    /// </summary>
    public async Task<LoopbusResponse<byte[]>> UploadAsync(int dataFormat, uint memAddress, uint memSize, Action<TransferProgressEventArgs> onProgress)
    {
        if (memSize > LargestUpload)
            return new() { ErrorCode = DeviceResponseCodes.OUT_OF_RANGE, ErrorMessage = $"No dive computer holds a piece of {memSize} bytes." };

        var result = new LoopbusResponse<byte[]>();
        var start = MachinePorts.Clock.GetTimestamp();
        var request = await Ask(new RequestUploadMessage(dataFormat, memAddress, memSize).DataGram, UploadResponse, ReplyTimeout).ConfigureAwait(false);
        if (!request.Success) return result.PropagateErrorFrom(request);
        if (request.NegativeResponse is { } refusal) return Refused<byte[]>(refusal, message: null);

        var buffer = new byte[3 * memSize];
        var received = 0;
        for (var counter = 1; dataFormat == Compressed ? received == 0 || buffer[received - 1] != 0 : received < memSize; counter = NextBlock(counter))
        {
            var reply = await Ask(new TransferDataMessage(counter).DataGram, DataResponse, ReplyTimeout).ConfigureAwait(false);
            if (!reply.Success) return result.PropagateErrorFrom(reply);
            if (reply.NegativeResponse is not null) return new() { Success = true, NegativeResponse = reply.NegativeResponse };
            var block = reply.Response!.Data;
            if (block.Length == 0 || received + block.Length > LongestStream * (long)memSize)
            {
                return new()
                {
                    ErrorCode = LinkStatusCode.RECEIVE_ERROR,
                    ErrorMessage = $"The dive computer's data has no end: {received} bytes came instead of {memSize}.",
                };
            }

            if (received + block.Length >= buffer.Length) Array.Resize(ref buffer, Math.Max(2 * buffer.Length, received + block.Length));
            block.CopyTo(buffer, received);
            received += block.Length;
            onProgress(new(TransferDirection.Receive, received, (int)memSize));
        }

        var exit = await Ask(new RequestTransferExitMessage().DataGram, ExitResponse, ReplyTimeout).ConfigureAwait(false);
        if (!exit.Success) return result.PropagateErrorFrom(exit);
        Logger.Debug($"Upload completed | Duration={MachinePorts.Clock.GetElapsedTime(start)} | BytesReceived={received} | ExpectedBytes={memSize}");
        return new() { Success = true, Response = buffer, ReceivedLength = received };
    }

    private static int NextBlock(int counter) => (counter + 1) & 0xFF;

    private static LoopbusResponse<T> Refused<T>(NegativeResponse refusal, string? message)
        => new() { ErrorCode = refusal.ResponseCode, ErrorMessage = message, NegativeResponse = refusal };

    private static LoopbusResponse<RequestTransferExitResponse> BlockFailed(IDeviceResponse cause, string step)
    {
        Logger.Debug($"Firmware update Failed in download async {step}: error message: '{cause.ErrorCode}' '{cause.ErrorMessage}'");
        var result = new LoopbusResponse<RequestTransferExitResponse>().PropagateErrorFrom(cause);
        result.ErrorMessage += $" ({step})";
        return result;
    }
}
