namespace Corvane.LogBook.DiveComputers;

/// <summary>Asks a phone's system for the use of its Bluetooth. A desktop asks nobody.</summary>
public static class BluetoothPermissionPlatformRequest
{
    public static bool RequestBluetoothService() => true;

    public static bool RequestPermissions() => true;
}
