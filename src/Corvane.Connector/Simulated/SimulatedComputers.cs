using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>
/// The devices that a folder of log files stands for: each serial number in the files' names is a dive computer. A phone
/// and a watch without a name are in reach, too, as they are wherever divers are.
/// </summary>
public sealed class SimulatedComputers(string folder)
{
    private readonly Dictionary<uint, SimulatedDiveComputer> _computers = [];
    private readonly Lock _lock = new();

    /// <summary>Those whose files are there now. A computer stays the same object.</summary>
    public IReadOnlyList<SimulatedDiveComputer> All
    {
        get
        {
            lock (_lock)
            {
                var files = LogMemory.Files(folder).DistinctBy(file => file.SerialNumber).ToArray();
                foreach (var (_, model, serialNumber) in files) _computers.TryAdd(serialNumber, new(folder, serialNumber, model));
                return [.. files.Select(file => _computers[file.SerialNumber])];
            }
        }
    }

    /// <summary>What can be heard now: a connected dive computer is silent.</summary>
    public IReadOnlyList<DiscoveredDevice> InReach() =>
    [
        .. All.Where(computer => !computer.IsConnected).Select(computer => new DiscoveredDevice
        {
            Id = computer.Id,
            Name = computer.Name,
            Bonded = computer.IsPaired,
            ConnectionKind = ConnectionKinds.LowEnergy,
            SignalStrength = computer.SignalStrength,
            ServiceUUID = computer.ServiceUUID,
            ManufacturerData = computer.ManufacturerData,
        }),
        new() { Id = "5C:F3:70:8A:11:2E", Name = "Mia's phone", ConnectionKind = ConnectionKinds.LowEnergy, SignalStrength = LiveSignal.Of(-41) },
        new() { Id = "E4:17:D8:06:5B:93", ConnectionKind = ConnectionKinds.LowEnergy, SignalStrength = LiveSignal.Of(-72) },
    ];
}
