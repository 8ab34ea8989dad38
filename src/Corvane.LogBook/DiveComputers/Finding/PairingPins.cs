using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Asks the diver for the PIN that a pairing needs, if it was the diver who wanted the connection. Without a PIN it is given up.</summary>
/// <param name="findName">What the diver calls the device with this id.</param>
internal sealed class PairingPins(DeviceConnectionController connections, Func<string, string> findName, Action<DeviceCommand> answer)
{
    public async Task PinCommandRequest(PinCommand request)
    {
        var attempt = connections.FindAttempt(request.DeviceID);
        if (request.PairingKind == PinCommand.PairAnew) attempt?.HasForgotten = true;
        else attempt?.NeedsPin = true;
        if (attempt is { IsAutomatic: true })
        {
            connections.GiveUp(attempt);
            return;
        }

        // Older dive computers are connected by others.
        if (attempt is null && !Settings.UsesOlderBluetoothWindows) return;
        var attemptEnded = attempt?.Ended ?? CancellationToken.None;
        var pin = await DiveComputerDialogues.ShowPinRequestDialog(request, findName(request.DeviceID), attemptEnded);
        if (attemptEnded.IsCancellationRequested) return;
        if (pin is not null) answer(new PinCommand { CommandName = Command.PROVIDE_PIN, DeviceID = request.DeviceID, PairingKind = request.PairingKind, Pin = pin });
        else if (attempt is not null) connections.GiveUp(attempt);
        else answer(new DisconnectCommand { CommandName = Command.DISCONNECT, DeviceID = request.DeviceID });
    }
}
