using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// Asks the diver for the PIN that a pairing needs, while a dive computer is being connected or at any time after that, if it was the
/// diver who wanted the connection. Without a PIN it is given up.
/// </summary>
/// <remarks>For the main thread.</remarks>
/// <param name="findName">What the diver calls the device with this id.</param>
internal sealed class PairingPins(DeviceConnectionController connections, Func<string, string> findName, Action<DeviceCommand> answer)
{
    /// <summary>What closes the questions that are on screen, by the device's id.</summary>
    private readonly Dictionary<string, CancellationTokenSource> _open = [];

    public async Task PinCommandRequest(PinCommand request)
    {
        var attempt = connections.FindAttempt(request.DeviceID);
        if (request.PairingKind == PinCommand.PairAnew) attempt?.HasForgotten = true;
        else attempt?.NeedsPin = true;
        var computer = connections.FindConnected(request.DeviceID);
        if (attempt?.IsAutomatic ?? computer?.IsAutomatic ?? false)
        {
            GiveUp(request.DeviceID);
            return;
        }

        // Older dive computers are connected by others.
        if (attempt is null && computer is null && !Settings.UsesOlderBluetoothWindows) return;
        Settle(request.DeviceID);
        using var settled = CancellationTokenSource.CreateLinkedTokenSource(attempt?.Failed ?? CancellationToken.None);
        _open[request.DeviceID] = settled;
        var pin = await DiveComputerDialogues.ShowPinRequestDialog(request, findName(request.DeviceID), settled.Token);
        if (settled.IsCancellationRequested) return;
        _open.Remove(request.DeviceID);
        if (pin is null) GiveUp(request.DeviceID);
        else answer(new PinCommand { CommandName = Command.PROVIDE_PIN, DeviceID = request.DeviceID, PairingKind = request.PairingKind, Pin = pin });
    }

    /// <summary>Nobody waits for the PIN any more.</summary>
    public void Settle(string deviceId)
    {
        if (_open.Remove(deviceId, out var question)) question.Cancel();
    }

    /// <summary>The attempt may have become a connection while the diver was asked.</summary>
    private void GiveUp(string deviceId)
    {
        if (connections.FindAttempt(deviceId) is { } attempt) connections.GiveUp(attempt);
        else if (connections.FindConnected(deviceId) is { } computer) _ = connections.RefusePin(computer);
        else answer(new DisconnectCommand { CommandName = Command.DISCONNECT, DeviceID = deviceId });
    }
}
