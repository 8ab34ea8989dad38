namespace Corvane.Dives;

/// <summary>
/// Keeps the tank pressures in step that are stored twice: older installations edit the details' own fields, newer
/// ones the tank profile.
/// </summary>
public static class OldDiveLogDetailsGasTemporaryLifetimeSupport
{
    internal const int TanksWithOwnFields = 4;

    public static void UpdateOldStartPressureForTankIndex(DiveLogDetails details, string value, int tankIndex)
    {
        if (tankIndex is >= 0 and < TanksWithOwnFields) Edit(details.TankPressures(tankIndex).Start, value);
    }

    public static void UpdateOldEndPressureForTankIndex(DiveLogDetails details, string value, int tankIndex)
    {
        if (tankIndex is >= 0 and < TanksWithOwnFields) Edit(details.TankPressures(tankIndex).End, value);
    }

    /// <summary>How many pressures a diver has typed.</summary>
    /// <param name="areWorkedOut">No diver has edited the tank profile: then a pressure counts as typed even if it has no time.</param>
    internal static int CountTyped(DiveLogDetails details, bool areWorkedOut)
        => Enumerable.Range(0, TanksWithOwnFields).Select(details.TankPressures).SelectMany(tank => new[] { tank.Start, tank.End }).Count(pressure => IsTyped(pressure, areWorkedOut));

    /// <summary>Copies the typed pressures into the tank profile. Answers whether it lacked one.</summary>
    internal static bool CopyTyped(DiveLogDetails details, IReadOnlyList<DiveLogTankData> tanks, bool areWorkedOut)
    {
        var hasChanged = false;
        foreach (var (index, tank) in tanks.Take(TanksWithOwnFields).Index())
        {
            var (start, end) = details.TankPressures(index);
            if (Lacks(start, tank.StartPressurePSI)) (tank.StartPressurePSI, hasChanged) = (start.Value, true);
            if (Lacks(end, tank.EndPressurePSI)) (tank.EndPressurePSI, hasChanged) = (end.Value, true);
        }

        return hasChanged;

        bool Lacks(XMLNode pressure, string? shown) => IsTyped(pressure, areWorkedOut) && (pressure.Value ?? "") != (shown ?? "");
    }

    private static bool IsTyped(XMLNode pressure, bool areWorkedOut) => pressure.Timestamp > DateTime.MinValue || (areWorkedOut && !string.IsNullOrEmpty(pressure.Value));

    private static void Edit(XMLNode node, string value)
    {
        node.Value = value.Trim();
        node.UpdateTimestamp();
    }
}
