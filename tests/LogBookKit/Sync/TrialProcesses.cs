using System.Collections.Concurrent;

namespace Corvane.TestKit;

/// <summary>Keeps processes for the next run.</summary>
internal sealed class TrialProcesses : IDisposable
{
    private readonly ConcurrentBag<TrialProcess> _free = [];

    public TrialProcess Take()
    {
        while (_free.TryTake(out var free))
        {
            if (!free.IsDead) return free;
            free.Dispose();
        }

        return new();
    }

    public void GiveBack(TrialProcess process)
    {
        if (process.IsDead) process.Dispose();
        else _free.Add(process);
    }

    public void Dispose()
    {
        while (_free.TryTake(out var free)) free.Dispose();
    }
}
