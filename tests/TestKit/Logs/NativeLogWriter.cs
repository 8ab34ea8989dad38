using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>
/// Writes a dive as a dive computer records it in the native log format, versions 7 to 17. The version is that of
/// the dive's header; what a version has no place for is left out.
/// </summary>
/// <remarks>It shares no code with the readers, so that one misread table shows up as a difference.</remarks>
public sealed class NativeLogWriter
{
    private const int RecordLength = 32;
    private const int FinalRecordLength = 128;

    private readonly DiveLog _dive;
    private readonly int _version;
    private readonly byte _filler;

    private NativeLogWriter(DiveLog dive, byte filler)
    {
        _dive = dive;
        _version = dive.DiveLogHeader.LogVersion;
        _filler = filler;
        ArgumentOutOfRangeException.ThrowIfLessThan(_version, 7, nameof(dive));
        ArgumentOutOfRangeException.ThrowIfGreaterThan(_version, 17, nameof(dive));
    }

    /// <param name="dive">Header, footer, final record and samples are written; of a transmitter or the SAC the raw word.</param>
    /// <param name="filler">The value of the bytes that the version gives no meaning.</param>
    public static byte[] Write(DiveLog dive, byte filler = 0)
    {
        var writer = new NativeLogWriter(dive, filler);
        return [.. writer.Records().SelectMany(record => record.Bytes)];
    }

    private IEnumerable<LogRecord> Records()
    {
        // Records 0 to 5 open and close a dive in every version; the others came later.
        var last = _version switch { < 11 => 5, < 13 => 6, < 14 => 7, < 16 => 8, _ => 9 };
        for (var number = 0; number <= last; number++) yield return Opening(number);
        foreach (var record in Samples()) yield return record;
        for (var number = 0; number <= last; number++) yield return Closing(number);
        yield return Final();
    }

    private LogRecord Record(int type) => new(RecordLength, _filler, (byte)type);

    private LogRecord Opening(int number)
    {
        var header = _dive.DiveLogHeader;
        var record = State(0x10 + number, number, header);
        switch (number)
        {
            case 0:
                record.Byte(4, header.GradientFactorLow, header.GradientFactorHigh).Word(6, header.SurfaceTime).Byte(8, header.DepthUnitSystem);
                var firmware = (int)header.FirmwareVersion;
                // Two decimal digits, one in each half of the byte, from version 16 on.
                record.Byte(19, _version >= 16 ? firmware / 10 * 16 + firmware % 10 : firmware);
                break;
            case 1:
                record.Quad(18, header.ComputerSerialNumber);
                if (_version >= 10) record.Word(30, header.DiveAutoIncValue);
                break;
            case 2:
                if (_version >= 10) record.Byte(17, header.ProductVersion);
                record.Byte(19, header.VpmbConservatism);
                break;
            case 5:
                if (_version >= 9) record.Word(23, header.SampleRateMs).Quad(26, header.TimeZoneOffsetInMinutes).Flag(30, header.DayLightSavings);
                break;
            case 8:
                record.Text(18, 8, _dive.FinalLog.ModelNumberAscii);
                break;
        }

        return record;
    }

    private LogRecord Closing(int number)
    {
        var footer = _dive.DiveLogFooter;
        var record = State(0x20 + number, number, footer);
        switch (number)
        {
            case 0:
                var time = footer.DiveTimeInSeconds;
                // The upper half of byte 6 is no part of the time.
                record.ScaledWord(4, footer.MaxDiveDepth, 0.1).Byte(6, (_filler & 0xF0) | (time >> 16)).Word(7, time & 0xFFFF);
                break;
            case 1:
                record.Byte(14, footer.GradientFactorLow, footer.GradientFactorHigh);
                if (_version >= 9)
                {
                    record.ScaledWord(22, footer.MaxDescentMbarPerMinute, 1).ScaledWord(24, footer.AverageDescentMbarPerMinute, 1)
                        .ScaledWord(26, footer.MaxAscentMbarPerMinute, 1).ScaledWord(28, footer.AverageAscentMbarPerMinute, 1);
                }

                break;
            case 5:
                if (_version >= 13) record.Quad(19, LogRecord.Steps(footer.AverageSacPSIPerMin, 0.01));
                break;
        }

        return record;
    }

