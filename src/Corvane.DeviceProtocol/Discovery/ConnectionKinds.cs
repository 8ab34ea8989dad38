namespace Corvane.DeviceProtocol;

/// <summary>The ways in which a dive computer is reached.</summary>
public static class ConnectionKinds
{
    public const int Classic = 1;
    public const int LowEnergy = 2;
    public const int DualMode = 3;

    public static string Stringify(int kind) => kind switch
    {
        Classic => "Bluetooth Classic",
        LowEnergy => "Bluetooth LE",
        DualMode => "Bluetooth Dual-mode",
        _ => "Unknown mode",
    };
}
