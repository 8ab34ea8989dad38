using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>A simulated dive computer on the line, from the connection to the end that either side makes.</summary>
public abstract class SimulatedConnection
{
    private int _hasEnded;

    /// <summary>Connects the computer.</summary>
    protected SimulatedConnection(SimulatedDiveComputer computer)
    {
        Computer = computer;
        computer.Answered += HearAnswer;
        computer.Dropped += End;
        computer.Connect();
    }

    protected SimulatedDiveComputer Computer { get; }

    public void Disconnect()
    {
        Computer.Disconnect();
        End();
    }

    protected DataLinkSendResult Send(IEnumerable<byte[]> packets)
    {
        if (!Computer.IsConnected) return new() { ErrorCode = LinkStatusCode.DIVE_COMPUTER_DISCONNECTED, ErrorMessage = "The dive computer has disconnected." };
        foreach (var packet in packets)
        {
            if (SLIPUtil.Decode(packet) is { } frame) Computer.Receive(frame);
        }

        return new() { Success = true };
    }

    protected abstract void HearPacket(byte[] packet);

    /// <summary>Comes once.</summary>
    protected abstract void HearEnd();

    private void HearAnswer(byte[] frame) => HearPacket(SLIPUtil.Encode(frame));

    private void End()
    {
        if (Interlocked.Exchange(ref _hasEnded, 1) == 1) return;
        Computer.Answered -= HearAnswer;
        Computer.Dropped -= End;
        HearEnd();
    }
}
