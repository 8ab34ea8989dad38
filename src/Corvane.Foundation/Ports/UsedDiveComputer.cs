namespace Corvane.Foundation;

/// <summary>What is counted of a dive computer: no number that tells one from another.</summary>
/// <param name="DeviceName">The model.</param>
public sealed record UsedDiveComputer(string? DeviceName, int FirmwareVersion, string? FirmwareLanguage);
