using Corvane.SyncFramework;
using static Corvane.SyncFramework.SyncDTOFields;

namespace Corvane.TestKit;

/// <summary>A record of a diver's table in the cloud, with the latest value of each field that any installation has sent.</summary>
public sealed class TableRow
{
    private static readonly string[] AgeOfRecord = [DELETED_AT, MODIFIED_AT, "created_at"];

    public DeltaDTO Fields { get; set; } = new();

    /// <summary>Unix seconds of the cloud's clock, by which installations ask for changes: an edit may come in late.</summary>
    public long ModifiedAt { get; set; }

    /// <summary>The same time when the record is deleted, otherwise -1.</summary>
    public long DeletedAt => IsDeleted ? ModifiedAt : -1;

    /// <summary>An edit after its deletion brings a record back.</summary>
    private bool IsDeleted => Fields.Updates.GetValueOrDefault(DELETED_AT) is long and > -1 and var deletedAt
        && Fields.UnixTimeStamps.All(edit => AgeOfRecord.Contains(edit.Key) || edit.Value <= deletedAt);

    /// <summary>Takes what is later. Of two changes in the same second the first one that came counts.</summary>
    /// <returns>Whether there was any.</returns>
    public bool Take(DeltaDTO delta)
    {
        var later = delta.Updates.Where(update => !Fields.Updates.ContainsKey(update.Key) || Fields.UnixTimeStamps[update.Key] < delta.UnixTimeStamps[update.Key]).ToArray();
        foreach (var (field, value) in later) (Fields.Updates[field], Fields.UnixTimeStamps[field]) = (value, delta.UnixTimeStamps[field]);
        return later.Length > 0;
    }

    /// <summary>What whoever has sent the delta doesn't have.</summary>
    public DeltaDTO NewerThan(DeltaDTO delta)
    {
        var newer = new DeltaDTO { NId = delta.NId };
        foreach (var (field, value) in Fields.Updates)
        {
            var isRefused = delta.Updates.TryGetValue(field, out var sent) && sent.ToJson() != value.ToJson();
            if (!isRefused && delta.UnixTimeStamps.TryGetValue(field, out var time) && time >= Fields.UnixTimeStamps[field]) continue;
            (newer.Updates[field], newer.UnixTimeStamps[field]) = (value, Fields.UnixTimeStamps[field]);
        }

        return newer;
    }
}
