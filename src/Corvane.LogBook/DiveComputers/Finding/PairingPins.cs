using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Asks the diver for the PIN that a pairing needs. Without one the connection is given up.</summary>
internal sealed class PairingPins(DeviceConnectionController connections, Action<DeviceCommand> answer)
{
    public async Task PinCommandRequest(PinCommand request)
    {
        var attemptEnded = connections.AttemptEnded;
        var pin = await DiveComputerDialogues.ShowPinRequestDialog(request, attemptEnded);
        if (attemptEnded.IsCancellationRequested) return;
        if (pin is null && connections.IsAttemptingConnection) connections.CancelConnection();
        // An older dive computer is connected by others.
        else if (pin is null) answer(new DisconnectCommand { CommandName = Command.DISCONNECT, DeviceID = request.DeviceID });
        else answer(new PinCommand { CommandName = Command.PROVIDE_PIN, DeviceID = request.DeviceID, PairingKind = request.PairingKind, Pin = pin });
    }
}
