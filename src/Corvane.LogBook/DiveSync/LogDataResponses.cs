using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>An answer of the functions that keep raw logs. A code other than 0 says that the call failed.</summary>
internal abstract record LogDataResponse
{
    public int ErrorCode { get; init; }
    public string? ErrorMessage { get; init; }
    public string? Exception { get; init; }
    public string? UserId { get; init; }
}

internal sealed record GetLogDataResponse : LogDataResponse
{
    public string? SyncToken { get; init; }
    public int Expected { get; init; }
    public int Count { get; init; }
    public IReadOnlyList<LogDataDTO>? Logs { get; init; }

    /// <summary>Some could not be read, and are not among the logs.</summary>
    [Newtonsoft.Json.JsonIgnore]
    public bool HasBadLogs { get; init; }
}

internal sealed record PutLogDataResponse : LogDataResponse
{
    /// <summary>The log that no call can carry, when this says so. It is of no use to send it again.</summary>
    [Newtonsoft.Json.JsonIgnore]
    public string? TooLargeId { get; init; }

    public string? Token { get; init; }
    public DateTime ServerUpdateTime { get; init; }
}
