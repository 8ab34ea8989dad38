/*
 * Turns dive logs into the bytes that a reader of such memory meets; the log version and the row
 * length decide which fields a record gets. Both public methods build a writer for each dive,
 * whose Dive joins an opening block, the rows and a closing block, and both add a final record.
 * State lays down what the two blocks share before each adds its own fields, and Sample hands rows
 * of 32 bytes on to LongRow. LogRecord does the writing, so a value too large for its field
 * throws, and offsets that a version leaves out keep the filler.
 */
using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>
/// Writes dives as the older dive computers keep them: blocks and rows in one ring of memory, either the whole
/// memory or, from computers that deliver single dives, one dive with a final record.
/// </summary>
/// <remarks>It shares no code with the readers, so that one misread table shows up as a difference.</remarks>
public sealed class MemoryImageWriter
{
    private const int RingLength = 0x20000;
    /// <summary>
    /// Cut from the end of the ring from version 4 on, which leaves 131,072 − 2,560 = 128,512 bytes
    /// for dives.
    /// </summary>
    private const int InfoEventsLength = 2_560;
    private const int BlockLength = 128;
    /// <summary>
    /// Stands where no dive was written; the filler, in contrast, stands for unwritten bytes inside
    /// a record.
    /// </summary>
    private const byte Erased = 0xFF;

    private readonly DiveLog _dive;
    private readonly int _version;
    private readonly int _rowLength;
    private readonly byte _filler;

    private MemoryImageWriter(DiveLog dive, int rowLength, byte filler)
    {
        _dive = dive;
        _version = dive.DiveLogHeader.LogVersion;
        _rowLength = rowLength;
        _filler = filler;
    }

    /// <summary>One dive. The oldest product that delivers single dives still has rows of 16 bytes, all others have rows of 32.</summary>
    public static byte[] WriteDive(DiveLog dive, byte filler = 0)
    {
        var writer = new MemoryImageWriter(dive, dive.FinalLog.Product == FinalLog.BRENNIC_PRODUCT ? 16 : 32, filler);
        return [.. writer.Dive(), .. Final(dive.FinalLog, dive.DiveLogHeader.LogVersion, filler)];
    }

    /// <summary>The whole memory: the dives one after the other from an offset on, around the end of the ring if need be.</summary>
    public static byte[] WriteImage(IReadOnlyList<DiveLog> dives, int start = 0, byte filler = 0)
    {
        // The first dive sets the ring's size and the final record for the whole image, while
        // blocks and rows follow their own dive's version, so the dives should share one. An empty
        // list throws here.
        var version = dives[0].DiveLogHeader.LogVersion;
        var image = new byte[RingLength + BlockLength];
        image.AsSpan().Fill(Erased);

        var ring = image.AsSpan(0, version > 3 ? RingLength - InfoEventsLength : RingLength);
        if (version > 3) new LogRecord(InfoEventsLength, filler, 0xFF, 0xFC).Bytes.CopyTo(image.AsSpan(ring.Length));
        // Goes byte by byte, so that even a row may be split by the end of the ring: with 128,512
        // bytes and a start of 128,500, twelve bytes fit and the thirteenth lands at 0. The start
        // must lie inside the ring, as it is only wrapped after a write. Dives longer than the
        // ring in total overwrite the first ones.
        foreach (var part in dives.SelectMany(dive => new MemoryImageWriter(dive, 16, filler).Dive()))
        {
            ring[start] = part;
            start = (start + 1) % ring.Length;
        }

        // Versions 3 and 4 have the same number; the mark of the info events tells them apart.
        Final(dives[0].FinalLog, version == 4 ? 3 : version, filler).CopyTo(image, RingLength);
        return image;
    }

    /// <summary>
    /// Tells single dives with long rows from everything else; a whole memory always has rows of 16
    /// bytes.
    /// </summary>
    private bool IsSelective => _rowLength == 32;

    private IEnumerable<byte> Dive()
    {
        // Raw bytes go in untouched, whatever their length, so a test can place rows that Sample
        // would not build.
        var rows = _dive.DiveLogSamples.Select(sample => sample.RawBytes ?? Sample(sample).Bytes);
        return [.. Opening().Bytes, .. rows.SelectMany(row => row), .. Closing().Bytes];
    }