    /// <summary>What an opening record and the closing record of the same number have in common.</summary>
    private LogRecord State(int type, int number, RecordedState state)
    {
        var record = Record(type);
        return number switch
        {
            0 => record
                .Word(2, state.DiveNumber)
                .ScaledByte(9, state.InternalBatteryVoltage, 0.1)
                .Word(10, state.CnsPercent)
                .Quad(12, state.Timestamp)
                .Bits(16, state.O2Sensor1Status, state.O2Sensor2Status, state.O2Sensor3Status)
                .ScaledByte(17, state.LowPPO2Setpoint, 0.01)
                .ScaledByte(18, state.HighPPO2Setpoint, 0.01)
                .Byte(20, state.OcGas0O2Percent, state.OcGas1O2Percent, state.OcGas2O2Percent, state.OcGas3O2Percent, state.OcGas4O2Percent)
                .Byte(25, state.CcGas0O2Percent, state.CcGas1O2Percent, state.CcGas2O2Percent, state.CcGas3O2Percent, state.CcGas4O2Percent)
                .Byte(30, state.OcGas0HePercent, state.OcGas1HePercent),
            1 => record
                .Byte(1, state.OcGas2HePercent, state.OcGas3HePercent, state.OcGas4HePercent)
                .Byte(4, state.CcGas0HePercent, state.CcGas1HePercent, state.CcGas2HePercent, state.CcGas3HePercent, state.CcGas4HePercent)
                .Byte(9, state.SwitchUpSetting, state.SwitchUpDepth, state.SwitchDownSetting, state.SwitchDownDepth, state.O2SensorMode)
                .Word(16, state.SurfacePressure),
            2 => record
                .Byte(18, state.DecoModel)
                .Flag(20, state.SolenoidDepthCompensation)
                .ScaledByte(21, state.OcMinimumPPO2, 0.01)
                .ScaledByte(22, state.OcMaximumPPO2, 0.01)
                .ScaledByte(23, state.OcDecoPPO2, 0.01)
                .ScaledByte(24, state.CcMinimumPPO2, 0.01)
                .ScaledByte(25, state.CcMaximumPPO2, 0.01)
                .Byte(26, state.SensorDisplay)
                .Flag(27, state.DecoViolatedDisplayed)
                .Byte(28, state.LastStopDepth)
                .Word(29, state.EndDiveDelay)
                .Byte(31, state.ClockFormat),
            3 => record
                .Byte(1, state.TitleColor)
                .Flag(2, state.ShowOCOnlyPPO2)
                .Word(3, state.Salinity)
                .Byte(5, state.Gfs)
                .Bits(6, state.Sensor1Calibrated, state.Sensor2Calibrated, state.Sensor3Calibrated)
                .Word(7, state.Sensor1CalibrationValue)
                .Word(9, state.Sensor2CalibrationValue)
                .Word(11, state.Sensor3CalibrationValue)
                .ScaledByte(13, state.Sensor1ADCOffset, 1)
                .ScaledByte(14, state.Sensor2ADCOffset, 1)
                .ScaledByte(15, state.Sensor3ADCOffset, 1)
                .Byte(16, state.Co2TempEnabled, state.Co2TempWarmupFlags, state.Co2TempReadyFlags, state.Co2TempScrubberState)
                .Word(20, state.Co2TempCurrentRct)
                .Word(22, state.Co2TempCurrentRst)
                .Word(24, state.Co2TempMinimumRct)
                .Word(26, state.Co2TempMinimumRctDiveMinutes)
                .Word(28, state.Co2TempMinimumRst)
                .Word(30, state.Co2TempMinimumRstDiveMinutes),
            4 => ModeAndBattery(record, state),
            5 => Transmitters1And2(record, state),
            6 => AlertsAndTransmitters(record, state),
            7 => record
                .Flag(1, state.AI_T3_On)
                .Text(2, 2, state.AI_T3_Name)
                .Copy(4, Serial(state.AI_T4_SerialNumber))
                .Word(7, state.AI_T4_MaxPressure)
                .Word(9, state.AI_T4_ReservePressure)
                .Flag(11, state.AI_T4_On)
                .Text(12, 2, state.AI_T4_Name)
                .Word(14, state.SideMountSwitchPressure)
                .Byte(24, state.ExtendedDiveSampleIndicator),
            9 => PartnerAndPosition(record, state),
            _ => record,
        };
    }

