/*
 * Sends SendToServerDeltas as DTOs in one call and puts the answer in RemoteDeltas, from where
 * SyncStoreBehaviour applies it. With nothing to send, or after a failure, it returns early and
 * leaves RemoteDeltas as it was.
 */
namespace Corvane.SyncFramework;

/// <summary>Sends deltas to the cloud and takes those that it answers with.</summary>
public sealed class SendToServerBehaviour<TStoreDelta> : IBehaviour where TStoreDelta : IStoreDelta
{
    [BehaviourDo]
    public async Task DoAsync(SyncOpData data, PipeContext messages)
    {
        if (data.SendToServerDeltas.Count == 0)
        {
            messages.AddMessage("No deltas to send to server", code: 0);
            return;
        }

        var response = await RemoteServiceResolver.SendToResolveTable<TStoreDelta>(
            data.Credentials!, data.TableMapInfo!, data.SyncAtTimestamp, [.. data.SendToServerDeltas.Select(DeltaDTO.FromStoreDelta)]);
        if (!response.Success)
        {
            messages.AddError(response.Code, $"Failed to send deltas to server\n{string.Join('\n', response.Messages ?? [])}");
            return;
        }

        // An answer without deltas gives an empty list and not null, so later steps can go through
        // it.
        data.RemoteDeltas = [.. (response.Deltas ?? []).Cast<IStoreDelta>()];
        messages.AddMessage($"Successfully sent[{data.SendToServerDeltas.Count}] recieved[{data.RemoteDeltas.Count}]", code: 0);
    }
}
