using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>One request for a connection, from its beginning to its one end, however many devices are tried for it.</summary>
internal sealed class ConnectionAttempt(string deviceId, Action<ConnectToDiveComputerResult>? onSuccess, Action<ConnectToDiveComputerResult>? onFail) : IDisposable
{
    private readonly CancellationTokenSource _failed = new();

    /// <summary>The id that was asked for.</summary>
    public string DeviceId { get; } = deviceId;

    /// <summary>The id that is being tried now.</summary>
    public string TriedId { get; set; } = deviceId;

    /// <summary>Nobody asked for it: the diver's own request goes first.</summary>
    public bool IsAutomatic { get; init; }

    /// <summary>Not shown to the diver, who knows by now that such attempts fail.</summary>
    public bool IsQuiet { get; init; }

    /// <summary>The one dive computer that is wanted; none when any will do.</summary>
    public CachedLinkedDevice? Sought { get; init; }

    /// <summary>The diver, or whoever asked for the connection, has given it up.</summary>
    public bool IsCancelled { get; set; }

    /// <summary>The dive computer wants a PIN, for which an automatic attempt doesn't ask.</summary>
    public bool NeedsPin { get; set; }

    /// <summary>The dive computer has forgotten its pairing.</summary>
    public bool HasForgotten { get; set; }

    /// <summary>Questions about the dive computer close with this. A connection may come about while they are open.</summary>
    public CancellationToken Failed => _failed.Token;

    /// <summary>At the id that was asked for, a computer that doesn't tell its number is taken for the one that is wanted.</summary>
    public bool Wants(uint serialNumber)
        => Sought is null || serialNumber == Sought.SerialNumber || (serialNumber == 0 && TriedId == DeviceId);

    public void End(ConnectToDiveComputerResult result)
    {
        if (!result.Success) _failed.Cancel();
        (result.Success ? onSuccess : onFail).Raise(result);
    }

    public void Dispose() => _failed.Dispose();
}
