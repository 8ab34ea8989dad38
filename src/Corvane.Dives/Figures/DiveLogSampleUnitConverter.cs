/*
 * Builds a metric copy of a sample for exports and leaves the given sample as it is. Depths, stops
 * and temperature are converted by the units in the dive's header, and the other listed values are
 * taken over unchanged.
 */
namespace Corvane.Dives;

public static class DiveLogSampleUnitConverter
{
    /// <summary>A copy for exports, with depths in metres and degrees Celsius. It lacks values that exports don't write.</summary>
    public static DiveLogSample ToSIUnits(DiveLogSample sample, DiveLog diveLog)
    {
        // This one setting governs temperatures too: below it is cast to a length unit, from which
        // the temperature unit follows.
        var units = diveLog.DiveLogHeader.DepthUnitSystem;
        // Serves the stop depth and the ceiling only. The sample's own depth goes through
        // GetDepthInMetres, because it may be a pressure in millibars, which this conversion
        // doesn't handle.
        float ToMetres(float depth) => UnitConverter.ConvertDepth(depth, units, DiveLogHeader.DEPTH_UNITS_METRIC);

        // Each value is listed by hand, so a property added to DiveLogSample is missing from
        // exports until it is added here too. RawBytes isn't carried over, so a record kept raw
        // can't be told from a sample by its copy; filter before converting. The casts to int cut
        // off the fraction towards zero: a stop at 20 ft is 6.096 m and becomes 6, and 75 °F is
        // about 23.9 °C and becomes 23.
        return new DiveLogSample
        {
            TimeSinceStartInSeconds = sample.TimeSinceStartInSeconds,
            Time = sample.Time,
            Depth = DiveLogDepthUtil.GetDepthInMetres(sample, diveLog.DiveLogHeader),
            NextStopDepth = (int)ToMetres(sample.NextStopDepth),
            DecoCeiling = (int)ToMetres(sample.DecoCeiling),
            WaterTemperature = (int)UnitConverter.ConvertTemperature(
                CoreParserUtilities.ParsingUtil.CorrectByteForNegativeTemperature(sample.WaterTemperature),
                SettingDefinitions.ToTemperatureUnits((SettingDefinitions.LengthUnits)units),
                SettingDefinitions.TemperatureUnits.Celcius),
            CentralNervousSystemPercentage = sample.CentralNervousSystemPercentage,
            CurrentPPO2SetPoint = sample.CurrentPPO2SetPoint,
            CurrentNoDecoLimit = sample.CurrentNoDecoLimit,
            NextStopTime = sample.NextStopTime,
            TimeToSurface = sample.TimeToSurface,
            AtPlusFive = sample.AtPlusFive,
            AveragePPO2 = sample.AveragePPO2,
            BatteryVoltage = sample.BatteryVoltage,
            CurrentGasO2Percent = sample.CurrentGasO2Percent,
            CurrentGasHePercent = sample.CurrentGasHePercent,
            GasSwitchNeeded = sample.GasSwitchNeeded,
            ExternalPPO2 = sample.ExternalPPO2,
            SetPointType = sample.SetPointType,
            SolenoidFiredCount = sample.SolenoidFiredCount,
            CircuitMode = sample.CircuitMode,
            CircuitSwitchType = sample.CircuitSwitchType,
            CcrMode = sample.CcrMode,
            Sensor1Millivolts = sample.Sensor1Millivolts,
            Sensor2Millivolts = sample.Sensor2Millivolts,
            Sensor3Millivolts = sample.Sensor3Millivolts,
            BacklightCurrent = sample.BacklightCurrent,
            LightLevelReading = sample.LightLevelReading,
            Gf99 = sample.Gf99,
            WAISensor0Battery = sample.WAISensor0Battery,
            WAISensor1Battery = sample.WAISensor1Battery,
            WAISensor0Pressure = sample.WAISensor0Pressure,
            WAISensor1Pressure = sample.WAISensor1Pressure,
            WAISensor2Pressure = sample.WAISensor2Pressure,
            WAISensor3Pressure = sample.WAISensor3Pressure,
            WAISensorGasTimeRemaining = sample.WAISensorGasTimeRemaining,
            SAC = sample.SAC,
            sensor0_data = sample.sensor0_data,
            sensor1_data = sample.sensor1_data,
            gasTimeData = sample.gasTimeData,
            sac_data = sample.sac_data,
        };
    }
}
