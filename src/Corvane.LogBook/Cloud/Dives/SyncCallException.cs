namespace Corvane.LogBook.Cloud;

/// <summary>Ends a dive sync call that takes several functions.</summary>
internal sealed class SyncCallException(int code, string? message) : Exception(message)
{
    public int Code => code;
}
