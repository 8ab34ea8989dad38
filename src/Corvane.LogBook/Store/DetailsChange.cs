using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>A dive's details as they were when they were handed over to be stored. The diver may go on editing them.</summary>
internal sealed class DetailsChange(DiveLogDetails details, DateTime lastModified)
{
    private readonly dive_details _row = DiveLogMapping.ToDBDetails(details);
    private readonly string _fieldTimeStampJson = DiveLogDetailsTimeStampUtil.GetTimeStamps(details).ToJson();

    /// <summary>Writes the details, of any number of dives, and what sync has to know of the change.</summary>
    public static void Write(DatabaseConnection connection, params IReadOnlyCollection<DetailsChange> changes) => connection.RunInTransaction(() =>
    {
        var byDive = changes.ToDictionary(change => change._row.DiveId);
        var known = ReadMetadata(connection, [.. byDive.Keys]).ToDictionary(metadata => metadata.Id);
        connection.InsertOrUpdateAll(changes.Select(change => change._row));
        connection.InsertOrUpdateAll(byDive.Select(change => change.Value.Stamp(known.GetValueOrDefault(change.Key) ?? NewMetadata(change.Key))));
    });

    /// <summary>Times that cannot be read are made anew: otherwise no edit of the dive could ever be stored.</summary>
    private static List<SyncV3MetadataDiveDetail> ReadMetadata(DatabaseConnection connection, string[] diveIds)
    {
        try
        {
            return connection.FindAll<SyncV3MetadataDiveDetail>(diveIds);
        }
        catch (FormatException)
        {
            return diveIds.Length > 1
                ? [.. diveIds.SelectMany(id => ReadMetadata(connection, [id]))]
                : [DataServiceRepair.RepairDiveDetailsMeta(connection, diveIds[0])];
        }
    }

    private static SyncV3MetadataDiveDetail NewMetadata(string diveId) => new()
    {
        Id = diveId,
        CreatedDevice = Settings.DeviceUniqueIdentifier,
        CreatedTime = RemoteDateTime.UtcNow,
        Version = SyncV3Metadata.VersionOf(diveId),
    };

    private SyncV3MetadataDiveDetail Stamp(SyncV3MetadataDiveDetail metadata)
    {
        metadata.LastModifiedDevice = Settings.DeviceUniqueIdentifier;
        metadata.LastModifiedServerTime = lastModified;
        metadata.FieldTimeStampJson = _fieldTimeStampJson;
        return metadata;
    }
}
