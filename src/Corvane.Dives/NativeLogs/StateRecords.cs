using Corvane.Dives.CoreParserUtilities;
using static System.Buffers.Binary.BinaryPrimitives;

namespace Corvane.Dives;

/// <summary>
/// The records in which a dive computer notes its state and settings: opening records 0x10 to 0x19 when the dive
/// begins, closing records 0x20 to 0x29 when it ends. Both have nearly one layout; the tables mark what only one has.
/// "From 12" in them means from log version 12 on.
/// </summary>
internal static class StateRecords
{
    public static void ReadOpening(int number, ReadOnlySpan<byte> log, int offset, int version, DiveLog dive)
    {
        var record = log[offset..];
        var header = dive.DiveLogHeader;
        ReadCommon(number, log, offset, version, header);
        switch (number)
        {
            case 0:
                header.DiveNumber = ReadUInt16BigEndian(record[2..]);
                header.GradientFactorLow = record[4];
                header.GradientFactorHigh = record[5];
                header.SurfaceTime = ReadUInt16BigEndian(record[6..]);
                header.DepthUnitSystem = record[8];
                header.FirmwareVersion = version >= 16 ? ParseCVByteUtil.VersionFrom2NibbleByte(record[19]) : record[19];
                dive.FinalLog.SoftwareVersion = (int)header.FirmwareVersion;
                break;
            case 1:
                header.ComputerSerialNumber = ReadUInt32BigEndian(record[18..]);
                if (version >= 10) header.DiveAutoIncValue = ReadUInt16BigEndian(record[30..]);
                break;
            case 2:
                if (version >= 10) header.ProductVersion = record[17];
                header.VpmbConservatism = record[19];
                break;
            case 4:
                dive.FinalLog.LogVersion = header.LogVersion;
                header.DiveSampleUnitSystem = version >= 8 && header.Mode == DiveLogModeUtils.MODE_FREEDIVE
                    ? DiveLogHeader.DEPTH_UNITS_MILLIBARS
                    : header.DepthUnitSystem;
                break;
            case 5 when version >= 9:
                header.SampleRateMs = ReadUInt16BigEndian(record[23..]);
                header.TimeZoneOffsetInMinutes = ReadInt32BigEndian(record[26..]);
                header.DayLightSavings = record[30] != 0;
                break;
        }
    }

    public static void ReadClosing(int number, ReadOnlySpan<byte> log, int offset, int version, DiveLogFooter footer)
    {
        var record = log[offset..];
        ReadCommon(number, log, offset, version, footer);
        switch (number)
        {
            case 0:
                footer.MaxDiveDepth = (float)(ReadUInt16BigEndian(record[4..]) * 0.1);
                footer.DiveTimeInSeconds = (record[6] & 0x0F) << 16 | ReadUInt16BigEndian(record[7..]);
                break;
            case 1:
                footer.GradientFactorLow = record[14];
                footer.GradientFactorHigh = record[15];
                if (version < 9) break;
                footer.MaxDescentMbarPerMinute = ReadInt16BigEndian(record[22..]);
                footer.AverageDescentMbarPerMinute = ReadInt16BigEndian(record[24..]);
                footer.MaxAscentMbarPerMinute = ReadInt16BigEndian(record[26..]);
                footer.AverageAscentMbarPerMinute = ReadInt16BigEndian(record[28..]);
                break;
            case 5 when version >= 13:
                footer.AverageSacPSIPerMin = ParsingUtil.ParseQuadAsSigned(log, offset + 19) / 100f;
                break;
        }
    }

    private static void ReadCommon(int number, ReadOnlySpan<byte> log, int offset, int version, RecordedState state)
    {
        switch (number)
        {
            case 0:
                ReadStartAndGases(log[offset..], state);
                break;
            case 1:
                ReadGasesAndSwitching(log[offset..], state);
                state.SurfacePressure = ReadUInt16BigEndian(log[(offset + 16)..]);
                break;
            case 2:
                ReadDecompression(log[offset..], state);
                break;
            case 3:
                ReadSensors(log[offset..], state);
                break;
            case 4:
                ReadModeAndBattery(log[offset..], version, state);
                break;
            case 5:
                ReadTransmitters1And2(log[offset..], version, state);
                break;
            case 6:
                ReadAlerts(log, offset, version, state);
                break;
            case 7:
                ReadTransmitters3And4(log, offset, state);
                break;
            case 9:
                ReadAveloAndPosition(log, offset, version, state);
                break;
        }
    }

