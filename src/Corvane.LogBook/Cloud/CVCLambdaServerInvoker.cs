using Corvane.SyncFramework;
using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

/// <summary>The way of the sync framework to the functions of the cloud. The caller's <see cref="CredentialSource"/> is in his credentials.</summary>
internal sealed class CVCLambdaServerInvoker(LambdAuthLogin? login) : IServerInvoker
{
    private const int NoAnswer = -1;

    public async Task<InvokeResponse> Invoke(string apiFunction, AccessCredentials credentials, string payload)
    {
        if (login is null || credentials.CredentialsAs<CredentialSource>() is not { } source) return new(NoAnswer, $"There is no cloud for {apiFunction}.");
        var result = await login.InvokeLambdaAsync(apiFunction, payload, source);
        if (!result.succeeded) return new(NoAnswer, result.FailureMessage ?? "");
        var response = Read(result.responseObject);
        if (response.Code != 0) LogManager.Trace($"RemoteInvoker[{apiFunction}] ErrorCode: {response.Code} FailureMessage: {response.Message}", LogManager.LOGLEVEL.ERROR);
        return response;
    }

    /// <summary>A function that was reached may still tell of an error.</summary>
    private static InvokeResponse Read(string answer)
    {
        try
        {
            return answer.FromJson<CVCloudResponse>() is { } read ? new(read.ErrorCode, read.FailureMessage ?? "", answer) : new(NoAnswer, "There is no answer.");
        }
        catch (JsonException ex)
        {
            return new(NoAnswer, ex.Message);
        }
    }

    private sealed record CVCloudResponse(int ErrorCode, string? FailureMessage);
}
