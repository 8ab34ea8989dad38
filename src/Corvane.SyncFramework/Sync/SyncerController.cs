namespace Corvane.SyncFramework;

/// <summary>
/// Keeps the records of a store in step with the cloud: fetches what has changed there, looks for what is missing there, sends what
/// has changed here and deletes what was deleted there. It runs one sync at a time.
/// </summary>
public sealed class SyncerController<TStoreDelta> where TStoreDelta : IStoreDelta
{
    private const int DownBatchSize = 50;
    private const int UpBatchSize = 25;
    private const int BatchesAtOnce = 5;
    private const int Steps = 4;

    private readonly TableOnlineNameMap _tables;
    private readonly Func<long> _getUnixTime;
    private readonly SyncTable _get;
    private readonly SyncTable _remoteMissing;
    private readonly SyncTable _commit;
    private readonly SyncTable _delete;
    private int _lastStep;

    /// <param name="tables">Where the cloud keeps the records of each type.</param>
    /// <param name="store">Stays on the same file for as long as a sync runs.</param>
    /// <param name="getUnixTime">Unix seconds, by the clock that stamps the records.</param>
    public SyncerController(TableOnlineNameMap tables, ITransactionalStore store, Func<long> getUnixTime)
    {
        (_tables, _getUnixTime) = (tables, getUnixTime);
        _get = Create(
            "SyncGet",
            DownBatchSize,
            new FetchLocalDeltaIdsBehaviour<TStoreDelta>(store),
            new FetchRemoteChangedIdsBehaviour(),
            new PrepareNoLocalDeltasBehaviour(store),
            new SendToServerBehaviour<TStoreDelta>(),
            new SyncStoreBehaviour<TStoreDelta>(store));
        _remoteMissing = Create(
            "SyncRemoteMissing",
            UpBatchSize,
            new FetchRemoteChangedIdsBehaviour(),
            new CreateRemoteMissingItemsWithLocalItemsBehaviour<TStoreDelta>(store));
        _commit = Create(
            "SyncCommit",
            UpBatchSize,
            new FetchLocalDeltaIdsBehaviour<TStoreDelta>(store),
            new FetchRemoteChangedIdsBehaviour(),
            new FetchLocalDeltasBehaviour<TStoreDelta>(store),
            new SendToServerBehaviour<TStoreDelta>(),
            new SyncStoreBehaviour<TStoreDelta>(store));
        _delete = new(new(new FetchRemoteChangedIdsBehaviour(), new SyncStoreBehaviour<TStoreDelta>(store)) { Id = "SyncDelete", BatchSize = DownBatchSize });
        foreach (var table in new[] { _commit, _get, _delete, _remoteMissing }) table.Observer.AddOnEventListener(OnEventForwarder);
    }

    /// <summary>The steps of a sync, from 0 to 4. Comes on any thread.</summary>
    public event Action<OrreryPipelineEvent>? OnEvents;

    /// <summary>A sync has come to its end. Comes on any thread.</summary>
    public event Action<SyncResult>? OnSyncResult;

    /// <summary>Syncs the records of a type. Ends with an exception when the cloud could not be asked what has changed.</summary>
    /// <param name="since">Unix seconds: <see cref="SyncResult.SyncedAt"/> of the last sync without an error, or 0.</param>
    public async Task<SyncResult> Sync<T>(AccessCredentials credentials, long since) where T : ISyncableObject, IOrreryObject, new()
    {
        _lastStep = 0;
        var syncedAt = _getUnixTime();
        Tell<BehaviourGetAttribute>(ProgressType.Started, step: 0);
        var messages = new List<Message>();
        var fetched = await Run<BehaviourGetAttribute>(_get, ActionType.Get, since);
        // What is missing there is known only by all that is there.
        await Run<BehaviourCommitAttribute>(_remoteMissing, ActionType.Commit, from: 0);
        var sent = await Run<BehaviourCommitAttribute>(_commit, ActionType.Commit, since);
        var deleted = await Run<BehaviourDeleteAttribute>(_delete, ActionType.Delete, since);
        Tell<BehaviourDeleteAttribute>(ProgressType.Completed, Steps);
        var result = new SyncResult(typeof(T), syncedAt)
        {
            UpdatedIds = [.. IdsOf(fetched).Concat(IdsOf(sent)).Concat(deleted.RemoteDeletedIds).Distinct()],
            DeletedIds = [.. deleted.RemoteDeletedIds.Distinct()],
            PushedIds = [.. sent.LocalChangedIds.Distinct()],
            PipelineMessages = messages,
        };
        OnSyncResult.Raise(result);
        return result;

        async Task<SyncOpData> Run<TOperation>(SyncTable table, ActionType action, long from) where TOperation : Attribute
        {
            var response = await table.Sync<TOperation>(CreateSyncOpData<T>(credentials, action, syncedAt, from));
            messages.AddRange(response.Messages);
            return response.ContextAs<SyncOpData>();
        }

        void Tell<TOperation>(ProgressType type, int step) => OnEvents.Raise(new(typeof(T), typeof(TOperation), type, step, Steps, []));
    }

    /// <summary>Only looks for what is missing in the cloud, and leaves it for the next sync.</summary>
    public Task ForceDeltaUpdate<T>(AccessCredentials credentials) where T : ISyncableObject, IOrreryObject, new()
        => _remoteMissing.Sync<BehaviourCommitAttribute>(CreateSyncOpData<T>(credentials, ActionType.Commit, syncedAt: 0, since: 0));

    private static SyncTable Create(string id, int batchSize, params IEnumerable<IBehaviour> steps)
        => new(new(steps) { Id = id, BatchSize = batchSize, SequentialBatchSize = BatchesAtOnce, TerminateOnMessageError = true, TerminateOnException = true });

    private static IEnumerable<string> IdsOf(SyncOpData data) => data.RemoteDeltas.Select(delta => delta.NId);

    private SyncOpData CreateSyncOpData<T>(AccessCredentials credentials, ActionType action, long syncedAt, long since) => new()
    {
        SubjectType = typeof(T),
        IdentityId = credentials.IdentityId,
        Credentials = credentials,
        TableMapInfo = _tables[typeof(T).Name],
        ActionType = action,
        SyncAtTimestamp = syncedAt,
        SinceTimeStamp = since,
    };

    /// <summary>Each table raises an event for each step. Only the first one for a step is passed on.</summary>
    private void OnEventForwarder(OrreryPipelineEvent happened)
    {
        var step = happened.EventId == typeof(BehaviourGetAttribute) ? 1 : happened.EventId == typeof(BehaviourCommitAttribute) ? 2 : 3;
        if (step <= _lastStep) return;
        _lastStep = step;
        OnEvents.Raise(happened with { CurrentProgress = step, TotalProgress = Steps });
    }
}
