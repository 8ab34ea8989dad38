namespace Corvane.Foundation;

/// <summary>What happens with a dive computer, by the names in the usage statistics.</summary>
public enum BluetoothEvents
{
    BT_FirstConnect = 0,
    BT_Connected = 1,
    BT_ConnectionFail = 2,
    BT_DiveDownload = 3,
}
