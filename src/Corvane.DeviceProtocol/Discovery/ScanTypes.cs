namespace Corvane.DeviceProtocol;

/// <summary>The searches beside those for one of <see cref="ConnectionKinds"/>.</summary>
public static class ScanTypes
{
    /// <summary>The diver looks for a dive computer, whatever kind of Bluetooth it has.</summary>
    public const int Divers = 4;

    /// <summary>The application looks for known ones all the time.</summary>
    public const int Background = 5;
}
