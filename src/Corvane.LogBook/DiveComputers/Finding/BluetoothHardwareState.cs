namespace Corvane.LogBook.DiveComputers;

/// <summary>Whether the Bluetooth adapter is on, and its switches, on devices that let an application use them.</summary>
public static class BluetoothHardwareState
{
    public static IBluetoothHardwareStateImplementation BluetoothAdministrator { get; private set; } = new BluetoothHardwareStateImplementationNotImplemented();

    public static bool IsBluetoothEnabled => BluetoothAdministrator.IsBluetoothEnabled();

    public static void SetImplementation(IBluetoothHardwareStateImplementation implementation) => BluetoothAdministrator = implementation;

    public static void EnableBluetooth() => BluetoothAdministrator.Enable();

    public static void DisableBluetooth() => BluetoothAdministrator.Disable();

    public static void ResetBluetooth() => BluetoothAdministrator.Reset();

    public static void SetLogLevel(int level) => BluetoothAdministrator.SetLogLevel(level);
}
