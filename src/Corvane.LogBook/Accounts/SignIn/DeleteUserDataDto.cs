namespace Corvane.LogBook.Accounts;

/// <summary>How far the cloud got with deleting an account's data. A stage that the answer lacks is none.</summary>
public sealed record DeleteUserDataDto
{
    public string? UserId { get; init; }
    public string? Email { get; init; }
    public WipeUserData? WipeUserData { get; init; }
    public DeleteCVUserLogData? DeleteCVUserLogData { get; init; }
    public int Status { get; init; }
    public string? Message { get; init; }

    /// <summary>Whether nothing worth another call is left.</summary>
    internal bool IsComplete => DeleteCVUserLogData is { Runs: < 2 }
        && WipeUserData is { TotalLogsDeleted: < 2, TotalDetailsDeleted: < 2, TotalSyncV3DivesDeleted: < 2, TotalSyncV3DetailsDeleted: < 2 };
}

/// <summary>The stage that deletes dives and their details.</summary>
public sealed record WipeUserData
{
    public string? Status { get; init; }
    public int Runs { get; init; }
    public int TotalLogsDeleted { get; init; }
    public int TotalDetailsDeleted { get; init; }
    public int TotalSyncV3DeletesDeleted { get; init; }
    public int TotalSyncV3DivesDeleted { get; init; }
    public int TotalSyncV3DetailsDeleted { get; init; }
}

/// <summary>The stage that deletes raw logs.</summary>
public sealed record DeleteCVUserLogData
{
    public string? Status { get; init; }
    public int Runs { get; init; }
    public int TotalLogsFound { get; init; }
    public int TotalLogsDeleted { get; init; }
    public IReadOnlyList<object?>? TransactionResults { get; init; }
}
