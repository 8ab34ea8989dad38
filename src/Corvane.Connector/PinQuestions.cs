using System.Collections.Concurrent;
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>What divers are asked about dive computers, one thing at a time about each, until that is settled.</summary>
internal sealed class PinQuestions
{
    private readonly ConcurrentDictionary<string, Action<string?>> _open = new(StringComparer.OrdinalIgnoreCase);

    public event Action<PinCommand>? Asked;

    /// <summary>With the device's id. Its question has been answered, or nobody waits for the answer any more.</summary>
    public event Action<string>? Settled;

    /// <summary>Whether anybody would answer a question.</summary>
    public bool HasListener => Asked is not null;

    public bool IsOpen(string deviceId) => _open.ContainsKey(deviceId);

    /// <param name="question">Takes the place of what was asked about the device before.</param>
    /// <param name="answer">Gets the diver's answer, or none when there is none. Called once, before anybody else hears that the question is settled.</param>
    public void Ask(PinCommand question, Action<string?> answer)
    {
        Settle(question.DeviceID);
        _open[question.DeviceID] = answer;
        Asked.Raise(question);
    }

    /// <summary>The diver's answer; none when there is none.</summary>
    public async Task<string?> Ask(PinCommand question, CancellationToken cancellation)
    {
        var answer = new TaskCompletionSource<string?>(TaskCreationOptions.RunContinuationsAsynchronously);
        Ask(question, answer.SetResult);
        await using (cancellation.Register(() => Settle(question.DeviceID))) return await answer.Task.ConfigureAwait(false);
    }

    /// <summary>The device has forgotten its pairing. Ends when the diver wants a new one, and fails when they don't.</summary>
    public async Task ConfirmNewPairing(string deviceId, CancellationToken cancellation)
    {
        if (!HasListener) throw new RadioException(LinkStatusCode.CONNECT_ERROR, "dc_bt/pairing_lost");
        if (await Ask(new() { DeviceID = deviceId, PairingKind = PinCommand.PairAnew }, cancellation).ConfigureAwait(false) is null) throw new OperationCanceledException(cancellation);
    }

    /// <summary>Does nothing when the device isn't asked about.</summary>
    /// <param name="pin">The diver's answer; none for a refusal.</param>
    public void Settle(string deviceId, string? pin = null)
    {
        if (!_open.TryRemove(deviceId, out var answer)) return;
        answer(pin);
        Settled.Raise(deviceId);
    }
}
