namespace Corvane.Dives;

public static class TankTransmitterProfileRetriever
{
    /// <summary>The four transmitters of the dive computer, whether on or off.</summary>
    public static IReadOnlyList<DiveTransmitterModel> GetTransmitterProfileForDive(DiveLog diveLog)
    {
        var header = diveLog.DiveLogHeader;
        return
        [
            Transmitter(0, "dive_details/tank_1", header.AI_T1_On, header.AI_T1_SerialNumber, header.AI_T1_Name),
            Transmitter(1, "dive_details/tank_2", header.AI_T2_On, header.AI_T2_SerialNumber, header.AI_T2_Name),
            Transmitter(2, "dive_details/tank_3", header.AI_T3_On, header.AI_T3_SerialNumber, header.AI_T3_Name),
            Transmitter(3, "dive_details/tank_4", header.AI_T4_On, header.AI_T4_SerialNumber, header.AI_T4_Name),
        ];
    }

    private static DiveTransmitterModel Transmitter(int index, string defaultTitle, bool isOn, string serialNumber, string name) => new()
    {
        TankIndex = index,
        IsOn = isOn,
        UnformattedSerialNumber = serialNumber,
        Name = name,
        DefaultScriptTerm = defaultTitle,
    };
}
