using static System.Buffers.Binary.BinaryPrimitives;

namespace Corvane.Dives;

/// <summary>Where the blocks and rows of a memory image keep their values, by log version and length of the rows.</summary>
internal sealed class MemoryImageLayout(int version, bool isSelective)
{
    public const int PlainRowLength = 16;
    public const int SelectiveRowLength = 32;

    private const int SampleRateMs = 10_000;

    public int RowLength => isSelective ? SelectiveRowLength : PlainRowLength;

    // A block holds in one piece what the newer computers spread over records: those of record 0 from byte 9 on, of record 1
    // from byte 32, of record 2 from byte 67 and of record 3 from byte 81. StateRecords has the tables of these records.
    // In the tables "from 5" means from log version 5 on, and "selective" only with rows of 32 bytes.

    // Opening block
    //  2-3   dive number              47-48  surface pressure                        from 5
    //  4, 5  gradient factors         66     event log number                        from 5
    //  6-7   surface time             67-80  decompression: record 2 from its 18th   from 5
    //  8     depth unit               81-111 sensors, scrubber: record 3             from 5; 85-95 selective
    //  9-31  state, gases: record 0   112    dive mode                               from 5
    // 32-44  gases, switching: record 1                120 battery type              from 5
    public DiveLogHeader ReadOpeningBlock(ReadOnlySpan<byte> block)
    {
        var header = new DiveLogHeader
        {
            LogVersion = version,
            SampleRateMs = SampleRateMs,
            DiveNumber = Word(block, 2),
            GradientFactorLow = block[4],
            GradientFactorHigh = block[5],
            SurfaceTime = Word(block, 6),
            DepthUnitSystem = block[8],
            DiveSampleUnitSystem = block[8],
            TempUnitSystem = block[8] == DiveLogHeader.DEPTH_UNITS_IMPERIAL ? DiveLogHeader.TEMP_UNITS_FAHRENHEIT : DiveLogHeader.TEMP_UNITS_CELSIUS,
            FirmwareVersion = block[19],
        };
        StateRecords.ReadStartAndGases(block, header);
        StateRecords.ReadGasesAndSwitching(block[31..], header);
        header.InternalBatteryVoltage_d100 = header.InternalBatteryVoltage;
        if (version < 5) return header;

        header.SurfacePressure = Word(block, 47);
        header.CurrentEventLogNumber = block[66];
        header.VpmbConservatism = block[68];
        StateRecords.ReadDecompression(block[49..], header);
        header.TitleColor = block[81];
        header.ShowOCOnlyPPO2 = block[82] != 0;
        header.Salinity = Word(block, 83);
        header.Mode = block[112];
        header.BatteryType = block[120];
        if (isSelective) StateRecords.ReadCalibration(block[80..], header);
        StateRecords.ReadScrubber(block[80..], header);
        return header;
    }

    // Closing block, where it differs
    //  4-5   maximum depth            46     high gradient factor
    //  6-7   dive time in minutes     66     event log number    from 4
    // 45     low gradient factor, from 4 also the surface pressure
    //                                67-68  average depth       from 4
    public DiveLogFooter ReadClosingBlock(ReadOnlySpan<byte> block, int tempUnitSystem)
    {
        var footer = new DiveLogFooter
        {
            LogVersion = version,
            TempUnitSystem = tempUnitSystem,
            MaxDiveDepth = Word(block, 4),
            DiveTimeInSeconds = Word(block, 6) * 60,
            GradientFactorLow = block[45],
            GradientFactorHigh = block[46],
            Mode = block[112],
        };
        StateRecords.ReadStartAndGases(block, footer);
        StateRecords.ReadGasesAndSwitching(block[31..], footer);
        footer.InternalBatteryVoltage_d100 = footer.InternalBatteryVoltage;
        if (version >= 4)
        {
            footer.SurfacePressure = block[45];
            footer.CurrentEventLogNumber = block[66];
            footer.AverageDiveDepth = Word(block, 67);
        }

        if (version >= 5)
        {
            if (isSelective) StateRecords.ReadCalibration(block[80..], footer);
            StateRecords.ReadScrubber(block[80..], footer);
        }

        return footer;
    }

    // Sample row
    //  0-1   depth × 10                              13     temperature
    //  2-3   next stop depth                         14, 15 oxygen sensors 2, 3 in mV      from 4
    //  4-5   time to surface                         16-17  battery                        selective
    //  6     average PPO2 × 100                      18     PPO2 set point                 selective, from 5
    //  7, 8  oxygen, helium                          19     backlight                      selective, 5 and 6
    //  9     stop time, from 5 without a stop NDL    20-21  light                          selective, 5 and 6
    // 10     NDL, from 5 battery                     19-20  transmitter 2                  selective, from 7
    // 11     flags                                   21     gas time remaining             selective, from 7
    // 12     circuit mode, from 4 oxygen sensor 1    22-26  CNS, ceiling, GF99, at plus 5  selective, from 5
    //                                                27-28  transmitter 1                  selective, from 7
    //                                                29-30  air consumption × 100          selective, from 7
    public DiveLogSample ReadSample(ReadOnlySpan<byte> row)
    {
        var flags = row[11];
        var sample = new DiveLogSample
        {
            Depth = (float)(Word(row, 0) * 0.1),
            NextStopDepth = Word(row, 2),
            TimeToSurface = Word(row, 4),
            AveragePPO2 = (float)(row[6] * 0.01),
            CurrentGasO2Percent = row[7],
            CurrentGasHePercent = row[8],
            GasSwitchNeeded = (flags & 1) != 0,
            ExternalPPO2 = flags >> 1 & 1,
            SetPointType = flags >> 2 & 1,
            CircuitSwitchType = flags >> 3 & 1,
            CircuitMode = version >= 4 ? flags >> 4 & 1 : row[12],
            SolenoidFiredCount = flags >> 6,
            WaterTemperature = row[13],
        };

        if (version >= 4)
        {
            sample.Sensor1Millivolts = row[12];
            sample.Sensor2Millivolts = row[14];
            sample.Sensor3Millivolts = row[15];
        }

        if (version >= 5)
        {
            if (sample.NextStopDepth != 0) sample.NextStopTime = row[9];
            else sample.CurrentNoDecoLimit = row[9];
            sample.BatteryVoltage = (row[10] + 255) / 100f;
        }
        else
        {
            sample.NextStopTime = row[9];
            sample.CurrentNoDecoLimit = row[10];
        }

        if (isSelective) ReadSelectiveHalf(row, ref sample);
        return sample;
    }

    private void ReadSelectiveHalf(ReadOnlySpan<byte> row, ref DiveLogSample sample)
    {
        sample.BatteryVoltage = (Word(row, 16) >> 2) / 25f;
        if (version < 5) return;

        sample.CurrentPPO2SetPoint = row[18];
        sample.CentralNervousSystemPercentage = row[22];
        sample.DecoCeiling = row[23];
        sample.Gf99 = row[24];
        sample.AtPlusFive = Word(row, 25);
        if (version < 7)
        {
            sample.BacklightCurrent = row[19];
            sample.LightLevelReading = Word(row, 20);
            return;
        }

        sample.SetTransmitter(0, ReadUInt16BigEndian(row[27..]));
        sample.SetTransmitter(1, ReadUInt16BigEndian(row[19..]));
        sample.WAISensorGasTimeRemaining = row[21];
        sample.sac_data = Word(row, 29);
        sample.SAC = (float)(sample.sac_data * 0.01);
    }

    private static int Word(ReadOnlySpan<byte> bytes, int offset) => ReadUInt16BigEndian(bytes[offset..]);
}
