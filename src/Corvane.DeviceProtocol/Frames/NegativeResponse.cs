namespace Corvane.DeviceProtocol;

/// <summary>The dive computer refuses a request.</summary>
public sealed class NegativeResponse(int requestServiceId, int responseCode)
{
    public const byte SERVICE_MESSAGE_ID = 0x7F;

    public int RequestServiceId => requestServiceId;

    /// <summary>The reason, mostly one of those of ISO 14229.</summary>
    public int ResponseCode => responseCode;

    public byte[] DataGram => [SERVICE_MESSAGE_ID, (byte)requestServiceId, (byte)responseCode];

    public static NegativeResponse? Parse(ReadOnlySpan<byte> dataGram)
        => dataGram is [SERVICE_MESSAGE_ID, var service, var code] ? new(service, code) : null;
}
