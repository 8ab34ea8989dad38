namespace Corvane.DeviceProtocol;

/// <summary>What answers a request, and how everything else that may come is named.</summary>
/// <param name="Service">The request's service id.</param>
/// <param name="Malformed">Code and message for a reply that can't be read.</param>
/// <param name="MalformedRefusal">The message for a refusal that can't be read; none when this request can't be refused.</param>
internal sealed record ExpectedReply<T>(
    byte Service, ExpectedReply<T>.Parser Parse, (int Code, string Message) Malformed, string? MalformedRefusal) where T : class
{
    private const int ReplyOffset = 0x40;

    public delegate T? Parser(ReadOnlySpan<byte> dataGram);

    public (int Code, string Message) NoMessage { get; init; } = (5, "[LoopbusTransport] Error: Loopbus link message format incorrect.");

    /// <summary>
    /// The outcome that a message means, or none when it answers an earlier request: a reply that came too late must not
    /// be taken for this one's.
    /// </summary>
    /// <param name="identifier">Of the value that is read or written.</param>
    public LoopbusResponse<T>? Read(ReadOnlySpan<byte> dataGram, int? identifier)
    {
        if (dataGram.IsEmpty) return Failure(NoMessage);
        var service = dataGram[0];
        if (service == Service + ReplyOffset)
        {
            if (identifier is { } value && dataGram is [_, var high, var low, ..] && ((high << 8) | low) != value) return null;
            return Parse(dataGram) is { } reply ? new() { Success = true, Response = reply } : Failure(Malformed);
        }

        if (service == NegativeResponse.SERVICE_MESSAGE_ID)
        {
            var refusal = NegativeResponse.Parse(dataGram);
            if (refusal is not null && refusal.RequestServiceId != Service) return null;
            if (MalformedRefusal is not null) return refusal is null ? Failure((2, MalformedRefusal)) : new() { Success = true, NegativeResponse = refusal };
        }

        return AnswersAnotherRequest(service)
            ? null
            : Failure((4, $"[LoopbusTransport] Error: Unexpected ServiceMessage. {typeof(T).Name} [{service}]"));
    }

    private static bool AnswersAnotherRequest(byte service) => service - ReplyOffset is
        ReadDataByIdentifierMessage.SERVICE_MESSAGE_ID or WriteDataByIdentifierMessage.SERVICE_MESSAGE_ID or
        RequestDownloadMessage.SERVICE_MESSAGE_ID or RequestUploadMessage.SERVICE_MESSAGE_ID or
        TransferDataMessage.SERVICE_MESSAGE_ID or RequestTransferExitMessage.SERVICE_MESSAGE_ID;

    private static LoopbusResponse<T> Failure((int Code, string Message) failure) => new() { ErrorCode = failure.Code, ErrorMessage = failure.Message };
}
