/*
 * Asks the cloud which ids changed or were deleted since SinceTimeStamp and leaves them in the
 * shared SyncOpData for later steps. Get and commit fill RemoteChangedIds by the same query,
 * delete fills RemoteDeletedIds. Get and delete also join theirs into Ids, without repeats.
 */
namespace Corvane.SyncFramework;

/// <summary>Asks the cloud which records have changed there, or were deleted.</summary>
public sealed class FetchRemoteChangedIdsBehaviour : IBehaviour
{
    [BehaviourGet, PreBatchBehaviour]
    public async Task GetAsync(SyncOpData data, PipeContext messages)
    {
        await CommitAsync(data, messages);
        data.Ids = [.. data.Ids.Union(data.RemoteChangedIds)];
    }

    [BehaviourCommit, PreBatchBehaviour]
    public async Task CommitAsync(SyncOpData data, PipeContext messages)
    {
        var response = await UserTableQueries.QueryRemoteTableChangesSince(data.Credentials!, data.LocalChangedIds, data.SinceTimeStamp, data.TableMapInfo!);
        // Ids that changed here too are left out: with a and b changed here and b and c answered,
        // only c remains. Except also drops repeats.
        data.RemoteChangedIds = [.. IdsOf(response).Except(data.LocalChangedIds)];
        Report(response, $"Found {data.RemoteChangedIds.Count} online since[{data.SinceTimeStamp}] - [{string.Join(", ", data.RemoteChangedIds)}]", messages);
    }

    [BehaviourDelete, PreBatchBehaviour]
    public async Task DeleteAsync(SyncOpData data, PipeContext messages)
    {
        var response = await UserTableQueries.QueryRemoteTableDeletedSince(data.Credentials!, data.SinceTimeStamp, data.TableMapInfo!);
        data.RemoteDeletedIds = [.. IdsOf(response).Distinct()];
        data.Ids = [.. data.Ids.Union(data.RemoteDeletedIds)];
        Report(response, $"Found {data.RemoteDeletedIds.Count} deleted since[{data.SinceTimeStamp}]\n[{string.Join(", ", data.RemoteDeletedIds)}]", messages);
    }

    private static IEnumerable<string> IdsOf(QueryResponse<DeltaDTO> response) => response.Items!.Select(row => row.NId);

    private static void Report(QueryResponse<DeltaDTO> response, string found, PipeContext messages)
    {
        messages.AddMessage(found, code: 0);
        // An error code doesn't throw. It becomes an error message, which makes
        // SyncResult.HasError true.
        if (response.ErrorCode != 0) messages.AddError(response.ErrorCode, response.ErrorMessage ?? "");
    }
}
