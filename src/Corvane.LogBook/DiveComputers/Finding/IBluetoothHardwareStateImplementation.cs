namespace Corvane.LogBook.DiveComputers;

/// <summary>The device's Bluetooth adapter.</summary>
public interface IBluetoothHardwareStateImplementation
{
    void Enable();

    void Disable();

    void Reset();

    bool IsBluetoothEnabled();

    void SetLogLevel(int level);
}

/// <summary>Where the system itself looks after its adapter: that counts as on, and a scan or a connection tells when it is not.</summary>
public sealed class BluetoothHardwareStateImplementationNotImplemented : IBluetoothHardwareStateImplementation
{
    public void Enable()
    {
    }

    public void Disable()
    {
    }

    public void Reset()
    {
    }

    public bool IsBluetoothEnabled() => true;

    public void SetLogLevel(int level)
    {
    }
}
