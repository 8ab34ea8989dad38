using Corvane.LogBook.Accounts;
using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

/// <summary>What the cloud does for accounts beside their sync. Each call is told for whom it is.</summary>
internal sealed class CloudService(LambdAuthLogin login, CloudServiceUnAuth guests) : ICloudService
{
    private const string Alias = ":PROD";

    private static readonly JsonConverter Plain = new StripEmptyStringJsonConverter();

    /// <summary>The cloud has told an account its version and time.</summary>
    public event Action<ServerStatusDto>? OnVersionCheck;

    public Task<ResponseDto<StatusContainerResponse>> CheckServerStatus2(CancellationToken cancellation = default)
    {
        var payload = new
        {
            // The cloud knows no other name, whatever the system.
            os = "ANDROID",
            language = LocalizeHelper.CurrentCulture.Name,
            appVersion = CVCApp.AppVersion,
            currentUnixTime = MachinePorts.Clock.GetUtcNow().ToUnixTimeSeconds(),
        };
        return guests.InvokeLambdaUnauth<StatusContainerResponse>("SystemServerStatus2:v1", payload.ToJson(), cancellation);
    }

    public Task<LambdaResult> RepairServerSyncV3Metadata(UserAccount account, CancellationToken cancellation = default)
    {
        var payload = new { UserID = account.Config.IdentityId }.ToJson(Formatting.Indented, Plain);
        return login.InvokeLambdaAsync("RepairV3SyncMetadata" + Alias, payload, login.CredentialsOf(account), cancellation);
    }

    /// <summary>Only dives and raw logs go: the account stays, and can be signed in to.</summary>
    public Task<ResponseDto<DeleteUserDataDto>> DeleteUserDataAsync(
        string? userId, string? email, string token, TemporaryCredentials? credentials, CancellationToken cancellation = default)
    {
        var payload = new
        {
            deleteSyncTokens = false,
            deleteCVUserStatus = false,
            deleteSessions = false,
            deleteDiveData = true,
            deleteCVLogData = true,
            deleteCVUserData = false,
            deleteCognitoId = false,
            userId,
            email,
        };
        var account = login.CredentialsOf(new ServiceCredentials(email ?? "", userId, token, credentials));
        return login.InvokeLambdaAuth<DeleteUserDataDto>(account, "DeleteUserAccount", payload.ToJson(), cancellation);
    }

    public async Task<ResponseDto<ServerStatusDto>> GetCurrentCloudVersion(UserAccount account, CancellationToken cancellation = default)
    {
        var payload = new { clientTime = MachinePorts.Clock.GetUtcNow().ToUnixTimeMilliseconds() }.ToJson();
        var function = "GetCurrentVersion" + (Settings.DebugMode ? "" : Alias);
        var answer = await login.InvokeLambdaAuth<ServerStatusDto>(login.CredentialsOf(account), function, payload, cancellation);
        if (answer is { status: ResponseDto<ServerStatusDto>.RESPONSE_OK, data: { } version }) OnVersionCheck.Raise(version);
        return answer;
    }

    /// <summary>Deletes the account's dives in the cloud the older way, which leaves raw logs. Answers why it failed; none when all are gone.</summary>
    public async Task<CloudFailure?> WipeUserData(UserAccount account, CancellationToken cancellation = default)
    {
        var payload = new { userID = account.Config.IdentityId }.ToJson(Formatting.Indented, Plain);
        while (true)
        {
            var result = await login.InvokeLambdaAsync("WipeDataForUser" + Alias, payload, login.CredentialsOf(account), cancellation);
            if (!result.succeeded) return new(WipeUserDataResponse.NOT_CALLED, "Error calling Invoke Lambda: " + result.FailureMessage);
            WipeUserDataResponse? answer;
            try
            {
                answer = result.responseObject.FromStrippedJson<WipeUserDataResponse>();
            }
            catch (JsonException ex)
            {
                return new(WipeUserDataResponse.UNREADABLE, "Could not deserialize response: " + ex.Message);
            }

            if (answer is null) return new(WipeUserDataResponse.UNREADABLE, "Could not deserialize response: Response null.");
            if (!string.IsNullOrEmpty(answer.reason)) return new(WipeUserDataResponse.REFUSED, $"Failure in Deserialize: {answer.failureCode} {answer.reason}");
            if (answer.IsDone) return null;
        }
    }
}
