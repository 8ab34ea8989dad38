namespace Corvane.DeviceProtocol;

/// <summary>The answer to one command, from the command until it has been taken.</summary>
/// <param name="isForMainThread">
/// It takes its turn there behind the events that came before it. Whoever asks from another thread continues at once, on
/// the thread that hears the connector: a dive comes in thousands of answers, and to wake another thread takes longer than each.
/// </param>
internal sealed class Reply(Command? command, bool isForMainThread)
{
    private readonly TaskCompletionSource<Answer> _answer = new();

    private long _since = MachinePorts.Clock.GetTimestamp();
    private TimeSpan _timeout;
    private ITimer? _timer;

    public Command? Command => command;

    /// <summary>The connector program that was given the command.</summary>
    public IConnectorProcess? Connector { get; set; }

    /// <summary>How long the reply has been kept without anybody waiting for it.</summary>
    public TimeSpan Unclaimed => _timer is null ? MachinePorts.Clock.GetElapsedTime(_since) : TimeSpan.Zero;

    public async Task<Answer> Wait(TimeSpan timeout)
    {
        _timeout = timeout;
        _timer = MachinePorts.Clock.CreateTimer(
            _ => Arrive(new(null, DeviceResponseCodes.TIMED_OUT, "Timeout expecting response.")), null, timeout, Timeout.InfiniteTimeSpan);
        var answer = await _answer.Task;
        await _timer.DisposeAsync();
        return answer;
    }

    /// <summary>Stops the time-out while the diver is asked something.</summary>
    public void Rest() => _timer?.Change(Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);

    public void CountAnew(TimeSpan? timeout = null) => _timer?.Change(timeout ?? _timeout, Timeout.InfiniteTimeSpan);

    /// <summary>Only the first answer counts.</summary>
    public void Arrive(Answer answer)
    {
        _since = MachinePorts.Clock.GetTimestamp();
        if (isForMainThread) EventProcessor.instance.QueueEvent(() => _answer.TrySetResult(answer));
        else _answer.TrySetResult(answer);
    }
}

/// <summary>The line that answers a command, or why there is none.</summary>
internal readonly record struct Answer(string? Line, int ErrorCode = 0, string? ErrorMessage = null);
