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

    /// <summary>The longest MTU of the next Low Energy connections.</summary>
    public int Mtu { get; set; } = 517;

    /// <summary>The services that computers of the first generation have from the next connection on.</summary>
    public SimulatedServices Services { get; set; } = SimulatedServices.Dccp1;

    /// <summary>What can be heard now: a connected dive computer is silent.</summary>
    /// <param name="kind">One of <see cref="ConnectionKinds"/>; dual mode hears both others.</param>
    public IReadOnlyList<BluetoothDevice> InReach(int kind = ConnectionKinds.DualMode) => [.. AllInReach().Where(device => kind switch
    {
        ConnectionKinds.Classic => device.IsClassic,
        ConnectionKinds.LowEnergy => !device.Services.Contains(BluetoothService.SerialPort),
        _ => true,
    })];

    /// <summary>A Low Energy connection to a device in reach.</summary>
    public SimulatedGattLink Connect(string address)
    {
        var computer = Find(address);
        return new(address, computer, FindServices(computer), Mtu);
    }

    /// <summary>None when the device isn't a dive computer, or is none of these.</summary>
    public SimulatedDiveComputer? Find(string address) => All.FirstOrDefault(computer => computer.Id.Equals(address, StringComparison.OrdinalIgnoreCase));

    private IEnumerable<BluetoothDevice> AllInReach() =>
    [
        .. All.Where(computer => !computer.IsConnected).Select(computer => new BluetoothDevice(computer.Id)
        {
            Name = computer.Name,
            IsClassic = computer.ConnectionKind != ConnectionKinds.LowEnergy,
            IsPaired = computer.IsPaired,
            SignalStrength = computer.SignalStrength,
            Services = computer.ConnectionKind == ConnectionKinds.Classic ? [BluetoothService.SerialPort] : [FindServices(computer).Describe()[0].Uuid],
            ManufacturerData = computer.ManufacturerData,
        }),
        new("5C:F3:70:8A:11:2E") { Name = "Mia's phone", SignalStrength = LiveSignal.Of(-41) },
        new("E4:17:D8:06:5B:93") { SignalStrength = LiveSignal.Of(-72) },
    ];

    private SimulatedServices FindServices(SimulatedDiveComputer? computer) => computer?.ConnectionProtocol switch
    {
        null => SimulatedServices.Battery,
        ConnectionProtocols.DCCP2 => SimulatedServices.Dccp2,
        _ => Services,
    };
}
