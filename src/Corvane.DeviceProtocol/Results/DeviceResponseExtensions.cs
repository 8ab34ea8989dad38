namespace Corvane.DeviceProtocol;

public static class DeviceResponseExtensions
{
    /// <summary>What the dive computer sent, without the zeros behind it.</summary>
    public static byte[] ReceivedBytes(this DeviceResponse<byte[]> transfer) => transfer.Data?[..transfer.ReceivedLength] ?? [];

    /// <summary>Hands a lower layer's outcome up unchanged.</summary>
    public static T PropagateErrorFrom<T>(this T response, IDeviceResponse source) where T : BaseResponse
    {
        response.Success = source.Success;
        response.ErrorCode = source.ErrorCode;
        response.ErrorMessage = source.ErrorMessage;
        response.Exception = source.Exception;
        return response;
    }
}
