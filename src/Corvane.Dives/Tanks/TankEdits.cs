using static Corvane.Dives.OldDiveLogDetailsGasTemporaryLifetimeSupport;

namespace Corvane.Dives;

/// <summary>What divers have edited of a dive's tanks. All tanks are one text, and yet of each gas and each pressure the last edit stays.</summary>
public static class TankEdits
{
    /// <summary>The tanks with the times of their edits. None if they can't be read.</summary>
    public static TankProfileData? Read(XMLNode text)
    {
        if (TankProfileSerializer.ConvertStringToTankProfileData(text.Value) is not { } tanks) return null;
        var last = Math.Max(0, text.Timestamp.EpochTotalMilliseconds());
        foreach (var (index, tank) in tanks.TankData.Index()) SetTimes(index, tank);
        foreach (var (index, tank) in tanks.CcrTankData.Index()) SetTimes(index, tank);
        // These have fields of their own, with times.
        foreach (var tank in tanks.TankData.Take(TanksWithOwnFields)) (tank.StartEdited, tank.EndEdited) = (0, 0);
        return tanks;

        void SetTimes(int index, DiveLogTankData tank)
        {
            if (tank.GasEdited is null)
            {
                // Older installations write all tanks anew, and note no times. They give the n-th tank the n-th stretch of gas, or the first one.
                // Where it still has that, nobody has chosen it.
                var workedOut = tanks.GasProfiles.ElementAtOrDefault(index) ?? tanks.GasProfiles.FirstOrDefault();
                tank.GasEdited = tank.GasProfile?.profileIndex == workedOut?.profileIndex ? 0 : last;
                tank.StartEdited = string.IsNullOrEmpty(tank.StartPressurePSI) ? 0 : last;
                tank.EndEdited = string.IsNullOrEmpty(tank.EndPressurePSI) ? 0 : last;
            }

            // Against a time from elsewhere that is later than the text's own no edit would ever win.
            (tank.GasEdited, tank.StartEdited, tank.EndEdited) = (Math.Clamp(tank.GasEdited.Value, 0, last), Math.Clamp(tank.StartEdited, 0, last), Math.Clamp(tank.EndEdited, 0, last));
        }
    }

    /// <summary>The time for an edit now of what was edited before.</summary>
    public static long Next(long? edited) => DateTime.UnixEpoch.AddMilliseconds(edited ?? 0).Next(RemoteDateTime.UtcNow.RemoveMs()).EpochTotalMilliseconds();

    /// <summary>Writes the tanks of two copies into the merged details, which have all other texts already.</summary>
    /// <param name="first">The copy whose tanks stay where no diver has edited them.</param>
    internal static void Join(DiveLogDetails details, XMLNode first, XMLNode second)
    {
        var (tanks, others) = (Read(first), Read(second));
        // One that can't be read may be of a later version. Then the one stays that has won as a text.
        if (tanks is null || others is null) tanks = others = Read(first = second = details.TankProfileData.Copy());
        if (tanks is null || others is null) return;
        var last = first.Timestamp > second.Timestamp ? first.Timestamp : second.Timestamp;
        var areWorkedOut = last == DateTime.MinValue;
        var (isFirstPoorer, isSecondPoorer) = (Complete(tanks, others), Complete(others, tanks));

        // Later than a copy that lacks something, or an older installation would keep that and send it again and again. By as many milliseconds
        // as there are edits: so it does not matter in which order copies have met.
        var isNews = !areWorkedOut && ((isFirstPoorer && first.Timestamp == last) || (isSecondPoorer && second.Timestamp == last));
        var text = details.TankProfileData;
        text.Timestamp = isNews ? last.RemoveMs().AddMilliseconds(Math.Max(last.Millisecond, CountEdits(details, tanks))) : last;
        text.Value = isFirstPoorer || text.Timestamp != first.Timestamp ? TankProfileSerializer.ConvertTankProfileToString(tanks) ?? first.Value : first.Value;

        bool Complete(TankProfileData own, TankProfileData other) => TakeLater(own, other) | CopyTyped(details, own.TankData, areWorkedOut);
    }

    private static bool TakeLater(TankProfileData tanks, TankProfileData others)
    {
        var hasChanged = false;
        foreach (var (tank, other) in tanks.TankData.Zip(others.TankData).Concat(tanks.CcrTankData.Zip(others.CcrTankData)))
        {
            if (IsLater(other.GasEdited, other.GasProfile.ToJson(), tank.GasEdited, tank.GasProfile.ToJson()))
                (tank.GasProfile, tank.GasEdited, hasChanged) = (other.GasProfile, other.GasEdited, true);
            if (IsLater(other.StartEdited, other.StartPressurePSI, tank.StartEdited, tank.StartPressurePSI))
                (tank.StartPressurePSI, tank.StartEdited, hasChanged) = (other.StartPressurePSI, other.StartEdited, true);
            if (IsLater(other.EndEdited, other.EndPressurePSI, tank.EndEdited, tank.EndPressurePSI))
                (tank.EndPressurePSI, tank.EndEdited, hasChanged) = (other.EndPressurePSI, other.EndEdited, true);
        }

        return hasChanged;

        // Of two edits in the same second the alphabet decides, as it does between all texts.
        static bool IsLater(long? edited, string? text, long? formerly, string? former)
            => edited > formerly || (edited == formerly && edited > 0 && string.CompareOrdinal(text, former) > 0);
    }

    private static int CountEdits(DiveLogDetails details, TankProfileData tanks)
        => CountTyped(details, areWorkedOut: false)
            + tanks.TankData.Concat(tanks.CcrTankData).SelectMany(tank => new[] { tank.GasEdited, tank.StartEdited, tank.EndEdited }).Count(edited => edited > 0);
}
