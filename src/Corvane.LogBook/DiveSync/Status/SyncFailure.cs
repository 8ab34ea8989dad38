using Newtonsoft.Json;

namespace Corvane.LogBook.DiveSync;

/// <summary>What the diver, and support, can read about a sync that failed.</summary>
/// <param name="Text">A term or a text.</param>
/// <param name="Details">For support.</param>
internal sealed record SyncFailure(int Code, string Text, string Details)
{
    private const int LineFailed = 6103;

    /// <summary>Not a sync has failed, but the line on which other installations are heard.</summary>
    public bool IsOfLine => Code == LineFailed;

    public static SyncFailure Of(SyncV3Result result)
    {
        var reason = result.GetSyncFailureReasons().FirstOrDefault() ?? result.SyncFailReason;
        var text = CloudErrorCodes.ErrorCodeMessages.GetValueOrDefault(reason.Code)
            ?? LanguageSyncErrorFriendly.GetErrorMessage(reason.Code, reason.UserMessage ?? "file/contact_server_error");
        return new(result.GetFailureStatusCode(result.StatusCode), text, reason.ToString());
    }

    public static SyncFailure OfTheLine(string json) => new(LineFailed, "sync/server_error", DescribeError(json));

    private static string DescribeError(string json)
    {
        try
        {
            var message = json.FromJson<AppSyncService.SubscriptionMessage<AppSyncService.Payload<object>>>();
            return message?.payload?.errors is [var error, ..] ? $"Error[{error.path}]: {error.message}" : json;
        }
        catch (JsonException)
        {
            return json;
        }
    }
}
