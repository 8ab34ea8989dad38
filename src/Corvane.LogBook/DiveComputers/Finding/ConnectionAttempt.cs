using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>One attempt to connect a dive computer, from the request to its one end.</summary>
internal sealed class ConnectionAttempt(string deviceId, Action<ConnectToDiveComputerResult>? onSuccess, Action<ConnectToDiveComputerResult>? onFail) : IDisposable
{
    private readonly CancellationTokenSource _ended = new();

    public string DeviceId { get; } = deviceId;

    /// <summary>The diver doesn't want it any more.</summary>
    public bool IsCancelled { get; set; }

    /// <summary>Dialogs that belong to the attempt close with this.</summary>
    public CancellationToken Ended => _ended.Token;

    public void End(ConnectToDiveComputerResult result)
    {
        _ended.Cancel();
        (result.Success ? onSuccess : onFail).Raise(result);
    }

    public void Dispose() => _ended.Dispose();
}
