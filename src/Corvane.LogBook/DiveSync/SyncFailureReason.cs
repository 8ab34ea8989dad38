namespace Corvane.LogBook.DiveSync;

/// <summary>Why a step of a sync failed.</summary>
internal sealed record SyncFailureReason(int Code, string? DeveloperMessage = null, string? UserMessage = null)
{
    public override string ToString() => $"{DeveloperMessage} ({Code})";
}
