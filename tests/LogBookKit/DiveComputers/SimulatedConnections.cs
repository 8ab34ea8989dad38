using Corvane.Connector;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;

namespace Corvane.TestKit;

/// <summary>A diver with simulated dive computers, which are connected as real ones are.</summary>
public sealed class SimulatedConnections : IDisposable
{
    /// <summary>Some dive computers need a moment after the connection.</summary>
    private static readonly TimeSpan LongestPause = TimeSpan.FromSeconds(1);

    private readonly SimulatedComputers _computers;

    /// <param name="files">The logs from which the dive computers answer; without any, the samples.</param>
    public SimulatedConnections(params IEnumerable<LogFile> files)
    {
        Folder = new(files.Any() ? files : SimulatedFolder.Samples);
        _computers = new(Folder.Path);
        Diver.Bluetooth.OnConnect = id => _ = Connect(_computers.All.Single(computer => computer.Id == id));
    }

    public SimulatedFolder Folder { get; }

    public DiverWithComputers Diver { get; } = new();

    /// <summary>Returns once the dive computer is set up and has told its list of dives.</summary>
    public DCDeviceAgent Connect(uint serialNumber)
    {
        var computer = _computers.All.Single(computer => computer.SerialNumber == serialNumber);
        Diver.Module.Connections.Connect(computer.Id, computer.Name, ConnectionKinds.LowEnergy);
        DCDeviceAgent? agent = null;
        Diver.Loop.PumpUntil(() => (agent = Diver.Module.Agents.GetBySerialNumber(serialNumber)) is { IsConnected: true }, LongestPause);
        Diver.Loop.PumpUntil(() => !agent!.DCCommandQ.IsOngoing());
        return agent!;
    }

    /// <summary>What the dive computer was told, line by line.</summary>
    public string[] Received(uint serialNumber) => Folder.Received(serialNumber);

    public void Dispose()
    {
        Diver.Dispose();
        Folder.Dispose();
    }

    private async Task Connect(SimulatedDiveComputer computer)
    {
        var link = new SimulatedLink(computer);
        Diver.Bluetooth.Report(new ConnectToDiveComputerResult
        {
            Success = true,
            DeviceId = computer.Id,
            ConnectedDevice = new ConnectedOneTimeDevice
            {
                DeviceId = computer.Id,
                ConnectionType = ConnectionKinds.LowEnergy,
                BroadcastName = computer.Name,
                Communicator = await DiveComputerCommunicatorFactory.Construct(computer.Name, link),
            },
        });
    }
}