    // 0x10, 0x20
    //  2-3   dive number              opening    12-15  time stamp
    //  4, 5  gradient factors         opening    16     oxygen sensors on, bits 0 to 2
    //  6-7   surface time             opening    17, 18 set points × 100
    //  8     depth unit               opening    19     firmware             opening; two digits from 16
    //  4-5   maximum depth × 10       closing    20-24  oxygen of the open-circuit gases
    //  6-8   dive time, 20 bits       closing    25-29  oxygen of the closed-circuit gases
    //  9     battery × 10                        30, 31 helium of open-circuit gases 0 and 1
    // 10-11  CNS
    public static void ReadStartAndGases(ReadOnlySpan<byte> record, RecordedState state)
    {
        state.InternalBatteryVoltage = (float)(record[9] * 0.1);
        state.CnsPercent = ReadUInt16BigEndian(record[10..]);
        state.Timestamp = ReadUInt32BigEndian(record[12..]);
        state.O2Sensor1Status = HasBit(record[16], 0);
        state.O2Sensor2Status = HasBit(record[16], 1);
        state.O2Sensor3Status = HasBit(record[16], 2);
        state.LowPPO2Setpoint = record[17] / 100.0;
        state.HighPPO2Setpoint = record[18] / 100.0;
        state.OcGas0O2Percent = record[20];
        state.OcGas1O2Percent = record[21];
        state.OcGas2O2Percent = record[22];
        state.OcGas3O2Percent = record[23];
        state.OcGas4O2Percent = record[24];
        state.CcGas0O2Percent = record[25];
        state.CcGas1O2Percent = record[26];
        state.CcGas2O2Percent = record[27];
        state.CcGas3O2Percent = record[28];
        state.CcGas4O2Percent = record[29];
        state.OcGas0HePercent = record[30];
        state.OcGas1HePercent = record[31];
    }

    // 0x11, 0x21
    //  1-3   helium of open-circuit gases 2 to 4   14, 15 gradient factors              closing
    //  4-8   helium of the closed-circuit gases    16-17  surface pressure
    //  9, 10 switch up: setting, depth             18-21  serial number                 opening
    // 11, 12 switch down: setting, depth           22-29  descent, ascent rates: most, average    closing, from 9
    // 13     oxygen sensor mode                    30-31  count of all dives            opening, from 10
    public static void ReadGasesAndSwitching(ReadOnlySpan<byte> record, RecordedState state)
    {
        state.OcGas2HePercent = record[1];
        state.OcGas3HePercent = record[2];
        state.OcGas4HePercent = record[3];
        state.CcGas0HePercent = record[4];
        state.CcGas1HePercent = record[5];
        state.CcGas2HePercent = record[6];
        state.CcGas3HePercent = record[7];
        state.CcGas4HePercent = record[8];
        state.SwitchUpSetting = record[9];
        state.SwitchUpDepth = record[10];
        state.SwitchDownSetting = record[11];
        state.SwitchDownDepth = record[12];
        state.O2SensorMode = record[13];
    }

