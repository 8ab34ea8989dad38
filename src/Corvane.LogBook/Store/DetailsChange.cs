using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>A dive's details as they were when they were handed over to be stored. The diver may go on editing them.</summary>
/// <param name="lastModified">None for what the program has worked out by itself: that is no edit, and sync hears nothing of it.</param>
internal sealed class DetailsChange(DiveLogDetails details, DateTime? lastModified = null)
{
    private readonly dive_details _row = DiveLogMapping.ToDBDetails(details);
    private readonly string _fieldTimeStampJson = DiveLogDetailsTimeStampUtil.GetTimeStamps(details).ToJson();

    /// <summary>The log book may know the dive under another id than that with which it came.</summary>
    public string DiveId { get => _row.DiveId; set => _row.DiveId = value; }

    /// <summary>What the cloud knows of details that came from there, or that are sent there next. It is taken over as it is.</summary>
    public SyncV3Metadata? Record { get; init; }

    /// <summary>Writes the details, of any number of dives, and what sync has to know of the change.</summary>
    public static void Write(DatabaseConnection connection, params IReadOnlyCollection<DetailsChange> changes)
        => Write(connection, changes, rows => connection.InsertOrUpdateAll(rows));

    /// <summary>Writes the first details of a dive. Fails if there are some, for they may be the diver's.</summary>
    public static void Insert(DatabaseConnection connection, DiveLogDetails details)
        => Write(connection, [new(details)], rows => connection.InsertAll(rows));

    private static void Write(DatabaseConnection connection, IReadOnlyCollection<DetailsChange> changes, Action<IEnumerable<dive_details>> writeRows) => connection.RunInTransaction(() =>
    {
        var byDive = changes.ToDictionary(change => change.DiveId);
        var known = ReadMetadata(connection, [.. byDive.Keys]).ToDictionary(metadata => metadata.Id);
        writeRows(changes.Select(change => change._row));
        connection.InsertOrUpdateAll(byDive.Select(change => known.TryGetValue(change.Key, out var former)
            ? change.Value.Stamp(former, isNew: false)
            : change.Value.Stamp(NewMetadata(change.Key), isNew: true)));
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
        LastModifiedDevice = Settings.DeviceUniqueIdentifier,
        LastModifiedServerTime = RemoteDateTime.UtcNow.RemoveMs(),
        CreatedDevice = Settings.DeviceUniqueIdentifier,
        CreatedTime = RemoteDateTime.UtcNow,
        Version = SyncV3Metadata.VersionOf(diveId),
    };

    /// <summary>Each edit moves the record on, so that it never passes for the one before.</summary>
    private SyncV3MetadataDiveDetail Stamp(SyncV3MetadataDiveDetail metadata, bool isNew)
    {
        if (Record is not null)
        {
            metadata = Record.To<SyncV3MetadataDiveDetail>();
        }
        // Old details may have no time. Their new record has its own, or sync would take them for nothing new.
        else if (lastModified is { } time && !(isNew && time == default))
        {
            metadata.LastModifiedDevice = Settings.DeviceUniqueIdentifier;
            metadata.LastModifiedServerTime = isNew ? time : metadata.LastModifiedServerTime.Next(time);
        }

        metadata.FieldTimeStampJson = _fieldTimeStampJson;
        return metadata;
    }
}
