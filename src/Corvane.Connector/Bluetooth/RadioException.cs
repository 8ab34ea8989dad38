using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>Why the radio can't do what it was asked to do.</summary>
/// <param name="code">One of <see cref="LinkStatusCode"/> or <see cref="ConnectionStatusCodes"/>.</param>
/// <param name="term">A sentence that helps a diver.</param>
public sealed class RadioException(int code, string term) : Exception(LocalizeHelper.Get(term))
{
    public int Code => code;

    /// <summary>The work's result, or one that says why there is none.</summary>
    internal static async Task<T> ToResult<T>(Func<Task<T>> work)
        where T : BaseResponse, new()
    {
        try
        {
            return await work().ConfigureAwait(false);
        }
        catch (RadioException ex)
        {
            return new() { ErrorCode = ex.Code, ErrorMessage = ex.Message };
        }
        catch (OperationCanceledException)
        {
            return new() { ErrorCode = LinkStatusCode.CONNECT_ERROR, ErrorMessage = LocalizeHelper.Get("dc_bt/connection_cancelled") };
        }
    }
}
