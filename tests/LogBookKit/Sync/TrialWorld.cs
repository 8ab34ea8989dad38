namespace Corvane.TestKit;

/// <summary>A cloud, a clock and processes, in which one trial runs after the other.</summary>
public sealed class TrialWorld : IDisposable
{
    /// <summary>In memory where the system has such a folder, as no trial has to outlast a power cut.</summary>
    private static readonly string Root = Directory.Exists("/dev/shm") ? "/dev/shm" : Path.GetTempPath();

    private readonly TimeProvider _formerClock = MachinePorts.Clock;
    private readonly TrialProcesses _processes = new();
    private readonly string _folder = Directory.CreateDirectory(Path.Combine(Root, $"sync-trial-{Guid.NewGuid():N}")).FullName;
    private readonly LocalCloud _cloud;

    public TrialWorld() => _cloud = new(Path.Combine(_folder, "cloud"));

    /// <param name="keepFolder">What the installations have stored and logged stays there.</param>
    /// <param name="requests">Those of an earlier run of this seed, in their order.</param>
    public async Task<TrialReport> Run(int seed, string? keepFolder = null, IReadOnlyList<string>? requests = null)
    {
        var folder = keepFolder ?? Path.Combine(_folder, $"{seed}");
        // The true time, which is the cloud's.
        var clock = new TestClock();
        MachinePorts.Clock = clock;
        var trial = new SyncTrial(seed, _cloud, clock, _processes, folder, requests);
        var losses = await trial.Run();
        if (keepFolder is null && Directory.Exists(folder)) Directory.Delete(folder, recursive: true);
        return new(seed, losses, trial.Steps, trial.Requests);
    }

    public void Dispose()
    {
        _processes.Dispose();
        _cloud.Dispose();
        MachinePorts.Clock = _formerClock;
        Directory.Delete(_folder, recursive: true);
    }
}
