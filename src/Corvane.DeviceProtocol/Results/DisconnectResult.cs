namespace Corvane.DeviceProtocol;

/// <summary>The dive computer has gone.</summary>
public sealed class DisconnectResult;
