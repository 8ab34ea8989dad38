/*
 * Reads the list of dives, logs and whole memory from the dive computer, and writes firmware and
 * startup images to it. Reads end in Upload and writes in Send, which leave the blocks to
 * _transport and turn its reply into a DeviceResponse. Native and diagnostic logs first ask
 * QueryLogUploadSupport whether the stream can be compressed.
 */
namespace Corvane.DeviceProtocol;

/// <content>Whole pieces of the dive computer's memory. Its upper addresses choose what is meant.</content>
public partial class LoopbusCommunicator
{
    private const uint FirmwareMemory = 0x08000000;
    private const uint StartupImageMemory = 0x10000000;
    private const uint NativeLogMemory = 0x80000000;
    private const uint DiagnosticLogMemory = 0xB0000000;
    private const uint BrennicLogMemory = 0xC0000000;
    private const uint WholeLogMemory = 0xDD000000;
    private const uint ManifestMemory = 0xE0000000;

    /// <summary>48 records of 32 bytes.</summary>
    private const uint ManifestSize = 0x600;
    private const uint WholeLogSize = 131_200;
    private const int Plain = 0;

    /// <summary>
    /// The address is the same at each call. The dive computer itself moves on to older records, so
    /// no position is kept here.
    /// </summary>
    public Task<DeviceResponse<byte[]>> GetManifestAsync() => GetRegion(ManifestMemory, ManifestSize, Plain);

    public Task<DeviceResponse<byte[]>> GetBrennicLogsAsync(bool compressed)
        => GetRegion(WholeLogMemory, WholeLogSize, compressed ? LoopbusTransport.Compressed : Plain);

    /// <summary>
    /// Asks for compression without a query first, unlike the logs that go through GetSupportedLog.
    /// </summary>
    public Task<DeviceResponse<byte[]>> GetSelectiveBrennicLogAsync(uint address, uint size)
        => GetSelectiveLogAsync(BrennicLogMemory, address, size, LoopbusTransport.Compressed);

    public Task<DeviceResponse<byte[]>> GetSelectiveQnfLogAsync(uint address, uint size) => GetSupportedLog(NativeLogMemory, address, size);

    /// <summary>
    /// The request covers five times the given size, so 100 asks for 500 bytes.
    /// </summary>
    public Task<DeviceResponse<byte[]>> GetSelectiveDiagnosticLogAsync(uint address, uint size)
        => GetSupportedLog(DiagnosticLogMemory, address, unchecked(size * 5));

    public async Task<UploadFirmwareResult> SendFirmwareUpdateAsync(byte[] firmwareBytes, Action<int, int>? progress = null)
    {
        // Code 35 stands for refused firmware and 33 for a refused startup image, so a caller can
        // tell them apart.
        var sent = await Send(FirmwareMemory, firmwareBytes, progress, refused: 35);
        return new UploadFirmwareResult { Data = sent.Data }.PropagateErrorFrom(sent);
    }

    public Task<DeviceResponse<bool>> SendStartupImageAsync(byte[] imageBytes, Action<int, int>? progressBar = null)
        => Send(StartupImageMemory, imageBytes, progressBar, refused: 33);

    private Task<DeviceResponse<byte[]>> GetRegion(uint address, uint size, int dataFormat)
        => Upload(address, size, dataFormat, _ => (1, "Negative Response from dive computer. Check Upload parameters."));

    /// <summary>A log in the form in which the dive computer can give it.</summary>
    private async Task<DeviceResponse<byte[]>> GetSupportedLog(uint baseAddress, uint address, uint size)
    {
        // Asked anew for each log. A failure here ends the call before any memory is requested.
        var support = await QueryLogUploadSupport();
        if (!support.Success) return new DeviceResponse<byte[]>().PropagateErrorFrom(support);
        var isCompressed = support.Data!.SupportKind == LogSupportKind.Compressed;
        return await GetSelectiveLogAsync(baseAddress, address, size, isCompressed ? LoopbusTransport.Compressed : Plain);
    }

    /// <summary>
    /// The base picks the kind of memory and the address the place in it: 0x80000000 + 0x1200 asks
    /// for 0x80001200.
    /// </summary>
    private Task<DeviceResponse<byte[]>> GetSelectiveLogAsync(uint baseAddress, uint address, uint size, int dataFormat)
        => Upload(unchecked(baseAddress + address), size, dataFormat, code => (code, $"NEGATIVE_RESPONSE_CODE_{code}"));

    /// <param name="refusal">Code and message for what the dive computer answers when it breaks off.</param>
    private async Task<DeviceResponse<byte[]>> Upload(uint address, uint size, int dataFormat, Func<int, (int Code, string Message)> refusal)
    {
        // A refusal of the request itself comes back as a failure with the dive computer's own
        // code. Only a refusal of a later block comes as a success with a NegativeResponse, and
        // only that one reaches the refusal function.
        var reply = await _transport.UploadAsync(dataFormat, address, size, ProgressListeners());
        if (!reply.Success) return new DeviceResponse<byte[]>().PropagateErrorFrom(reply);
        // Data is the transport's whole buffer, still compressed if IsCompressed is set. Go by
        // ReceivedLength, not by the array: a list of dives of 1536 bytes comes in an array of at
        // least 4608.
        if (reply.NegativeResponse is null)
            return new() { Success = true, Data = reply.Response, ReceivedLength = reply.ReceivedLength, IsCompressed = dataFormat == LoopbusTransport.Compressed };
        var (code, message) = refusal(reply.NegativeResponse.ResponseCode);
        return new() { ErrorCode = code, ErrorMessage = message };
    }

    /// <param name="refused">The error code when the dive computer doesn't take a block.</param>
    private async Task<DeviceResponse<bool>> Send(uint address, byte[] bytes, Action<int, int>? progress, int refused)
    {
        var reply = await _transport.DownloadAsync(Plain, address, bytes, ProgressListeners(), progress);
        if (!reply.Success) return new DeviceResponse<bool>().PropagateErrorFrom(reply);
        // This covers a refused block and a refusal at the end of the transfer. A refused request
        // has already left above with the dive computer's own code.
        return reply.NegativeResponse is null
            ? new() { Success = true, Data = true }
            : new() { ErrorCode = refused, ErrorMessage = "NEGATIVE_RESPONSE_RETURNED_FROM_DC" };
    }

    /// <summary>Whoever listens when a transfer begins hears its progress to the end.</summary>
    private Action<TransferProgressEventArgs> ProgressListeners()
    {
        // Delegates don't change, so this copy keeps its listeners even if one unsubscribes during
        // the transfer.
        var listeners = OnProgress;
        return progress => listeners.Raise(this, progress);
    }
}