    /// <summary>
    /// The address takes three bytes, the highest first: 0x012340 becomes 0x01 at 6 and 0x2340 at
    /// 7. More than 24 bits overflow the first byte and throw.
    /// </summary>
    private static byte[] Final(FinalLog final, int version, byte filler) => new LogRecord(BlockLength, filler, 0xFF, 0xFD)
        .Quad(2, final.ComputerSerialNum)
        .Byte(6, (int)(final.NextEEPROMAddress >> 16))
        .Word(7, (int)(final.NextEEPROMAddress & 0xFFFF))
        .Byte(9, final.LogChecksum, final.SoftwareVersion, final.ComputerModel, version, final.Product)
        .Word(14, final.Features)
        .Bytes;

    private LogRecord Opening()
    {
        var header = _dive.DiveLogHeader;
        var block = State(0xFF, header)
            .Byte(4, header.GradientFactorLow, header.GradientFactorHigh)
            .Word(6, header.SurfaceTime)
            .Byte(8, header.DepthUnitSystem)
            .Byte(19, (int)header.FirmwareVersion);
        return _version < 5 ? block : block
            .Word(47, header.SurfacePressure)
            .Byte(66, header.CurrentEventLogNumber, header.DecoModel, header.VpmbConservatism)
            .Flag(69, header.SolenoidDepthCompensation)
            .ScaledByte(70, header.OcMinimumPPO2, 0.01)
            .ScaledByte(71, header.OcMaximumPPO2, 0.01)
            .ScaledByte(72, header.OcDecoPPO2, 0.01)
            .ScaledByte(73, header.CcMinimumPPO2, 0.01)
            .ScaledByte(74, header.CcMaximumPPO2, 0.01)
            .Byte(75, header.SensorDisplay)
            .Flag(76, header.DecoViolatedDisplayed)
            .Byte(77, header.LastStopDepth)
            .Word(78, header.EndDiveDelay)
            .Byte(80, header.ClockFormat, header.TitleColor)
            .Flag(82, header.ShowOCOnlyPPO2)
            .Word(83, header.Salinity)
            .Byte(112, header.Mode)
            .Byte(120, header.BatteryType);
    }

    private LogRecord Closing()
    {
        var footer = _dive.DiveLogFooter;
        // Offsets 4 to 7 hold depth and time here, where the opening block has gradient factors
        // and surface time, so the gradient factors move to 45. The time is in whole minutes,
        // rounded down: 3,599 seconds give 59.
        var block = State(0xFE, footer)
            .ScaledWord(4, footer.MaxDiveDepth, 1)
            .Word(6, footer.DiveTimeInSeconds / 60)
            .Byte(45, footer.GradientFactorLow, footer.GradientFactorHigh)
            .Byte(112, footer.Mode);
        return _version < 4 ? block : block.Byte(66, footer.CurrentEventLogNumber).Word(67, footer.AverageDiveDepth);
    }

    /// <summary>What the opening and the closing block have in common.</summary>
    private LogRecord State(byte mark, RecordedState state)
    {
        // Leaves gaps at 4 to 8 and at 19, which the callers fill differently. Scaled values are
        // counts of steps: a setpoint of 1.30 is stored as 130.
        var block = new LogRecord(BlockLength, _filler, 0xFF, mark)
            .Word(2, state.DiveNumber)
            .ScaledByte(9, state.InternalBatteryVoltage, 0.1)
            .Word(10, state.CnsPercent)
            .Quad(12, state.Timestamp)
            .Bits(16, state.O2Sensor1Status, state.O2Sensor2Status, state.O2Sensor3Status)
            .ScaledByte(17, state.LowPPO2Setpoint, 0.01)
            .ScaledByte(18, state.HighPPO2Setpoint, 0.01)
            .Byte(20, state.OcGas0O2Percent, state.OcGas1O2Percent, state.OcGas2O2Percent, state.OcGas3O2Percent, state.OcGas4O2Percent)
            .Byte(25, state.CcGas0O2Percent, state.CcGas1O2Percent, state.CcGas2O2Percent, state.CcGas3O2Percent, state.CcGas4O2Percent)
            .Byte(30, state.OcGas0HePercent, state.OcGas1HePercent, state.OcGas2HePercent, state.OcGas3HePercent, state.OcGas4HePercent)
            .Byte(35, state.CcGas0HePercent, state.CcGas1HePercent, state.CcGas2HePercent, state.CcGas3HePercent, state.CcGas4HePercent)
            .Byte(40, state.SwitchUpSetting, state.SwitchUpDepth, state.SwitchDownSetting, state.SwitchDownDepth, state.O2SensorMode);
        if (_version < 5) return block;

        if (IsSelective)
        {
            block
                .Byte(85, state.Gfs)
                .Bits(86, state.Sensor1Calibrated, state.Sensor2Calibrated, state.Sensor3Calibrated)
                .Word(87, state.Sensor1CalibrationValue)
                .Word(89, state.Sensor2CalibrationValue)
                .Word(91, state.Sensor3CalibrationValue)
                .ScaledByte(93, state.Sensor1ADCOffset, 1)
                .ScaledByte(94, state.Sensor2ADCOffset, 1)
                .ScaledByte(95, state.Sensor3ADCOffset, 1);
        }

        return block
            .Byte(96, state.Co2TempEnabled, state.Co2TempWarmupFlags, state.Co2TempReadyFlags, state.Co2TempScrubberState)
            .Word(100, state.Co2TempCurrentRct)
            .Word(102, state.Co2TempCurrentRst)
            .Word(104, state.Co2TempMinimumRct)
            .Word(106, state.Co2TempMinimumRctDiveMinutes)
            .Word(108, state.Co2TempMinimumRst)
            .Word(110, state.Co2TempMinimumRstDiveMinutes);
    }

