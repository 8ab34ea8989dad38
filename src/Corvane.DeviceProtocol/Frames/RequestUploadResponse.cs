namespace Corvane.DeviceProtocol;

/// <summary>The dive computer is ready to give data.</summary>
public sealed class RequestUploadResponse(uint maxBlockLength)
{
    public uint MaxBlockLength => maxBlockLength;

    public static RequestUploadResponse? Parse(ReadOnlySpan<byte> dataGram)
        => dataGram is [0x75, _, _, ..] && RequestDownloadResponse.Parse(dataGram) is { } reply ? new(reply.MaxBlockLength) : null;
}
