/*
 * Describes a simulated device's GATT table as a flat list, with ready-made tables for the kinds
 * of device. SimulatedGattLink sends its notifications under the first entry, checks writes with
 * Allow and answers service discovery with Describe. The list therefore must not be empty, and its
 * notifying characteristic has to come first.
 */
namespace Corvane.Connector;

/// <summary>The Bluetooth services that a simulated device may have.</summary>
/// <param name="Characteristics">With their services and what they allow. The first one notifies.</param>
public sealed record SimulatedServices(params IReadOnlyList<(string Service, string Characteristic, string[] Flags)> Characteristics)
{
    public static readonly SimulatedServices Dccp1 = new((DiveComputerService.Dccp1.UUID, DiveComputerService.Dccp1.Notifies, ["notify", "write"]));

    public static readonly SimulatedServices Dccp2 = new(
        (DiveComputerService.Dccp2.UUID, DiveComputerService.Dccp2.Notifies, ["notify"]),
        (DiveComputerService.Dccp2.UUID, DiveComputerService.Dccp2.Takes, ["write-without-response"]));

    /// <summary>
    /// Notifies in one service and is written to in another, so Describe gives two services here.
    /// </summary>
    public static readonly SimulatedServices Aobt = new(
        (DiveComputerService.Aobt.UUID, DiveComputerService.Aobt.Notifies, ["notify"]),
        (DiveComputerService.Dccp1.UUID, DiveComputerService.Dccp1.Takes, ["write"]));

    public static readonly SimulatedServices AobtAlone = new((DiveComputerService.Aobt.UUID, DiveComputerService.Aobt.Notifies, ["notify", "write"]));

    /// <summary>Every phone and watch has it.</summary>
    public static readonly SimulatedServices Battery = new(("0000180F-0000-1000-8000-00805F9B34FB", "00002A19-0000-1000-8000-00805F9B34FB", ["notify"]));

    /// <summary>Whether one of the uses is allowed.</summary>
    public bool Allow(string characteristic, params IEnumerable<string> uses)
        => Characteristics.Any(known => known.Characteristic.Equals(characteristic, StringComparison.OrdinalIgnoreCase) && known.Flags.Intersect(uses).Any());

    /// <summary>
    /// Entries of one service are merged: the two of Dccp2 become one service with two
    /// characteristics. Lower case makes the names match those that SimulatedGattLink notifies
    /// under.
    /// </summary>
    public IReadOnlyList<BluetoothService> Describe() =>
    [
        .. from known in Characteristics
           group known.Characteristic.ToLowerInvariant() by known.Service.ToLowerInvariant() into service
           select new BluetoothService(service.Key, [.. service]),
    ];
}
