namespace Corvane.LogBook.DiveSync;

/// <summary>Codes with which the cloud refuses what an installation sends.</summary>
internal static class CloudErrorCodes
{
    /// <summary>Another installation has written since the cloud's records were read.</summary>
    public const int TOKEN_MISMATCH_CODE = 102;

    /// <summary>Terms for the diver.</summary>
    public static IReadOnlyDictionary<int, string> ErrorCodeMessages { get; } = new Dictionary<int, string> { [TOKEN_MISMATCH_CODE] = "sync/error_sync_token_mismatch" };
}