    private LogRecord ModeAndBattery(LogRecord record, RecordedState state)
    {
        record
            .Byte(1, state.Mode, state.Co2TempGender)
            .Word(3, state.Co2TempWeight)
            .ScaledWord(5, state.InternalBatteryVoltage_d100, 0.01)
            .Flag(7, state.BatteryGuageAvailable)
            .Byte(8, state.BatteryPercentage, state.BatteryType, state.BatterySetting)
            .Word(11, state.BatteryWarningLevel)
            .Word(13, state.BatteryCriticalLevel)
            .Byte(15, state.HSI_Trim_Location, state.LogVersion)
            .Word(17, state.GasState)
            .Byte(19, state.TempUnitSystem)
            .Byte(28, state.AI_Mode, state.GTR_Mode, state.AI_Unit);
        return _version >= 10 ? record.Byte(31, state.Oem) : record;
    }

    private LogRecord Transmitters1And2(LogRecord record, RecordedState state)
    {
        record
            .Copy(1, Serial(state.AI_T1_SerialNumber))
            .Word(4, state.AI_T1_TankSize)
            .Word(6, state.AI_T1_MaxPressure)
            .Word(8, state.AI_T1_ReservePressure)
            .Copy(10, Serial(state.AI_T2_SerialNumber))
            .Word(13, state.AI_T2_TankSize)
            .Word(15, state.AI_T2_MaxPressure)
            .Word(17, state.AI_T2_ReservePressure);
        return _version >= 10 ? record.Byte(31, state.Language) : record;
    }

    private LogRecord AlertsAndTransmitters(LogRecord record, RecordedState state)
    {
        record.Word(1, state.TotalStackTimeInSeconds).Word(3, state.RemainingStackTimeInSeconds);
        if (_version >= 12)
        {
            record
                .Byte(5, state.OCRecSubMode)
                .Quad(6, state.TotalOnTimeInSeconds)
                .Byte(10, state.DepthAlertEnabled)
                .ScaledWord(11, state.DepthAlertValue, 0.1)
                .Byte(13, state.TimeAlertEnabled)
                .Word(14, state.TimeAlertValueInMinutes)
                .Byte(16, state.LowNdlAlertEnabled)
                .Word(17, state.LowNdlAlertValueInMinutes);
        }

        if (_version >= 13)
        {
            record
                .Flag(19, state.AI_T1_On)
                .Text(20, 2, state.AI_T1_Name)
                .Flag(22, state.AI_T2_On)
                .Text(23, 2, state.AI_T2_Name)
                .Copy(25, Serial(state.AI_T3_SerialNumber))
                .Word(28, state.AI_T3_MaxPressure)
                .Word(30, state.AI_T3_ReservePressure);
        }

        return record;
    }

