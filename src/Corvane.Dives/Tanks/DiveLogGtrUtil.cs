namespace Corvane.Dives;

/// <summary>The tanks from which the dive computer works out how long the gas lasts.</summary>
public static class DiveLogGtrUtil
{
    /// <summary>Tank indices 0 to 3.</summary>
    public static IReadOnlyList<int> GetGTRTanks(DiveLog diveLog)
        => [.. Enumerable.Range(0, 4).Where(index => (diveLog.DiveLogFooter.GTR_Mode & (DiveLogHeader.GTR_TANK_1 << index)) != 0)];

    public static bool GtrEnabled(DiveLog diveLog) => diveLog.DiveLogHeader.GTR_Mode > DiveLogHeader.GTR_OFF;

    public static bool IsSidemountDive(DiveLog diveLog) => diveLog.DiveLogHeader.GTR_Mode > DiveLogHeader.GTR_TANK_2;
}