    // 0x12, 0x22 (bytes 1 to 16 are error words, which are not read)
    // 17     model                    opening, from 10    26     sensor display
    // 18     decompression model                          27     missed stops shown
    // 19     VPM-B conservatism       opening             28     last stop
    // 20     solenoid compensates depth                   29-30  end of dive delay
    // 21-23  open circuit PPO2 × 100: least, most, stops  31     clock format
    // 24-25  closed circuit PPO2 × 100: least, most
    public static void ReadDecompression(ReadOnlySpan<byte> record, RecordedState state)
    {
        state.DecoModel = record[18];
        state.SolenoidDepthCompensation = record[20] != 0;
        state.OcMinimumPPO2 = record[21] / 100.0;
        state.OcMaximumPPO2 = record[22] / 100.0;
        state.OcDecoPPO2 = record[23] / 100.0;
        state.CcMinimumPPO2 = record[24] / 100.0;
        state.CcMaximumPPO2 = record[25] / 100.0;
        state.SensorDisplay = record[26];
        state.DecoViolatedDisplayed = record[27] != 0;
        state.LastStopDepth = record[28];
        state.EndDiveDelay = ReadUInt16BigEndian(record[29..]);
        state.ClockFormat = record[31];
    }

    // 0x13, 0x23
    //  1     title colour                             16-19  scrubber: enabled, warming up, ready, state
    //  2     PPO2 shown on open circuit only          20-21  scrubber minutes left now
    //  3-4   water density                            22-23  scrubber stack time left now
    //  5     gradient factor surfacing                24-27  least of the former, at which dive minute
    //  6     oxygen sensors calibrated, bits 0 to 2   28-31  least of the latter, at which dive minute
    //  7-12  their calibration values
    // 13-15  their offsets
    private static void ReadSensors(ReadOnlySpan<byte> record, RecordedState state)
    {
        state.TitleColor = record[1];
        state.ShowOCOnlyPPO2 = record[2] != 0;
        state.Salinity = ReadUInt16BigEndian(record[3..]);
        ReadCalibration(record, state);
        ReadScrubber(record, state);
    }

    /// <summary>Bytes 5 to 15 of records 0x13 and 0x23, which memory images have too.</summary>
    public static void ReadCalibration(ReadOnlySpan<byte> record, RecordedState state)
    {
        state.Gfs = record[5];
        state.Sensor1Calibrated = HasBit(record[6], 0);
        state.Sensor2Calibrated = HasBit(record[6], 1);
        state.Sensor3Calibrated = HasBit(record[6], 2);
        state.Sensor1CalibrationValue = ReadUInt16BigEndian(record[7..]);
        state.Sensor2CalibrationValue = ReadUInt16BigEndian(record[9..]);
        state.Sensor3CalibrationValue = ReadUInt16BigEndian(record[11..]);
        state.Sensor1ADCOffset = record[13];
        state.Sensor2ADCOffset = record[14];
        state.Sensor3ADCOffset = record[15];
    }

    /// <summary>Bytes 16 to 31 of records 0x13 and 0x23, which memory images have too.</summary>
    public static void ReadScrubber(ReadOnlySpan<byte> record, RecordedState state)
    {
        state.Co2TempEnabled = record[16];
        state.Co2TempWarmupFlags = record[17];
        state.Co2TempReadyFlags = record[18];
        state.Co2TempScrubberState = record[19];
        state.Co2TempCurrentRct = ReadUInt16BigEndian(record[20..]);
        state.Co2TempCurrentRst = ReadUInt16BigEndian(record[22..]);
        state.Co2TempMinimumRct = ReadUInt16BigEndian(record[24..]);
        state.Co2TempMinimumRctDiveMinutes = ReadUInt16BigEndian(record[26..]);
        state.Co2TempMinimumRst = ReadUInt16BigEndian(record[28..]);
        state.Co2TempMinimumRstDiveMinutes = ReadUInt16BigEndian(record[30..]);
    }