    private LogRecord PartnerAndPosition(LogRecord record, RecordedState state)
    {
        record
            .ScaledByte(1, state.AveloTankSize, 1)
            .Byte(2, state.AveloUnits)
            .ScaledWord(3, state.AveloBodyWeight, 0.1)
            .ScaledWord(5, state.AveloAdditionalWeight, 0.1)
            .ScaledWord(7, state.AveloExposureSuitBuoyancy, 0.1)
            .Word(9, state.AveloTidalVolume)
            .Word(11, state.AveloUserBuoyancyOffset)
            .Word(13, state.AveloDiveAverageRMV);
        return _version < 17 ? record : record
            .Byte(15, state.GnssBuildType, state.GnssStatus)
            .Quad(17, state.LastGnssUpdateTimestamp)
            .Quad(21, LogRecord.Steps(state.GnssLatitude, 0.00001))
            .Quad(25, LogRecord.Steps(state.GnssLongitude, 0.00001));
    }

    /// <summary>Six hexadecimal digits as three bytes, the last first from version 13 on.</summary>
    private byte[] Serial(string digits)
    {
        var bytes = Convert.FromHexString(digits.PadLeft(6, '0'));
        if (_version >= 13) Array.Reverse(bytes);
        return bytes;
    }

    private IEnumerable<LogRecord> Samples()
    {
        var header = _dive.DiveLogHeader;
        var freedive = new List<DiveLogSample>();
        foreach (var sample in _dive.DiveLogSamples)
        {
            var isFreedive = sample.RawBytes is null && header.Mode == DiveLogModeUtils.MODE_FREEDIVE && _version >= 9;
            if (isFreedive) freedive.Add(sample);
            if (freedive.Count == 4 || (!isFreedive && freedive.Count > 0))
            {
                yield return FreediveSamples(freedive);
                freedive.Clear();
            }

            if (isFreedive) continue;
            yield return sample.RawBytes is { } raw ? Record(0).Copy(0, raw)
                : header.Mode == DiveLogModeUtils.MODE_AVELO && _version >= 16 ? PartnerSample(sample)
                : DiveSample(sample);
            if (sample.RawBytes is null && header.ExtendedDiveSampleIndicator > 0 && _version >= 13) yield return Extension(sample);
        }

        if (freedive.Count > 0) yield return FreediveSamples(freedive);
    }

    /// <summary>What the samples of the partner system share with all others.</summary>
    private LogRecord DepthAndDeco(int type, DiveLogSample sample)
    {
        var record = Record(type)
            .ScaledWord(1, sample.Depth, 0.1)
            .Word(3, sample.NextStopDepth)
            .Word(5, sample.TimeToSurface)
            .ScaledByte(7, sample.AveragePPO2, 0.01)
            .Byte(8, sample.CurrentGasO2Percent, sample.CurrentGasHePercent)
            .Byte(10, sample.NextStopDepth > 0 ? sample.NextStopTime : sample.CurrentNoDecoLimit)
            .Byte(14, sample.WaterTemperature)
            .ScaledWord(17, sample.BatteryVoltage, 0.01)
            .Byte(23, sample.CentralNervousSystemPercentage)
            .Word(26, sample.AtPlusFive);
        if (_version < 13 || _dive.DiveLogHeader.DecoModel != DiveLogHeader.DECO_MODEL_DCIEM) return record.Byte(24, sample.DecoCeiling, sample.Gf99);

        // The depth rounded up to whole units, then the hundredths by which it is less.
        var safeAscent = (int)MathF.Ceiling(sample.SafeAscentDepth);
        return record.Byte(24, safeAscent).ScaledByte(25, safeAscent - sample.SafeAscentDepth, 0.01);
    }

