namespace Corvane.LogBook.DiveSync;

/// <summary>What the cloud itself answers to an upload that it does not take.</summary>
internal static class CloudErrorCodes
{
    /// <summary>Another installation has sent something since this one asked what there is.</summary>
    public const int TOKEN_MISMATCH_CODE = 102;
}
