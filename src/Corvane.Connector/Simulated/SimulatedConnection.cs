using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>A simulated device on the line, from the connection to the end that either side makes.</summary>
public abstract class SimulatedConnection : IBluetoothLink
{
    private readonly TaskCompletionSource _ended = new(TaskCreationOptions.RunContinuationsAsynchronously);

    /// <summary>Connects the device.</summary>
    /// <param name="computer">None when the device isn't a dive computer, and has nothing to say.</param>
    protected SimulatedConnection(string address, SimulatedDiveComputer? computer)
    {
        (Address, Computer) = (address, computer);
        if (computer is null) return;
        computer.Answered += HearAnswer;
        computer.Dropped += End;
        computer.Connect();
    }

    public string Address { get; }

    public Task Ended => _ended.Task;

    protected SimulatedDiveComputer? Computer { get; }

    public Task Disconnect()
    {
        Computer?.Disconnect();
        End();
        return Task.CompletedTask;
    }

    /// <summary>False when the device has gone.</summary>
    protected bool Send(IEnumerable<byte[]> packets)
    {
        if (_ended.Task.IsCompleted) return false;
        foreach (var packet in packets)
        {
            if (SLIPUtil.Decode(packet) is { } frame) Computer?.Receive(frame);
        }

        return true;
    }

    /// <param name="isCut">The link drops before the second half of it has come.</param>
    protected abstract void HearPacket(byte[] packet, bool isCut);

    /// <summary>Called once, when either side has ended the link.</summary>
    protected virtual void HearEnd()
    {
    }

    private void HearAnswer(byte[] frame, bool isCut) => HearPacket(SLIPUtil.Encode(frame), isCut);

    private void End()
    {
        if (!_ended.TrySetResult() || Computer is null) return;
        Computer.Answered -= HearAnswer;
        Computer.Dropped -= End;
        HearEnd();
    }
}
