namespace Corvane.TestKit;

/// <summary>The machine has a network, or none, as the test says, while it lives.</summary>
public sealed class ScriptedReachability : IReachability, IDisposable
{
    private readonly IReachability _former = MachinePorts.Reachability;

    public ScriptedReachability() => MachinePorts.Reachability = this;

    public bool HasNetwork { get; set; } = true;

    public void Dispose() => MachinePorts.Reachability = _former;
}
