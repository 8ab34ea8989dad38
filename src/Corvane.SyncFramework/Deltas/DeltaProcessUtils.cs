using static Corvane.SyncFramework.SyncDTOFields;

namespace Corvane.SyncFramework;

/// <summary>Finds out what has changed in records.</summary>
public static class DeltaProcessUtils
{
    /// <summary>A record in which nothing else has changed is as it was.</summary>
    internal static readonly HashSet<string> IgnoredFields = [MODIFIED_AT, "created_at", nameof(IOrreryObject.ModifiedAt), nameof(IOrreryObject.CreatedAt)];

    /// <summary>
    /// The deltas of records that are about to be stored, with what their former deltas have besides. A record that has changed gets
    /// the times of its fields, and a later time than all that is known of it, whatever the clock says: what is stored now counts.
    /// </summary>
    /// <param name="originalItems">The records as they are stored; those that are missing are new.</param>
    /// <param name="existingDeltas">Those that wait for the next sync.</param>
    public static IReadOnlyList<IStoreDelta> ProcessItems(
        Type subjectType, IEnumerable<object> updatedItems, IEnumerable<object> originalItems, IEnumerable<IStoreDelta> existingDeltas)
    {
        var (tableName, tableIdKey) = (SyncClass.GetSyncClassName(subjectType), SyncId.GetSyncIdName(subjectType));
        var originals = originalItems.ToDictionary(OrreryId.Value);
        var waiting = existingDeltas.ToDictionary(delta => delta.Id);
        var deltas = new List<IStoreDelta>();
        foreach (var item in updatedItems.OrderBy(OrreryId.Value, StringComparer.Ordinal))
        {
            var id = OrreryId.Value(item);
            var (record, times) = ((IOrreryObject)item, (ISyncableObject)item);
            var former = waiting.GetValueOrDefault(DeltaLib.GetDeltaId(tableName, id));
            record.ModifiedAt = GetLaterTime(record.ModifiedAt, times.UnixTimeStamps, former?.UnixTimeStamps);
            var original = originals.GetValueOrDefault(id);
            var differences = ObjectDiffer.GetDifferences(original, item);
            if (IgnoredFields.IsSupersetOf(differences.Keys)) continue;

            var delta = DeltaLib.CreateDelta(tableName, tableIdKey, id, record.ModifiedAt);
            // Only a record that was deleted before needs to say when it came back.
            if (original is null) delta.SetChange(DELETED_AT, -1L, former?.UnixTimeStamps.GetValueOrDefault(DELETED_AT, -1) > -1 ? record.ModifiedAt : -1);
            foreach (var (field, value) in differences) delta.SetChange(field, value, record.ModifiedAt);
            if (former is not null) DeltaLib.UpdateSourceDelta(delta, former);
            delta.UnixTimeStamps = times.UnixTimeStamps = times.UnixTimeStamps.Merge(delta.UnixTimeStamps);
            deltas.Add(delta);
        }

        return deltas;
    }

    /// <summary>Now or, when the clock was set back, a time after all that is known.</summary>
    public static long GetLaterTime(long now, params IEnumerable<TimestampsDelta?> known)
        => known.OfType<TimestampsDelta>().SelectMany(times => times.Values).Select(time => time + 1).Append(now).Max();
}
