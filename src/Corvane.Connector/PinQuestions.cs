using System.Collections.Concurrent;
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>What divers are asked while a dive computer is paired, until they answer.</summary>
internal sealed class PinQuestions
{
    private readonly ConcurrentDictionary<string, TaskCompletionSource<string?>> _open = new();

    public event Action<PinCommand>? Asked;

    /// <summary>Whether anybody would answer a question.</summary>
    public bool HasListener => Asked is not null;

    /// <summary>Ends with the diver's answer, if there ever is one.</summary>
    /// <param name="deviceId">The device that is paired.</param>
    /// <param name="shown">The number that the diver compares with the dive computer's; none when they have to type that one.</param>
    public Task<string?> Ask(string deviceId, string? shown) => Ask(deviceId, shown is null ? PinCommand.ProvidePin : PinCommand.ConfirmPinMatch, shown);

    /// <summary>The device has forgotten its pairing. Ends when the diver wants a new one.</summary>
    public Task ConfirmNewPairing(string deviceId) => HasListener
        ? Ask(deviceId, PinCommand.PairAnew, shown: null)
        : Task.FromException(new RadioException(LinkStatusCode.CONNECT_ERROR, "dc_bt/pairing_lost"));

    public void Answer(PinCommand answer)
    {
        if (_open.TryRemove(answer.DeviceID, out var question)) question.TrySetResult(answer.Pin);
    }

    private Task<string?> Ask(string deviceId, string kind, string? shown)
    {
        var question = _open[deviceId] = new(TaskCreationOptions.RunContinuationsAsynchronously);
        Asked.Raise(new() { DeviceID = deviceId, PairingKind = kind, Pin = shown });
        return question.Task;
    }
}
