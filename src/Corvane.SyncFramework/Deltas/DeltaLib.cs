namespace Corvane.SyncFramework;

/// <summary>Makes and merges deltas. Of two versions of a field the later one counts.</summary>
public static class DeltaLib
{
    public static string GetDeltaId(string tableName, string nid) => $"{tableName}-{nid}";

    /// <summary>A delta without any change yet, of the type that the application stores.</summary>
    public static IStoreDelta CreateDelta(string tableName, string tableIdKey, string nid, long modifiedAtUnixTime)
    {
        var delta = (IStoreDelta)Activator.CreateInstance(OrrerySync.Config.StoreDeltaType)!;
        (delta.Id, delta.TableName, delta.TableIdKey, delta.NId, delta.ModifiedAt) = (GetDeltaId(tableName, nid), tableName, tableIdKey, nid, modifiedAtUnixTime);
        return delta;
    }

    public static void SetChange(this IStoreDelta delta, string field, object? value, long unixTime)
        => (delta.Updates[field], delta.UnixTimeStamps[field]) = (value, unixTime);

    /// <summary>Takes in what the other delta has later, or alone.</summary>
    public static void UpdateSourceDelta(IStoreDelta source, IStoreDelta updateWith)
    {
        source.ModifiedAt = Math.Max(source.ModifiedAt, updateWith.ModifiedAt);
        foreach (var (field, value) in updateWith.Updates)
        {
            var time = updateWith.UnixTimeStamps[field];
            if (!source.Updates.ContainsKey(field) || source.UnixTimeStamps[field] < time) source.SetChange(field, value, time);
        }
    }

    /// <summary>
    /// Leaves what was changed after the other delta was read. Values are compared too: several changes may fall into one second.
    /// </summary>
    public static void RemoveSent(IStoreDelta waiting, IStoreDelta sent)
    {
        foreach (var (field, value) in sent.Updates)
        {
            if (waiting.Updates.TryGetValue(field, out var present) && waiting.UnixTimeStamps[field] == sent.UnixTimeStamps[field] && present.ToJson() == value.ToJson())
                waiting.Updates.Remove(field);
        }
    }
}
