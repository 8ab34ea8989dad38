namespace Corvane.Dives;

/// <summary>Works out what a dive's samples tell about it, so that it need not be done again for every list and screen.</summary>
public static class DiveLogDetailsFromSamplesCacher
{
    public static void CacheDiveLogDataFromSamples(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
    {
        DiveLogSampleAverageTemperatureCalculator.SetDiveTemperaturesOnLog(diveLog, samples);
        var figures = diveLog.InterpretedLogData;
        figures.AverageDepth = diveLog.ToldAverageDepth ?? DiveLogDepthUtil.CalculateAverageDepthFromRecords(diveLog, samples);
        figures.PeakEndGF99 = DiveLogSamplesDecoUtil.GetEndDiveGF99(diveLog, samples);
        figures.LowestNDL = DiveLogSamplesDecoUtil.GetMinimumNDL(samples);
        figures.MaxDecoObligation = DiveLogSamplesDecoUtil.GetMaxDecoObligation(samples);
        AveloUtil.CacheSampleValuesToDiveLog(diveLog, samples);
    }

    /// <summary>
    /// Derives the gases and tanks of a dive. What is derived gets no edit time: a diver's correction on another installation is worth
    /// more, however old it is. Of tanks that a diver has edited, only the gases that an earlier version got wrong are derived anew.
    /// </summary>
    public static void AssembleTankData(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
    {
        var gasProfiles = GasProfileRetriever.CreateGasProfilesForDive(diveLog, samples);
        var profile = new TankProfileData
        {
            GasProfiles = gasProfiles,
            TankData = DiveLogTankDataAssembler.AssembleTankData(diveLog, samples, gasProfiles),
            CcrTankData = DiveLogTankDataAssembler.AssembleCcrTankData(diveLog, samples, gasProfiles),
        };
        var stored = diveLog.DiveLogDetails.TankProfileData;
        if (string.IsNullOrEmpty(stored.Value) || stored.Timestamp == DateTime.MinValue) stored.UpdateTimestamp(DateTime.MinValue);
        else if (TankEdits.Read(stored) is { } edited && CorrectGases(edited, profile)) profile = edited;
        else return;
        stored.Value = TankProfileSerializer.ConvertTankProfileToString(profile) ?? stored.Value;
    }

    /// <summary>Answers whether a tank had a wrong gas that nobody has chosen.</summary>
    private static bool CorrectGases(TankProfileData edited, TankProfileData derived)
    {
        var isWrong = false;
        foreach (var (tank, right) in edited.TankData.Zip(derived.TankData))
        {
            if (tank.GasEdited > 0 || tank.GasProfile == right.GasProfile) continue;
            (tank.GasProfile, isWrong) = (right.GasProfile, true);
        }

        if (isWrong) edited.GasProfiles = derived.GasProfiles;
        return isWrong;
    }
}
