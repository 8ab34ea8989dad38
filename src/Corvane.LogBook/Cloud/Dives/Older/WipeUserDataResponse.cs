namespace Corvane.LogBook.Cloud;

/// <summary>How many records one call has deleted, or why it has not.</summary>
internal sealed record WipeUserDataResponse
{
    // What fails.
    public const int NOT_CALLED = 1;
    public const int UNREADABLE = 2;
    public const int REFUSED = 3;

    public int detailsDeleted { get; init; }
    public int logsDeleted { get; init; }
    public int syncV3DeletesDeleted { get; init; }
    public int syncV3DivesDeleted { get; init; }
    public int syncV3DetailsDeleted { get; init; }
    public int failureCode { get; init; }
    public string? reason { get; init; }

    public bool IsDone => (detailsDeleted, logsDeleted, syncV3DeletesDeleted, syncV3DivesDeleted, syncV3DetailsDeleted) is (0, 0, 0, 0, 0);
}
