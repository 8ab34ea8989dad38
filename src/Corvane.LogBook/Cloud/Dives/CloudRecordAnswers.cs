using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Cloud;

// The answers of the functions of dive sync, as they are on the wire.

internal sealed record SyncV3MetadataSinceResponse(string? Token, IReadOnlyList<SyncV3Metadata>? SyncV3Metadata, string? errorMessage);

internal abstract record CloudRecordResponse
{
    public int ErrorCode { get; init; }
    public string? ErrorMessage { get; init; }
}

internal abstract record GetByIDsResponse : CloudRecordResponse
{
    public IReadOnlyList<string>? UnprocessedIds { get; init; }
}

internal sealed record GetDiveLogsByIDsResponse : GetByIDsResponse
{
    public IReadOnlyList<DiveLogWithCompressedRecords>? DiveLogResponses { get; init; }
}

internal sealed record GetDiveLogDetailsByIDsResponse : GetByIDsResponse
{
    public IReadOnlyList<DiveLogDetails>? DiveLogDetails { get; init; }
}

internal sealed record GetDeletesByIDsResponse : GetByIDsResponse
{
    public IReadOnlyList<DeletedLogs>? Deletes { get; init; }
}

/// <summary>The token goes with the next upload.</summary>
internal sealed record PutRecordsResponse : CloudRecordResponse
{
    public IReadOnlyList<string>? UnprocessedItems { get; init; }
    public DateTime ServerUpdateTime { get; init; }
    public string? Token { get; init; }
}
