namespace Corvane.Foundation;

/// <summary>A model of dive computer: its names and numbers, and how the application talks to it.</summary>
/// <param name="Name">For the diver, in log files and over Bluetooth.</param>
/// <param name="ProductId">The product number in dive logs. Some models share that of their predecessor.</param>
/// <param name="FirmwareIds">What its units report, the usual id first. Models that are not found over Bluetooth have none.</param>
/// <param name="ImageNames">The words with which the names of its firmware files begin.</param>
/// <param name="Commands">One of the lists in <see cref="SupportedCommandsByDC"/>.</param>
/// <param name="Clock">How its newest firmware wants its clock set.</param>
/// <param name="ModelNumber">Tells models of one product apart.</param>
public sealed record DiveComputerModel(
    string Name, int ProductId, string[] FirmwareIds, string[] ImageNames, IReadOnlyList<string> Commands, SetTimeStyle Clock, string? ModelNumber = null)
{
    internal FirmwareDataInfo Describe(FirmwareDataInfo firmware)
        => firmware with { ProductName = Name, ProductId = ProductId, FWIDs = [.. FirmwareIds.Union(firmware.FWIDs)] };
}
