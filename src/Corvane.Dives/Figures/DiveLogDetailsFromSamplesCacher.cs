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
    /// Derives gases and tanks for a dive whose details have none that was edited. What is derived gets no edit
    /// time: a diver's correction on another installation is worth more, however old it is.
    /// </summary>
    public static void AssembleTankData(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
    {
        var stored = diveLog.DiveLogDetails.TankProfileData;
        if (!string.IsNullOrEmpty(stored.Value) && stored.Timestamp != DateTime.MinValue) return;

        var gasProfiles = GasProfileRetriever.CreateGasProfilesForDive(diveLog, samples);
        var derived = TankProfileSerializer.ConvertTankProfileToString(new TankProfileData
        {
            GasProfiles = gasProfiles,
            TankData = DiveLogTankDataAssembler.AssembleTankData(diveLog, samples, gasProfiles),
            CcrTankData = DiveLogTankDataAssembler.AssembleCcrTankData(diveLog, samples, gasProfiles),
        });
        if (derived is null) return;
        stored.Value = derived;
        stored.UpdateTimestamp(DateTime.MinValue);
    }
}