    // 0x14, 0x24 (bytes 20 to 27 are error words)
    //  1     dive mode                     13-14  battery critical level
    //  2     scrubber: gender              15     trim location
    //  3-4   scrubber: weight              16     log version
    //  5-6   battery × 100                 17-18  gas state
    //  7     battery gauge there           19     temperature unit
    //  8     battery percent               28     transmitters in use
    //  9     battery type                  29     tanks of the gas time
    // 10     battery setting               30     transmitter unit
    // 11-12  battery warning level         31     edition                    from 10
    private static void ReadModeAndBattery(ReadOnlySpan<byte> record, int version, RecordedState state)
    {
        state.Mode = record[1];
        state.Co2TempGender = record[2];
        state.Co2TempWeight = ReadUInt16BigEndian(record[3..]);
        state.InternalBatteryVoltage_d100 = UnitConverter.Round2DecimalPlaces((float)(ReadUInt16BigEndian(record[5..]) * 0.01));
        state.BatteryGuageAvailable = record[7] != 0;
        state.BatteryPercentage = record[8];
        state.BatteryType = record[9];
        state.BatterySetting = record[10];
        state.BatteryWarningLevel = ReadUInt16BigEndian(record[11..]);
        state.BatteryCriticalLevel = ReadUInt16BigEndian(record[13..]);
        state.HSI_Trim_Location = record[15];
        state.LogVersion = record[16];
        state.GasState = ReadUInt16BigEndian(record[17..]);
        state.TempUnitSystem = record[19];
        state.AI_Mode = record[28];
        state.GTR_Mode = record[29];
        state.AI_Unit = record[30];
        if (version >= 10) state.Oem = record[31];
    }

    // 0x15, 0x25
    //  1-3   transmitter 1: serial number, last byte first from 13    10-18  the same of transmitter 2
    //  4-5   tank size                                                19-22  average consumption × 100   closing, from 13
    //  6-7   full pressure                                            23-24  sample interval in ms       opening, from 9
    //  8-9   reserve pressure                                         26-29  time zone in minutes        opening, from 9
    //                                                                 30     summer time                 opening, from 9
    //                                                                 31     language                    from 10
    private static void ReadTransmitters1And2(ReadOnlySpan<byte> record, int version, RecordedState state)
    {
        state.AI_T1_SerialNumber = version >= 13 ? ReversedHex(record[1..4]) : Convert.ToHexString(record[1..4]);
        state.AI_T1_TankSize = ReadUInt16BigEndian(record[4..]);
        state.AI_T1_MaxPressure = ReadUInt16BigEndian(record[6..]);
        state.AI_T1_ReservePressure = ReadUInt16BigEndian(record[8..]);
        state.AI_T2_SerialNumber = version >= 13 ? ReversedHex(record[10..13]) : Convert.ToHexString(record[10..13]);
        state.AI_T2_TankSize = ReadUInt16BigEndian(record[13..]);
        state.AI_T2_MaxPressure = ReadUInt16BigEndian(record[15..]);
        state.AI_T2_ReservePressure = ReadUInt16BigEndian(record[17..]);
        if (version >= 10) state.Language = record[31];
    }

    // 0x16, 0x26
    //  1-2   scrubber stack time in seconds            16     NDL alert on                 from 12
    //  3-4   left of it                                17-18  NDL alert in minutes         from 12
    //  5     recreational mode             from 12     19     transmitter 1 on             from 13
    //  6-9   time on in seconds            from 12     20-21  its name                     from 13
    // 10     depth alert on                from 12     22     transmitter 2 on             from 13
    // 11-12  depth alert × 10              from 12     23-24  its name                     from 13
    // 13     time alert on                 from 12     25-27  transmitter 3: serial, last byte first  from 13
    // 14-15  time alert in minutes         from 12     28-31  its full, reserve pressure   from 13
    private static void ReadAlerts(ReadOnlySpan<byte> log, int offset, int version, RecordedState state)
    {
        var record = log[offset..];
        state.TotalStackTimeInSeconds = ReadUInt16BigEndian(record[1..]);
        state.RemainingStackTimeInSeconds = ReadUInt16BigEndian(record[3..]);
        if (version < 12) return;

        state.OCRecSubMode = record[5];
        state.TotalOnTimeInSeconds = ReadInt32BigEndian(record[6..]);
        state.DepthAlertEnabled = record[10];
        state.DepthAlertValue = (float)(ReadUInt16BigEndian(record[11..]) * 0.1);
        state.TimeAlertEnabled = record[13];
        state.TimeAlertValueInMinutes = ReadUInt16BigEndian(record[14..]);
        state.LowNdlAlertEnabled = record[16];
        state.LowNdlAlertValueInMinutes = ReadUInt16BigEndian(record[17..]);
        if (version < 13) return;

        state.AI_T1_On = record[19] != 0;
        state.AI_T1_Name = ParsingUtil.ParseAsciiToString(log, offset, 20, 21);
        state.AI_T2_On = record[22] != 0;
        state.AI_T2_Name = ParsingUtil.ParseAsciiToString(log, offset, 23, 24);
        state.AI_T3_SerialNumber = ReversedHex(record[25..28]);
        state.AI_T3_MaxPressure = (int)ParsingUtil.ParseWord(log, offset + 28);
        state.AI_T3_ReservePressure = (int)ParsingUtil.ParseWord(log, offset + 30);
    }

