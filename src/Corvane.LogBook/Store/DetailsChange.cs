using Corvane.Dives;
using Corvane.LogBook.DiveSync;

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
        var known = connection.FindAll<SyncV3MetadataDiveDetail>(byDive.Keys).ToDictionary(metadata => metadata.Id);
        connection.InsertOrReplaceAll(changes.Select(change => change._row));
        connection.InsertOrReplaceAll(byDive.Select(change => change.Value.Stamp(known.GetValueOrDefault(change.Key) ?? NewMetadata(change.Key))));
    });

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
