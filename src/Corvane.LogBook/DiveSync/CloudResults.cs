using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>What the cloud answered. The call failed when the code is above 0; the message then says why.</summary>
internal abstract record CloudResult
{
    public int ErrorCode { get; init; }
    public string? FailureMessage { get; init; }

    /// <summary>None when the call went well.</summary>
    public SyncFailureReason? Failure => ErrorCode > 0 ? new(ErrorCode, FailureMessage) : null;
}

/// <summary>The token goes with the next upload of the same kind.</summary>
internal sealed record GetSyncV3MetadataResult : CloudResult
{
    public IReadOnlyList<SyncV3Metadata>? SyncV3Metadata { get; init; }
    public string? Token { get; init; }
}

/// <summary>The dives, details or deletions asked for, all the caller's own. Ids that the cloud left out can be asked for again.</summary>
internal abstract record GetByIdsResult : CloudResult
{
    public IReadOnlyList<string>? UnprocessedIds { get; init; }
}

internal sealed record GetDiveLogsByIdsResult : GetByIdsResult
{
    public IReadOnlyList<DiveLog> DiveLogs { get; init; } = [];
}

internal sealed record GetDiveLogDetailsByIdsResult : GetByIdsResult
{
    public IReadOnlyList<DiveLogDetails> DiveLogDetails { get; init; } = [];
}

internal sealed record GetDeletesByIdsResult : CloudResult
{
    public IReadOnlyList<DeletedLogs> Deletes { get; init; } = [];
}

/// <summary>When the cloud took the records in, and which it did not take.</summary>
internal abstract record SetResult : CloudResult
{
    public DateTime ServerTime { get; init; }
    public IReadOnlyList<string>? UnprocessedIds { get; init; }

    /// <summary>Ids of records that are too large for any call. It is of no use to send them again.</summary>
    public IReadOnlyList<string> TooLargeIds { get; init; } = [];
}

internal sealed record SetDiveLogsResult : SetResult;

internal sealed record SetDiveLogDetailsResult : SetResult;

internal sealed record SetDeletesResult : SetResult;
