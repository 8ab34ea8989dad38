using System.Runtime.CompilerServices;
using Corvane.Dives.CoreParserUtilities;
using static System.Buffers.Binary.BinaryPrimitives;

namespace Corvane.Dives;

// The record that nearly all samples come from. A log book is made of millions of them, so it goes straight into the
// sample's fields, which are as wide as the record's.
public partial struct DiveLogSample
{
    private const byte CcrModeBit = 0x20;

    // Dive sample, 0x01 ("from 11" means from log version 11 on)
    //  1-2   depth × 10                       17-18  battery × 100
    //  3-4   next stop depth                  19     PPO2 set point
    //  5-6   time to surface                  20-21  transmitter 2, or high pressure of the diluent
    //  7     average PPO2 × 100               22     gas time remaining
    //  8     oxygen, 9 helium                 23     CNS
    // 10     stop time, without a stop NDL    24-25  ceiling and GF99, or safe ascent depth
    // 11     battery percent      from 11     26-27  time to surface in five minutes
    // 12     flags, kept as they are          28-29  transmitter 1, or high pressure of the oxygen
    // 13, 15, 16  oxygen sensors, mV          30-31  air consumption × 100
    // 14     temperature
    // Compiled at its first call: code from the build is slower by a third, and is replaced only after the log book has been read.
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    internal void ReadRecord(ReadOnlySpan<byte> log, int version, DiveLogHeader header)
    {
        var record = log[..QuilletNativeLogParser.RecordSize];
        Depth = (float)(ReadUInt16BigEndian(record[1..]) * 0.1);
        _nextStopDepth = ReadUInt16BigEndian(record[3..]);
        _timeToSurface = ReadUInt16BigEndian(record[5..]);
        AveragePPO2 = (float)(record[7] * 0.01);
        _o2 = record[8];
        _he = record[9];
        if (_nextStopDepth != 0) _nextStopTime = record[10];
        else _currentNoDecoLimit = record[10];
        if (version >= 11) _batteryPercent = record[11];
        _flags = version >= 13 ? record[12] : (byte)(record[12] & ~CcrModeBit);
        _millivolts1 = record[13];
        _waterTemperature = record[14];
        _millivolts2 = record[15];
        _millivolts3 = record[16];
        _batteryHundredths = ReadUInt16BigEndian(record[17..]);
        _setPoint = record[19];
        _cns = record[23];
        _atPlusFive = ReadUInt16BigEndian(record[26..]);
        var holdsHighPressures = HoldsHighPressures(version, header);
        if (version >= 13 && !holdsHighPressures) _rarities = Rarities.WithoutExtension;

        if (version >= 13 && header.DecoModel == DiveLogHeader.DECO_MODEL_DCIEM)
        {
            // The computer rounds the depth up and tells by how much: the hundredths are taken off.
            SafeAscentDepth = record[24] - record[25] / 100f;
        }
        else
        {
            _decoCeiling = record[24];
            _gf99 = record[25];
        }

        if (holdsHighPressures)
        {
            HpDilPressure = ReadUInt16BigEndian(record[20..]) * 2;
            HpO2Pressure = ReadUInt16BigEndian(record[28..]) * 2;
            return;
        }

        _gasTime = record[22];
        _sacWord = ReadUInt16BigEndian(record[30..]);
        SAC = (float)(_sacWord * 0.01);
        SetTransmitter(0, ReadUInt16BigEndian(record[28..]));
        SetTransmitter(1, ReadUInt16BigEndian(record[20..]));
    }

    // Extension of the sample before it, 0xE1
    //  1-2   transmitter 3
    //  3-4   transmitter 4
    //  5-6   high pressure of the diluent     from 14
    //  7-8   high pressure of the oxygen      from 14
    internal void ReadExtension(ReadOnlySpan<byte> log, int offset, int version)
    {
        var (third, fourth) = (ReadUInt16BigEndian(log[(offset + 1)..]), ReadUInt16BigEndian(log[(offset + 3)..]));
        SetRare(
        [
            (Rarity.Status2, StatusOf(third) << 8), (Rarity.Pressure2, PressureOf(third)),
            (Rarity.Status3, StatusOf(fourth) << 8), (Rarity.Pressure3, PressureOf(fourth)),
            (Rarity.HpDilWord, version >= 14 ? (int)ParsingUtil.ParseWord(log, offset + 5) : Rare(Rarity.HpDilWord)),
            (Rarity.HpO2Word, version >= 14 ? (int)ParsingUtil.ParseWord(log, offset + 7) : Rare(Rarity.HpO2Word)),
        ]);
    }

    /// <summary>
    /// Whether the transmitters' words hold a rebreather's high pressures instead. Only versions 11 to 13 do that; later ones have
    /// an extension record for them.
    /// </summary>
    private static bool HoldsHighPressures(int version, DiveLogHeader header) => version switch
    {
        11 => header is { AI_Mode: DiveLogHeader.AI_MODE_NOT_USED, Oem: DiveLogHeader.OEM_IQSUB },
        12 or 13 => header.AI_Mode == DiveLogHeader.AI_MODE_HIGH_PRESSURE_VALUE,
        _ => false,
    };

    /// <summary>A transmitter's word holds its status in the top four bits and half its pressure in the rest.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal void SetTransmitter(int index, ushort word)
    {
        var (status, pressure) = (StatusOf(word), PressureOf(word));
        if (index == 0) (_status0, _pressure0) = (status, pressure);
        else if (index == 1) (_status1, _pressure1) = (status, pressure);
        else if (index == 2) (WAISensor2Battery, WAISensor2Pressure) = (status << 8, pressure);
        else (WAISensor3Battery, WAISensor3Pressure) = (status << 8, pressure);
    }

    private static byte StatusOf(ushort word) => (byte)(word >> 8 & 0xF0);

    private static ushort PressureOf(ushort word) => (ushort)((word & 0x0FFF) * 2);
}
