namespace Corvane.Dives;

public static class TankTransmitterProfileRetriever
{
    /// <summary>The four transmitters of the dive computer, whether on or off.</summary>
    public static IReadOnlyList<DiveTransmitterModel> GetTransmitterProfileForDive(DiveLog diveLog)
    {
        var header = diveLog.DiveLogHeader;
        return
        [
            Transmitter(0, header.AI_T1_On, header.AI_T1_SerialNumber, header.AI_T1_Name),
            Transmitter(1, header.AI_T2_On, header.AI_T2_SerialNumber, header.AI_T2_Name),
            Transmitter(2, header.AI_T3_On, header.AI_T3_SerialNumber, header.AI_T3_Name),
            Transmitter(3, header.AI_T4_On, header.AI_T4_SerialNumber, header.AI_T4_Name),
        ];
    }

    private static DiveTransmitterModel Transmitter(int index, bool isOn, string serialNumber, string name) => new()
    {
        TankIndex = index,
        IsOn = isOn,
        UnformattedSerialNumber = serialNumber,
        Name = name,
        DefaultScriptTerm = "dive_details/tank_" + (char)('1' + index),
    };
}
