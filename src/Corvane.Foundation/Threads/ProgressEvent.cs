using System.Globalization;

namespace Corvane.Foundation;

/// <summary>How far a long operation has come: its stage, the work done and the total, which is 0 when it is not known.</summary>
public sealed record ProgressEvent(string ProgressText = "", float numerator = 0, float denominator = 0)
{
    public const string DATA_SERVICE = "DataService";
    public const string CACHE_INSERT = "CacheInsert";
    public const string CACHE_UPDATE = "CacheUpdate";
    public const string CLOUDSYNC_SEND = "CloudSyncable:Send:";
    public const string CLOUDSYNC_RECEIVE = "CloudSyncable:Receive:";
    public const string SYNCER_THING = "SyncherThing";
    public const string SYNC_DELETE = "Syncable:Delete:";
    public const string SYNC_ITEM = "Syncable:Item:";
    public const string SYNC_UPGRADE = "V3Sync:Upgrade";
    public const string FINISHING = "V3Sync:Finishing";

    public override string ToString() => denominator == 0
        ? string.Create(CultureInfo.InvariantCulture, $"ProgressEvent: [{ProgressText}] {numerator}")
        : string.Create(CultureInfo.InvariantCulture, $"ProgressEvent: [{ProgressText}] {numerator}/{denominator} ({numerator * 100 / denominator}%");
}
