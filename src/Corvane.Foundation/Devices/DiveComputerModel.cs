namespace Corvane.Foundation;

/// <summary>A model of dive computer: by what it is known, and how one speaks with it.</summary>
/// <param name="Name">For the diver, in log files and over Bluetooth.</param>
/// <param name="ProductId">In dive logs. Some models share that of their predecessor.</param>
/// <param name="FirmwareIds">That its units report, the usual one first. Models that are not found over Bluetooth have none.</param>
/// <param name="ImageNames">With which the file names of its firmware begin.</param>
/// <param name="Commands">One of <see cref="SupportedCommandsByDC"/>.</param>
/// <param name="Clock">How its newest firmware wants its clock set.</param>
/// <param name="ModelNumber">Tells models of one product apart.</param>
public sealed record DiveComputerModel(
    string Name, int ProductId, string[] FirmwareIds, string[] ImageNames, IReadOnlyList<string> Commands, SetTimeStyle Clock, string? ModelNumber = null)
{
    internal FirmwareDataInfo Describe(FirmwareDataInfo firmware)
        => firmware with { ProductName = Name, ProductId = ProductId, FWIDs = [.. FirmwareIds.Union(firmware.FWIDs)] };
}
