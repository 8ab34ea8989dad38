namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// Whether a known dive computer may be connected by itself now: what the diver decided about it last, and how often it has
/// refused since.
/// </summary>
/// <remarks>For the main thread. A new one is made with each start of the application.</remarks>
public sealed class AutoConnection
{
    /// <summary>A dive computer that was silent for so long has been turned off, or carried away.</summary>
    private static readonly TimeSpan TimeToLeave = TimeSpan.FromSeconds(25);

    private static readonly TimeSpan FirstPause = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan LongestPause = TimeSpan.FromMinutes(5);

    private TimeSpan _heard;
    private TimeSpan _pause;
    private DateTimeOffset _nextTry;

    public AutoConnectionState State { get; private set; }

    /// <summary>Whether the program may try to connect by itself now.</summary>
    public bool IsDue => State == AutoConnectionState.Welcome || (IsTriedQuietly && MachinePorts.Clock.GetUtcNow() >= _nextTry);

    /// <summary>The diver knows by now that it doesn't connect.</summary>
    public bool IsTriedQuietly => State is AutoConnectionState.Refuses or AutoConnectionState.Forgotten;

    /// <summary>To be called when a connection has come about.</summary>
    public void Welcome() => (State, _pause) = (AutoConnectionState.Welcome, TimeSpan.Zero);

    /// <param name="searched">How long the application has searched until now.</param>
    public void SendAway(TimeSpan searched)
    {
        if (State != AutoConnectionState.NeedsPin) State = AutoConnectionState.SentAway;
        _heard = searched;
    }

    /// <summary>The dive computer is in reach. One that had left has come back, perhaps turned off and on because it refused.</summary>
    /// <inheritdoc cref="SendAway"/>
    public void Hear(TimeSpan searched)
    {
        if (searched - _heard >= TimeToLeave)
        {
            _nextTry = default;
            if (State == AutoConnectionState.SentAway) Welcome();
        }

        _heard = searched;
    }

    /// <summary>With each refusal it is left alone for longer.</summary>
    /// <param name="hasForgotten">Because it has forgotten its pairing. That holds until there is a connection, whatever else fails.</param>
    public void Refuse(bool hasForgotten = false)
    {
        if (State == AutoConnectionState.NeedsPin) return;
        _pause = _pause == TimeSpan.Zero ? FirstPause : TimeSpan.FromTicks(Math.Min(2 * _pause.Ticks, LongestPause.Ticks));
        (State, _nextTry) = (hasForgotten || State == AutoConnectionState.Forgotten ? AutoConnectionState.Forgotten : AutoConnectionState.Refuses, MachinePorts.Clock.GetUtcNow() + _pause);
    }

    /// <summary>It wants a PIN, and would show one at each attempt. Only a connection ends this.</summary>
    public void NeedPin() => State = AutoConnectionState.NeedsPin;
}
