namespace Corvane.Dives;

/// <summary>The set-up of one transmitter on the dive computer.</summary>
public sealed class DiveTransmitterModel
{
    /// <summary>0 to 3, −1 for none.</summary>
    public int TankIndex { get; set; } = -1;

    public bool IsOn { get; set; }

    /// <summary>As recorded; <see cref="DiveLogSerialNumberUtil.FormatAiSerialNumber"/> gives it as the transmitter shows it.</summary>
    public string UnformattedSerialNumber { get; set; } = "";

    public string Name { get; set; } = "";

    /// <summary>Term of the tank's title when the transmitter has no name.</summary>
    public string DefaultScriptTerm { get; set; } = "";
}
