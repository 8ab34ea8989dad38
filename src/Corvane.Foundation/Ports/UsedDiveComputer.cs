namespace Corvane.Foundation;

/// <summary>What the usage statistics learn about a dive computer: nothing that tells one unit from another.</summary>
/// <param name="DeviceName">The model.</param>
public sealed record UsedDiveComputer(string? DeviceName, int FirmwareVersion, string? FirmwareLanguage);
