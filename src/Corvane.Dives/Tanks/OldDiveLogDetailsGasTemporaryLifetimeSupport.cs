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

    /// <summary>
    /// After a merge: copies those pressures into the tank profile that another installation edited later than the profile. The
    /// profile gets the latest edit time of them, so that a later merge knows how old its texts are.
    /// </summary>
    public static DiveLogDetails SyncOldPressureDataWithNewGasData(DiveLogDetails remoteDetails, DiveLogDetails localDetails, DiveLogDetails destinationDetails)
    {
        if (destinationDetails.TankProfileData is not { } destination) return destinationDetails;
        if (FirstProfile(destination, localDetails.TankProfileData, remoteDetails.TankProfileData) is not { } profile)
        {
            LogManager.Trace("TANK PROFILE DATA NULL IN OldDiveLogDetailsGasTemporaryLifetimeSupport " + nameof(XMLNode), LogManager.LOGLEVEL.ERROR);
            return destinationDetails;
        }

        // A profile that no diver has edited has no time: then every typed pressure counts more, also one without a time.
        var lastEdit = localDetails.TankProfileData?.Timestamp ?? DateTime.MinValue;
        var taken = new List<XMLNode>();
        for (var index = 0; index < Math.Min(TanksWithOwnFields, profile.TankData.Count); index++)
        {
            var tank = profile.TankData[index];
            var (start, end) = remoteDetails.TankPressures(index);
            if (IsNewer(start, tank.StartPressurePSI))
            {
                tank.StartPressurePSI = start.Value;
                taken.Add(start);
            }
            if (IsNewer(end, tank.EndPressurePSI))
            {
                tank.EndPressurePSI = end.Value;
                taken.Add(end);
            }
        }
        if (taken.Count > 0 && TankProfileSerializer.ConvertTankProfileToString(profile) is { } text)
        {
            destination.Value = text;
            destination.UpdateTimestamp(taken.Append(destination).Max(edited => edited.Timestamp));
        }
        return destinationDetails;

        bool IsNewer(XMLNode typed, string? pressure) => (typed.Value ?? "") != (pressure ?? "")
            && (typed.Timestamp > lastEdit || (lastEdit == DateTime.MinValue && !string.IsNullOrEmpty(typed.Value)));
    }

    private static void Edit(XMLNode node, string value)
    {
        node.Value = value.Trim();
        node.UpdateTimestamp();
    }

    private static TankProfileData? FirstProfile(params IEnumerable<XMLNode?> nodes)
        => nodes.Select(node => TankProfileSerializer.ConvertStringToTankProfileData(node?.Value)).FirstOrDefault(profile => profile is not null);
}