    /// <summary>
    /// Byte 9 has two meanings from version 5 on: the no-decompression limit while no stop is due,
    /// otherwise the stop's time. Older versions keep the limit in byte 10 as well as the stop time
    /// in 9.
    /// </summary>
    private LogRecord Sample(DiveLogSample sample)
    {
        var row = new LogRecord(_rowLength, _filler)
            .ScaledWord(0, sample.Depth, 0.1)
            .Word(2, sample.NextStopDepth)
            .Word(4, sample.TimeToSurface)
            .ScaledByte(6, sample.AveragePPO2, 0.01)
            .Byte(7, sample.CurrentGasO2Percent, sample.CurrentGasHePercent)
            .Byte(9, _version >= 5 && sample.NextStopDepth == 0 ? sample.CurrentNoDecoLimit : sample.NextStopTime)
            .Byte(11, Flags(sample))
            .Byte(13, sample.WaterTemperature);
        if (_version < 5) row.Byte(10, sample.CurrentNoDecoLimit);
        else if (!IsSelective) row.Byte(10, LogRecord.Steps(sample.BatteryVoltage, 0.01) - 255);

        // From version 4 on, the first sensor takes byte 12, and the circuit mode moves into bit 4
        // of the flags.
        if (_version < 4) row.Byte(12, sample.CircuitMode);
        else row.ScaledByte(12, sample.Sensor1Millivolts, 1).ScaledByte(14, sample.Sensor2Millivolts, 1).ScaledByte(15, sample.Sensor3Millivolts, 1);
        return IsSelective ? LongRow(row, sample) : row;
    }

    private LogRecord LongRow(LogRecord row, DiveLogSample sample)
    {
        // Steps of 0.04 V, shifted past the two lowest bits, which stay 0: 4.00 V gives 100,
        // stored as 400.
        row.Word(16, LogRecord.Steps(sample.BatteryVoltage, 0.04) << 2);
        if (_version < 5) return row;

        row
            .Byte(18, sample.CurrentPPO2SetPoint)
            .Byte(22, sample.CentralNervousSystemPercentage, sample.DecoCeiling, sample.Gf99)
            .Word(25, sample.AtPlusFive);
        // Bytes 19 to 21 change their meaning with version 7; before it, 27 to 30 keep the filler.
        return _version < 7
            ? row.Byte(19, sample.BacklightCurrent).Word(20, sample.LightLevelReading)
            : row.Word(19, sample.sensor1_data).Byte(21, sample.WAISensorGasTimeRemaining).Word(27, sample.sensor0_data).Word(29, sample.sac_data);
    }

    /// <summary>
    /// Each part must stay within its bits, or it spills into the next one; the count has two, so 4
    /// overflows the byte. A needed gas switch, circuit mode 1 and a count of 2 give 1 + 16 + 128 =
    /// 145. Before version 4, bit 4 comes from the filler, as if unwritten.
    /// </summary>
    private int Flags(DiveLogSample sample)
        => (sample.GasSwitchNeeded ? 1 : 0)
           | sample.ExternalPPO2 << 1
           | sample.SetPointType << 2
           | sample.CircuitSwitchType << 3
           | (_version >= 4 ? sample.CircuitMode << 4 : _filler & 0x10)
           | sample.SolenoidFiredCount << 6;
}
