namespace Corvane.LogBook.DiveSync;

/// <summary>What the cloud itself answers to an upload that it does not take.</summary>
internal static class CloudErrorCodes
{
    /// <summary>Another installation has sent something since this one asked what there is.</summary>
    public const int TOKEN_MISMATCH_CODE = 102;

    /// <summary>For each error code the key of the text that the diver reads.</summary>
    public static IReadOnlyDictionary<int, string> ErrorCodeMessages { get; } = new Dictionary<int, string> { [TOKEN_MISMATCH_CODE] = "sync/error_sync_token_mismatch" };
}
