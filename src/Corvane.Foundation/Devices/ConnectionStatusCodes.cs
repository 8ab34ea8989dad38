namespace Corvane.Foundation;

/// <summary>The state of a Bluetooth connection and the two of its errors that a diver can do something about.</summary>
public static class ConnectionStatusCodes
{
    public const int STATE_DISCONNECTED = 0;
    public const int STATE_CONNECTING = 1;
    public const int STATE_CONNECTED = 2;
    public const int STATE_DISCONNECTING = 3;
    public const int STATUS_GATTERROR = 133;
    public const int STATUS_PAIRING_CANCELLED = 40970;
}