    // 0x17, 0x27 (bytes 16 to 23 are error words)
    //  1     transmitter 3 on                          11     transmitter 4 on
    //  2-3   its name                                  12-13  its name
    //  4-6   transmitter 4: serial, last byte first    14-15  side-mount switch pressure
    //  7-10  its full, reserve pressure                24     samples are extended
    private static void ReadTransmitters3And4(ReadOnlySpan<byte> log, int offset, RecordedState state)
    {
        var record = log[offset..];
        state.AI_T3_On = record[1] != 0;
        state.AI_T3_Name = ParsingUtil.ParseAsciiToString(log, offset, 2, 3);
        state.AI_T4_SerialNumber = ReversedHex(record[4..7]);
        state.AI_T4_MaxPressure = (int)ParsingUtil.ParseWord(log, offset + 7);
        state.AI_T4_ReservePressure = (int)ParsingUtil.ParseWord(log, offset + 9);
        state.AI_T4_On = record[11] != 0;
        state.AI_T4_Name = ParsingUtil.ParseAsciiToString(log, offset, 12, 13);
        state.SideMountSwitchPressure = (int)ParsingUtil.ParseWord(log, offset + 14);
        state.ExtendedDiveSampleIndicator = record[24];
    }

    // 0x19, 0x29
    //  1     tank size                      13-14  average minute volume
    //  2     units                          15     satellite receiver         from 17
    //  3-4   body weight × 10               16     its status                 from 17
    //  5-6   extra weight × 10              17-20  time of the last position  from 17
    //  7-8   suit buoyancy × 10             21-24  latitude × 100,000         from 17
    //  9-10  tidal volume                   25-28  longitude × 100,000        from 17
    // 11-12  diver's own buoyancy offset
    private static void ReadAveloAndPosition(ReadOnlySpan<byte> log, int offset, int version, RecordedState state)
    {
        state.AveloTankSize = log[offset + 1];
        state.AveloUnits = log[offset + 2];
        state.AveloBodyWeight = ParsingUtil.ParseWord(log, offset + 3) / 10f;
        state.AveloAdditionalWeight = ParsingUtil.ParseWord(log, offset + 5) / 10f;
        state.AveloExposureSuitBuoyancy = ParsingUtil.ParseWord(log, offset + 7) / 10f;
        state.AveloTidalVolume = (int)ParsingUtil.ParseWord(log, offset + 9);
        state.AveloUserBuoyancyOffset = ParsingUtil.ParseWordAs16BitSigned(log, offset + 11);
        state.AveloDiveAverageRMV = (int)ParsingUtil.ParseWord(log, offset + 13);
        if (version < 17) return;

        state.GnssBuildType = log[offset + 15];
        state.GnssStatus = log[offset + 16];
        state.LastGnssUpdateTimestamp = ParsingUtil.ParseQuadAsSigned(log, offset + 17);
        state.GnssLatitude = ParsingUtil.ParseQuadAsSigned(log, offset + 21) / 100_000f;
        state.GnssLongitude = ParsingUtil.ParseQuadAsSigned(log, offset + 25) / 100_000f;
    }

    private static bool HasBit(byte value, int bit) => (value >> bit & 1) != 0;

    private static string ReversedHex(ReadOnlySpan<byte> serial) => Convert.ToHexString([serial[2], serial[1], serial[0]]);
}
