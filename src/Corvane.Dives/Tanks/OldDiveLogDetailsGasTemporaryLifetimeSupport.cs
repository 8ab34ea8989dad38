namespace Corvane.Dives;

/// <summary>
/// Keeps the tank pressures in step that are stored twice: older installations edit the details' own fields, newer
/// ones the tank profile.
/// </summary>
public static class OldDiveLogDetailsGasTemporaryLifetimeSupport
{
    internal const int TanksWithOwnFields = 4;

    private static readonly TimeSpan Millisecond = TimeSpan.FromMilliseconds(1);

    public static void UpdateOldStartPressureForTankIndex(DiveLogDetails details, string value, int tankIndex)
    {
        if (tankIndex is >= 0 and < TanksWithOwnFields) Edit(details.TankPressures(tankIndex).Start, value);
    }

    public static void UpdateOldEndPressureForTankIndex(DiveLogDetails details, string value, int tankIndex)
    {
        if (tankIndex is >= 0 and < TanksWithOwnFields) Edit(details.TankPressures(tankIndex).End, value);
    }

    /// <summary>
    /// After a merge: copies the pressures that a diver has typed into the tank profile, whichever was edited later. All tanks are one
    /// text, so the profile that has won may lack what was typed elsewhere about another tank.
    /// </summary>
    public static DiveLogDetails SyncOldPressureDataWithNewGasData(DiveLogDetails remoteDetails, DiveLogDetails localDetails, DiveLogDetails destinationDetails)
    {
        if (destinationDetails.TankProfileData is not { } destination) return destinationDetails;
        if (FirstProfile(destination, localDetails.TankProfileData, remoteDetails.TankProfileData) is not { } profile)
        {
            LogManager.Trace("TANK PROFILE DATA NULL IN OldDiveLogDetailsGasTemporaryLifetimeSupport " + nameof(XMLNode), LogManager.LOGLEVEL.ERROR);
            return destinationDetails;
        }

        // A profile that no diver has edited has no time: then a typed pressure counts even if it has none.
        var lastEdit = localDetails.TankProfileData?.Timestamp ?? DateTime.MinValue;
        var taken = new List<XMLNode>();
        for (var index = 0; index < Math.Min(TanksWithOwnFields, profile.TankData.Count); index++)
        {
            var tank = profile.TankData[index];
            var (start, end) = remoteDetails.TankPressures(index);
            if (Counts(start, tank.StartPressurePSI))
            {
                tank.StartPressurePSI = start.Value;
                taken.Add(start);
            }
            if (Counts(end, tank.EndPressurePSI))
            {
                tank.EndPressurePSI = end.Value;
                taken.Add(end);
            }
        }
        if (taken.Count > 0 && TankProfileSerializer.ConvertTankProfileToString(profile) is { } text)
        {
            destination.Value = text;
            destination.UpdateTimestamp(lastEdit == DateTime.MinValue ? taken.Max(edited => edited.Timestamp) : JustAfter(lastEdit));
        }
        return destinationDetails;

        bool Counts(XMLNode typed, string? pressure) => (typed.Value ?? "") != (pressure ?? "")
            && (typed.Timestamp > DateTime.MinValue || (lastEdit == DateTime.MinValue && !string.IsNullOrEmpty(typed.Value)));
    }

    /// <summary>
    /// Later than the profile without the pressures, or installations would answer each other for ever. But not by more: with the time of
    /// a pressure, the order of merging would decide which profile stays.
    /// </summary>
    private static DateTime JustAfter(DateTime time) => time < DateTime.MaxValue - Millisecond ? time + Millisecond : time;

    private static void Edit(XMLNode node, string value)
    {
        node.Value = value.Trim();
        node.UpdateTimestamp();
    }

    private static TankProfileData? FirstProfile(params IEnumerable<XMLNode?> nodes)
        => nodes.Select(node => TankProfileSerializer.ConvertStringToTankProfileData(node?.Value)).FirstOrDefault(profile => profile is not null);
}
