/*
 * Asks one cloud function for the time of an account's last change and turns the text in its
 * answer into a UTC DateTime. The call runs with the credentials it is handed, not with those of a
 * session. An answer raises one of the two events, success or failure, before the result goes back
 * to the caller.
 */
using System.Globalization;
using Corvane.LogBook.Accounts;
using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

/// <summary>Asks when an account's dives in the cloud were changed last.</summary>
internal sealed class CloudServiceSync(LambdAuthLogin login)
{
    // Come before the answer.
    public event Action<SyncStatusDto>? OnGetServerSyncStatusSuccess;
    public event Action<int, string?>? OnGetServerSyncStatusFail;

    /// <summary>None when the call failed.</summary>
    public async Task<SyncStatusDto?> GetServerSyncStatus(ServiceCredentials credentials, CancellationToken cancellation = default)
    {
        var function = "SyncGetUpdateStatus" + (Settings.DebugMode ? "" : ":PROD");
        var payload = new { userId = credentials.IdentityId }.ToJson(Formatting.Indented, new StripEmptyStringJsonConverter());
        var answer = await login.InvokeLambdaAuth<SyncStatusDtoRaw>(login.CredentialsOf(credentials), function, payload, cancellation);
        // An OK answer whose time is missing or cannot be parsed also goes down the failure path.
        // Text without an offset is taken as UTC and text with one is converted, so 10:00+02:00
        // becomes 08:00.
        if (answer.status == ResponseDto<SyncStatusDtoRaw>.RESPONSE_OK
            && DateTime.TryParse(answer.data?.lastTimeChange, CultureInfo.GetCultureInfo("en-US"), DateTimeStyles.AdjustToUniversal | DateTimeStyles.AssumeUniversal, out var time))
        {
            var status = new SyncStatusDto(time);
            OnGetServerSyncStatusSuccess.Raise(status);
            return status;
        }

        OnGetServerSyncStatusFail.Raise(answer.status, answer.message);
        return null;
    }

    internal sealed record SyncStatusDto(DateTime LastModifiedDateTimeUTC);

    private sealed record SyncStatusDtoRaw(string? lastTimeChange);
}
