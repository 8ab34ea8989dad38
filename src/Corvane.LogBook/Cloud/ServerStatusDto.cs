namespace Corvane.LogBook.Cloud;

/// <summary>The server's time beside the device's, in milliseconds since 1970.</summary>
/// <param name="version">-1 when the server was not reached.</param>
/// <param name="timeOffset">What the device's time lacks.</param>
internal sealed record ServerStatusDto(int version, long clientTime, long serverTime, long timeOffset);
