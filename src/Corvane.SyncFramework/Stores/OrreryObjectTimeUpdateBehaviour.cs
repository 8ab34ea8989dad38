namespace Corvane.SyncFramework;

/// <summary>Stamps records before they are stored.</summary>
/// <param name="getCommitUnixTimeStamp">Unix seconds; without it the device's clock counts.</param>
public sealed class OrreryObjectTimeUpdateBehaviour(Func<long>? getCommitUnixTimeStamp = null) : IBehaviour
{
    [BehaviourCommit]
    public void Stamp(CrudContext context, PipeContext messages) => StoreUtils.UpdateTimeStamps(
        context.Items.OfType<IOrreryObject>(),
        getCommitUnixTimeStamp?.Invoke() ?? MachinePorts.Clock.GetUtcNow().ToUnixTimeSeconds());
}
