/*
 * Converts between the three result interfaces by copying the values into a new ResponseAdapter,
 * so a later change to the source does not reach the copy. The Orrery interface has no exception,
 * so a result that passes through it keeps only success, code and message.
 */
namespace Corvane.Foundation;

/// <summary>Hands a result of one layer on to another.</summary>
public static class ResponseDTOExtensions
{
    public static Response.IResponseDTO ToMediationResponseDTO(this IDeviceResponse sourceDto)
        => Copy(sourceDto.Success, sourceDto.ErrorCode, sourceDto.ErrorMessage, sourceDto.Exception);

    public static Response.IResponseDTO ToMediationResponseDTO(this Orrery.IResponseDTO sourceDto)
        => Copy(sourceDto.Success, sourceDto.ErrorCode, sourceDto.ErrorMessage);

    public static IDeviceResponse ToDeviceResponseDTO(this Response.IResponseDTO sourceDto)
        => Copy(sourceDto.Success, sourceDto.ErrorCode, sourceDto.ErrorMessage, sourceDto.Exception);

    public static IDeviceResponse ToDeviceResponseDTO(this Orrery.IResponseDTO sourceDto)
        => Copy(sourceDto.Success, sourceDto.ErrorCode, sourceDto.ErrorMessage);

    public static Orrery.IResponseDTO ToOrreryResponseDTO(this Response.IResponseDTO sourceDto)
        => Copy(sourceDto.Success, sourceDto.ErrorCode, sourceDto.ErrorMessage);

    /// <summary>
    /// Converts the source first, so that the overload below holds the assignments for both kinds.
    /// </summary>
    public static Response.IResponseDTO PropagateErrorFrom(this Response.IResponseDTO responseDto, IDeviceResponse sourceDto)
        => responseDto.PropagateErrorFrom(sourceDto.ToMediationResponseDTO());

    public static Response.IResponseDTO PropagateErrorFrom(this Response.IResponseDTO responseDto, Response.IResponseDTO sourceDto)
    {
        // Success is overwritten along with the rest, so a source that succeeded also clears an
        // error that responseDto held before.
        responseDto.Success = sourceDto.Success;
        responseDto.ErrorCode = sourceDto.ErrorCode;
        responseDto.ErrorMessage = sourceDto.ErrorMessage;
        responseDto.Exception = sourceDto.Exception;
        return responseDto;
    }

    private static ResponseAdapter Copy(bool success, int errorCode, string? errorMessage, Exception? exception = null)
        => new() { Success = success, ErrorCode = errorCode, ErrorMessage = errorMessage, Exception = exception };
}
