using System.Globalization;
using static Corvane.SyncFramework.SyncDTOFields;

namespace Corvane.SyncFramework;

/// <summary>What the cloud has answered of a record, and what becomes of the record here.</summary>
internal static class ReturnedDelta
{
    /// <summary>Whether the record is deleted, here or in the cloud, and nothing in it was edited after that.</summary>
    /// <param name="record">None when it isn't here.</param>
    /// <param name="waiting">What is yet to be sent of it.</param>
    public static bool IsOfDeleted(IStoreDelta returned, ISyncableObject? record, IStoreDelta? waiting)
    {
        var deletedThere = returned.Updates.TryGetValue(DELETED_AT, out var time) ? Convert.ToInt64(time ?? -1L, CultureInfo.InvariantCulture) : -1;
        var deletedHere = record is null && waiting is not null ? waiting.UnixTimeStamps.GetValueOrDefault(DELETED_AT, -1) : -1;
        var deletedAt = Math.Max(deletedThere, deletedHere);
        var edits = returned.UnixTimeStamps.Where(field => returned.Updates.ContainsKey(field.Key)).Concat(record?.UnixTimeStamps ?? []);
        return deletedAt > -1 && !edits.Any(field => field.Value > deletedAt && !DeltaProcessUtils.IgnoredFields.Contains(field.Key));
    }

    /// <summary>Takes over what is newer in the cloud.</summary>
    /// <param name="waiting">Of what the diver has changed meanwhile only what is older gives way.</param>
    public static void ApplyTo(ISyncableObject record, IStoreDelta returned, IStoreDelta? waiting)
    {
        var known = TimestampsDelta.Merge(record.UnixTimeStamps, null);
        JsonPathPopulator.PopulateObjectWithJsonPaths(returned.Updates.Where(update => IsNewer(update.Key)), record);
        OrreryId.SetValue(record, returned.NId);
        record.UnixTimeStamps = known.Merge(returned.UnixTimeStamps);

        bool IsNewer(string field)
        {
            var here = known.GetValueOrDefault(field, -1);
            var there = returned.UnixTimeStamps.GetValueOrDefault(field, here);
            return waiting?.Updates.ContainsKey(field) == true ? there > here : there >= here;
        }
    }
}
