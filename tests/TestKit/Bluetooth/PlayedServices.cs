using Corvane.Connector;

namespace Corvane.TestKit;

/// <summary>The Bluetooth services that a dive computer may have.</summary>
/// <param name="Characteristics">With their services and what they allow. The first one notifies.</param>
public sealed record PlayedServices(params (string Service, string Characteristic, string[] Flags)[] Characteristics)
{
    public static readonly PlayedServices Dccp1 = new((DiveComputerService.Dccp1.UUID, DiveComputerService.Dccp1.Notifies, ["notify", "write"]));

    public static readonly PlayedServices Dccp2 = new(
        (DiveComputerService.Dccp2.UUID, DiveComputerService.Dccp2.Notifies, ["notify"]),
        (DiveComputerService.Dccp2.UUID, DiveComputerService.Dccp2.Takes, ["write-without-response"]));

    public static readonly PlayedServices Aobt = new(
        (DiveComputerService.Aobt.UUID, DiveComputerService.Aobt.Notifies, ["notify"]),
        (DiveComputerService.Dccp1.UUID, DiveComputerService.Dccp1.Takes, ["write"]));

    public static readonly PlayedServices AobtAlone = new((DiveComputerService.Aobt.UUID, DiveComputerService.Aobt.Notifies, ["notify", "write"]));

    /// <summary>Every phone and watch has it.</summary>
    public static readonly PlayedServices Battery = new(("0000180F-0000-1000-8000-00805F9B34FB", "00002A19-0000-1000-8000-00805F9B34FB", ["notify"]));
}
