namespace Corvane.SyncFramework;

/// <summary>What the steps of a sync work on: the records of one type. Its lists can be replaced, so that a large one can be cut into batches.</summary>
public sealed class SyncOpData : BasePipelineContext, IItems
{
    public Type SubjectType { get; set; } = typeof(object);

    /// <summary>Unix seconds: what has changed in the cloud since then is asked for.</summary>
    public long SinceTimeStamp { get; set; }

    /// <summary>Unix seconds of this sync.</summary>
    public long SyncAtTimestamp { get; set; }

    public string IdentityId { get; set; } = "";
    public AccessCredentials? Credentials { get; set; }
    public TableMapInfo? TableMapInfo { get; set; }
    public ActionType ActionType { get; set; }

    /// <summary>Ids of the records that the operation is about.</summary>
    public List<string> Ids { get; set; } = [];

    public List<object> Items { get; set; } = [];
    public List<string> LocalChangedIds { get; set; } = [];
    public List<string> RemoteChangedIds { get; set; } = [];
    public List<string> RemoteDeletedIds { get; set; } = [];
    public List<IStoreDelta> SendToServerDeltas { get; set; } = [];

    /// <summary>The deltas that the cloud has answered with.</summary>
    public List<IStoreDelta> RemoteDeltas { get; set; } = [];

    IReadOnlyList<object> IItems.Items => Items;

    IReadOnlyList<string> IItems.Ids => Ids;
}