    private LogRecord DiveSample(DiveLogSample sample)
    {
        var record = DepthAndDeco(0x01, sample)
            .Byte(12, Flags(sample))
            .ScaledByte(13, sample.Sensor1Millivolts, 1)
            .ScaledByte(15, sample.Sensor2Millivolts, 1)
            .ScaledByte(16, sample.Sensor3Millivolts, 1)
            .Byte(19, sample.CurrentPPO2SetPoint);
        if (_version >= 11) record.Byte(11, sample.BatteryPercentRemaining);
        return HasCylindersInPlaceOfTransmitters
            ? record.Word(20, sample.HpDilPressure / 2).Word(28, sample.HpO2Pressure / 2)
            : record.Word(20, sample.sensor1_data).Byte(22, sample.WAISensorGasTimeRemaining).Word(28, sample.sensor0_data).Word(30, sample.sac_data);
    }

    /// <summary>Versions 11 to 13 record a rebreather's two cylinders where the transmitters are otherwise.</summary>
    private bool HasCylindersInPlaceOfTransmitters => _version switch
    {
        11 => _dive.DiveLogHeader is { AI_Mode: DiveLogHeader.AI_MODE_NOT_USED, Oem: DiveLogHeader.OEM_IQSUB },
        12 or 13 => _dive.DiveLogHeader.AI_Mode == DiveLogHeader.AI_MODE_HIGH_PRESSURE_VALUE,
        _ => false,
    };

    private int Flags(DiveLogSample sample)
        => (sample.GasSwitchNeeded ? 1 : 0)
           | sample.ExternalPPO2 << 1
           | sample.SetPointType << 2
           | sample.CircuitSwitchType << 3
           | sample.CircuitMode << 4
           | (_version >= 13 ? sample.CcrMode << 5 : _filler & 0x20)
           | sample.SolenoidFiredCount << 6;

    private LogRecord PartnerSample(DiveLogSample sample) => DepthAndDeco(0x03, sample)
        .Byte(11, sample.AveloGasPercentRemaining)
        .Word(12, sample.AveloBuoyancyGrams)
        .Byte(15, sample.AveloPumpingStatus)
        .Byte(22, sample.WAISensorGasTimeRemaining)
        .Word(28, sample.sensor0_data)
        .Word(30, sample.AveloRMV);

    private LogRecord Extension(DiveLogSample sample)
    {
        var record = Record(0xE1).Word(1, sample.sensor2_data).Word(3, sample.sensor3_data);
        return _version >= 14 ? record.Word(5, sample.HpDilPressure / 2).Word(7, sample.HpO2Pressure / 2) : record;
    }

    /// <summary>One record of four places, each with a type byte of its own; empty places have another type.</summary>
    private LogRecord FreediveSamples(List<DiveLogSample> samples)
    {
        var record = Record(0x02);
        for (var i = 0; i < samples.Count; i++)
        {
            var (sample, place) = (samples[i], i * 8);
            record
                .Byte(place, 0x02)
                .ScaledWord(place + 1, sample.Depth, 1)
                .Word(place + 3, TenthsOfCelsius(sample.WaterTemperature))
                .ScaledWord(place + 5, sample.AscentRate, 0.1)
                .ScaledByte(place + 7, sample.BatteryVoltage, 0.1);
        }

        return record;
    }

    /// <summary>Rounded up, because readers convert back to Fahrenheit and cut the fraction.</summary>
    private int TenthsOfCelsius(int temperature) => _dive.DiveLogHeader.DepthUnitSystem == DiveLogHeader.DEPTH_UNITS_IMPERIAL
        ? (int)Math.Ceiling((temperature - 32) / 0.18)
        : temperature * 10;

    private LogRecord Final()
    {
        var final = _dive.FinalLog;
        var record = new LogRecord(FinalRecordLength, _filler, 0xFF, 0xFD)
            .Quad(2, final.ComputerSerialNum)
            .Byte(6, (int)(final.NextEEPROMAddress >> 16))
            .Word(7, (int)(final.NextEEPROMAddress & 0xFFFF))
            .Byte(9, final.LogChecksum, final.SoftwareVersion, final.ComputerModel, final.LogVersion, final.Product)
            .Word(14, final.Features);
        return _version >= 15 ? record.Text(16, 8, final.ModelNumberAscii) : record;
    }
}
