namespace Corvane.DeviceProtocol;

/// <summary>The answers that are awaited, by their commands' receipt numbers, and for a while those that nobody has taken.</summary>
internal sealed class Replies
{
    private static readonly TimeSpan TimeToClaim = TimeSpan.FromSeconds(60);

    private readonly Dictionary<int, Reply> _replies = [];

    /// <summary>When unclaimed answers were last forgotten.</summary>
    private long _lastSweep = MachinePorts.Clock.GetTimestamp();

    /// <summary>Makes the reply if need be: the command, its answer and whoever waits for it may come in any order.</summary>
    public Reply Get(int receipt, Command? command = null)
    {
        lock (_replies)
        {
            ForgetUnclaimed();
            if (!_replies.TryGetValue(receipt, out var reply))
                _replies[receipt] = reply = new Reply(command, MachinePorts.MainLoop.IsMainThread);
            return reply;
        }
    }

    public void Remove(int receipt)
    {
        lock (_replies) _replies.Remove(receipt);
    }

    public List<Reply> FindAll(Func<Reply, bool> condition)
    {
        lock (_replies) return [.. _replies.Values.Where(condition)];
    }

    /// <summary>Looks only now and then, not with each of the thousands of lines that bring a dive.</summary>
    private void ForgetUnclaimed()
    {
        if (MachinePorts.Clock.GetElapsedTime(_lastSweep) < TimeToClaim) return;
        _lastSweep = MachinePorts.Clock.GetTimestamp();
        foreach (var (old, _) in _replies.Where(reply => reply.Value.Unclaimed >= TimeToClaim)) _replies.Remove(old);
    }
}
