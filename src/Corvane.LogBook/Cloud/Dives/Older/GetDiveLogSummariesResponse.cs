namespace Corvane.LogBook.Cloud;

/// <summary>Which dives were changed or deleted, and when.</summary>
internal sealed record GetDiveLogSummariesResponse(GetDiveLogSummariesResponse.Data? data)
{
    internal sealed record Data(IReadOnlyList<Item>? Items, int Count, int ScannedCount);

    internal sealed record Item(DateTime? Timestamp, string? DiveID, bool Deleted);
}
