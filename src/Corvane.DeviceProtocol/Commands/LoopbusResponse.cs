namespace Corvane.DeviceProtocol;

/// <summary>
/// How an exchange ended. A success has a <see cref="Response"/>, or a <see cref="NegativeResponse"/> if the dive computer refused.
/// </summary>
internal sealed class LoopbusResponse<T> : BaseResponse
{
    public T? Response { get; set; }

    public NegativeResponse? NegativeResponse { get; set; }

    /// <inheritdoc cref="DeviceResponse{T}.ReceivedLength"/>
    public int ReceivedLength { get; set; }
}
