using Corvane.LogBook.Accounts;
using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

/// <summary>Calls for an account whose answer comes in the cloud's envelope.</summary>
internal static class CloudServiceAuth
{
    /// <summary>A call that fails is answered with an envelope, too, which tells why.</summary>
    public static async Task<ResponseDto<T>> InvokeLambdaAuth<T>(
        this LambdAuthLogin login, CredentialSource credentials, string function, string payload, CancellationToken cancellation = default)
    {
        var result = await login.InvokeLambdaAsync(function, payload, credentials, cancellation);
        if (result.succeeded) return ReadEnvelope<T>(result.responseObject);
        var failure = ReadEnvelope<T>(result.FailureMessage ?? "");
        // An answer that holds no failure is none.
        return failure.status == ResponseDto<T>.RESPONSE_OK ? Unreadable<T>() : failure;
    }

    /// <summary>What cannot be read is an envelope that says so.</summary>
    public static ResponseDto<T> ReadEnvelope<T>(string answer)
    {
        try
        {
            return answer.FromJson<ResponseDto<T>>() ?? Unreadable<T>();
        }
        catch (JsonException ex)
        {
            LogManager.Trace($"CloudService.UnAuth Error: Deserialization error [{ex.Message}]", LogManager.LOGLEVEL.DEBUG);
            return Unreadable<T>();
        }
    }

    private static ResponseDto<T> Unreadable<T>() => new() { status = ResponseDto<T>.RESPONSE_DESERIALIZE_FAIL, message = "Serialization failure" };
}
