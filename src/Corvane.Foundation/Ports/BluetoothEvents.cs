namespace Corvane.Foundation;

/// <summary>What happens with a dive computer, by the names under which it is counted.</summary>
public enum BluetoothEvents
{
    BT_FirstConnect = 0,
    BT_Connected = 1,
    BT_ConnectionFail = 2,
    BT_DiveDownload = 3,
}
