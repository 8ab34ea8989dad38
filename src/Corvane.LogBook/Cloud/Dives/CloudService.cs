using Corvane.LogBook.Accounts;
using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

/// <summary>What the cloud does for accounts beside their sync. Each call is told for whom it is.</summary>
internal sealed class CloudService(LambdAuthLogin login, CloudServiceUnAuth guests) : ICloudService
{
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
        return guests.InvokeLambdaUnAuth<StatusContainerResponse>("SystemServerStatus2:v1", payload.ToJson(), cancellation);
    }

    public Task<LambdaResult> RepairServerSyncV3Metadata(UserAccount account, CancellationToken cancellation = default)
    {
        var payload = new { UserID = account.Config.IdentityId }.ToJson(Formatting.Indented, new StripEmptyStringJsonConverter());
        return login.InvokeLambdaAsync("RepairV3SyncMetadata:PROD", payload, login.CredentialsOf(account), cancellation);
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
}
