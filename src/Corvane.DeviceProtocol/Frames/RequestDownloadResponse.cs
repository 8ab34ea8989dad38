namespace Corvane.DeviceProtocol;

/// <summary>The dive computer is ready to take data.</summary>
/// <param name="maxBlockLength">Of a whole message with a block: two bytes more than its data. 0 when it isn't told.</param>
public sealed class RequestDownloadResponse(uint maxBlockLength)
{
    public uint MaxBlockLength => maxBlockLength;

    /// <summary>The high half of the second byte tells how many bytes the length has.</summary>
    public static RequestDownloadResponse? Parse(ReadOnlySpan<byte> dataGram)
        => dataGram is [_, var format, .. var length] && format >> 4 is <= 4 and var bytes && bytes <= length.Length
            ? new(BitBuddy.ToUint(length, 0, bytes))
            : null;
}
