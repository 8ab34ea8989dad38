namespace Corvane.LogBook.DiveSync;

/// <summary>What the diver, and support, can read about a sync that failed.</summary>
/// <param name="Text">A term or a text.</param>
/// <param name="Details">For support.</param>
internal sealed record SyncFailure(int Code, string Text, string Details)
{
    public static SyncFailure Of(SyncV3Result result)
    {
        var reason = result.GetSyncFailureReasons().FirstOrDefault() ?? result.SyncFailReason;
        var text = CloudErrorCodes.ErrorCodeMessages.GetValueOrDefault(reason.Code)
            ?? LanguageSyncErrorFriendly.ErrorCodeDict.GetValueOrDefault(reason.Code)
            ?? reason.UserMessage
            ?? (CloudAnswer.IsNone(reason.DeveloperMessage) ? "file/contact_server_error" : "sync/could_not_sync");
        // A reason without a code of its own is known by the step that failed.
        return new(reason.Code > 0 ? reason.Code : result.GetFailureStatusCode(result.StatusCode), text, reason.ToString());
    }
}
