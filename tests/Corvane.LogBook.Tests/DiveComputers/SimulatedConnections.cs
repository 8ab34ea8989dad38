using Corvane.Connector;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests;

/// <summary>A diver with the dive computers of the sample dives, which are connected as real ones are.</summary>
internal sealed class SimulatedConnections : IDisposable
{
    private static readonly IReadOnlyList<LogFile> Samples = SampleDives.Files();

    private readonly TemporaryFolder _folder = new();
    private readonly SimulatedComputers _computers;

    public SimulatedConnections()
    {
        foreach (var file in Samples) File.WriteAllBytes(_folder.File(file.Name), file.Content);
        _computers = new(_folder.Path);
        Diver.Bluetooth.OnConnect = id => _ = Connect(_computers.All.Single(computer => computer.Id == id));
    }

    public DiverWithComputers Diver { get; } = new();

    public DCDeviceAgent Connect(uint serialNumber)
    {
        var computer = _computers.All.Single(computer => computer.SerialNumber == serialNumber);
        Diver.Module.Connections.Connect(computer.Id, computer.Name, ConnectionKinds.LowEnergy);
        DCDeviceAgent? agent = null;
        Diver.Loop.PumpUntil(() =>
        {
            // Some need a moment after the connection.
            Diver.Loop.Advance(TimeSpan.FromMilliseconds(100));
            agent = Diver.Module.Agents.GetBySerialNumber(serialNumber);
            return agent is { IsConnected: true } && !agent.DCCommandQ.IsOngoing();
        });
        return agent!;
    }

    /// <summary>What the dive computer was told, line by line.</summary>
    public string[] Received(uint serialNumber) => File.ReadAllLines(_folder.File("received", $"{serialNumber:X}.txt"));

    /// <summary>Empty when none came.</summary>
    public byte[] Received(uint serialNumber, string kind) => File.Exists(_folder.File("received", $"{serialNumber:X} {kind}.bin")) ? File.ReadAllBytes(_folder.File("received", $"{serialNumber:X} {kind}.bin")) : [];

    public void Dispose()
    {
        Diver.Dispose();
        _folder.Dispose();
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
