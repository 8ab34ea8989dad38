using Corvane.Dives.CoreParserUtilities;
using static System.Buffers.Binary.BinaryPrimitives;

namespace Corvane.Dives;

/// <summary>The records that make up the profile.</summary>
internal static class SampleRecords
{
    /// <summary>What transmitters 3 and 4 hold until an extension brings their words.</summary>
    private const int NoTransmitter = 0xFFEF;

    private const int FreediveSlotSize = 8;

    /// <summary>Whether the dive sample's circuit is another than that of the last sample so far.</summary>
    public static bool ChangesCircuit(ReadOnlySpan<byte> log, List<DiveLogSample> samples)
        => samples is not [.., var last] || (log[12] >> 3 & 1) != last.CircuitSwitchType || (log[12] >> 4 & 1) != last.CircuitMode;

    // Dive sample, 0x01
    //  1-2   depth × 10                       17-18  battery × 100
    //  3-4   next stop depth                  19     PPO2 set point
    //  5-6   time to surface                  20-21  transmitter 2, or high pressure of the diluent
    //  7     average PPO2 × 100               22     gas time remaining
    //  8     oxygen, 9 helium                 23     CNS
    // 10     stop time, without a stop NDL    24-25  ceiling and GF99, or safe ascent depth
    // 11     battery percent      from 11     26-27  time to surface in five minutes
    // 12     flags, see below                 28-29  transmitter 1, or high pressure of the oxygen
    // 13, 15, 16  oxygen sensors, mV          30-31  air consumption × 100
    // 14     temperature
    public static DiveLogSample ReadDiveSample(ReadOnlySpan<byte> log, int version, DiveLogHeader header)
    {
        var record = log[..QuilletNativeLogParser.RecordSize];
        var flags = record[12];
        var sample = new DiveLogSample
        {
            Depth = (float)(ReadUInt16BigEndian(record[1..]) * 0.1),
            NextStopDepth = ReadUInt16BigEndian(record[3..]),
            TimeToSurface = ReadUInt16BigEndian(record[5..]),
            AveragePPO2 = (float)(record[7] * 0.01),
            CurrentGasO2Percent = record[8],
            CurrentGasHePercent = record[9],
            BatteryPercentRemaining = version >= 11 ? record[11] : 0,
            GasSwitchNeeded = (flags & 1) != 0,
            ExternalPPO2 = flags >> 1 & 1,
            SetPointType = flags >> 2 & 1,
            CircuitSwitchType = flags >> 3 & 1,
            CircuitMode = flags >> 4 & 1,
            CcrMode = version >= 13 ? flags >> 5 & 1 : 0,
            SolenoidFiredCount = flags >> 6,
            Sensor1Millivolts = record[13],
            WaterTemperature = record[14],
            Sensor2Millivolts = record[15],
            Sensor3Millivolts = record[16],
            BatteryVoltage = ReadUInt16BigEndian(record[17..]) / 100f,
            CurrentPPO2SetPoint = record[19],
            CentralNervousSystemPercentage = record[23],
            AtPlusFive = ReadUInt16BigEndian(record[26..]),
        };

        if (sample.NextStopDepth != 0) sample.NextStopTime = record[10];
        else sample.CurrentNoDecoLimit = record[10];

        if (version >= 13 && header.DecoModel == DiveLogHeader.DECO_MODEL_DCIEM)
        {
            // The computer rounds the depth up and tells by how much: the hundredths are taken off.
            sample.SafeAscentDepth = record[24] - record[25] / 100f;
        }
        else
        {
            sample.DecoCeiling = record[24];
            sample.Gf99 = record[25];
        }

        if (HoldsHighPressures(version, header))
        {
            sample.HpDilPressure = ReadUInt16BigEndian(record[20..]) * 2;
            sample.HpO2Pressure = ReadUInt16BigEndian(record[28..]) * 2;
            return sample;
        }

        var consumption = ReadUInt16BigEndian(record[30..]);
        sample.WAISensorGasTimeRemaining = record[22];
        sample.sac_data = consumption;
        sample.SAC = (float)(consumption * 0.01);
        SetTransmitter1(sample, ReadUInt16BigEndian(record[28..]));
        SetTransmitter2(sample, ReadUInt16BigEndian(record[20..]));
        if (version >= 13)
        {
            SetTransmitter3(sample, NoTransmitter);
            SetTransmitter4(sample, NoTransmitter);
        }

        return sample;
    }

    /// <summary>Each of versions 11 to 13 has its own sign that the transmitter words are high pressures; later ones extend the sample.</summary>
    private static bool HoldsHighPressures(int version, DiveLogHeader header) => version switch
    {
        11 => header is { AI_Mode: DiveLogHeader.AI_MODE_NOT_USED, Oem: DiveLogHeader.OEM_IQSUB },
        12 or 13 => header.AI_Mode == DiveLogHeader.AI_MODE_HIGH_PRESSURE_VALUE,
        _ => false,
    };

    // Freedive samples, 0x02: four slots of eight bytes, ended by the first that does not begin with 0x02
    //  1-2   depth in millibar
    //  3-4   temperature in °C × 10
    //  5-6   ascent rate × 10, signed
    //  7     battery × 10
    public static void ReadFreediveSamples(ReadOnlySpan<byte> log, int time, DiveLogHeader header, List<DiveLogSample> samples)
    {
        var unit = SettingDefinitions.ToTemperatureUnits((SettingDefinitions.LengthUnits)header.DepthUnitSystem);
        for (var start = 0; start < QuilletNativeLogParser.RecordSize && log[start] == RecordType.FreediveSamples; start += FreediveSlotSize)
        {
            var slot = log.Slice(start, FreediveSlotSize);
            var celsius = ReadUInt16BigEndian(slot[3..]) / 10f;
            samples.Add(new DiveLogSample
            {
                Time = time,
                Depth = ReadUInt16BigEndian(slot[1..]),
                WaterTemperature = (int)UnitConverter.ConvertTemperature(celsius, SettingDefinitions.TemperatureUnits.Celcius, unit),
                AscentRate = ReadInt16BigEndian(slot[5..]) / 10f,
                BatteryVoltage = slot[7] / 10f,
            });
            time += header.SampleRateMs;
        }
    }

    // Avelo sample, 0x03: a dive sample, of which these bytes mean other things
    // 11     gas percent
    // 12-13  buoyancy in grams, signed
    // 15     pump
    // 30-31  respiratory minute volume
    public static void ApplyAvelo(ReadOnlySpan<byte> record, DiveLogSample sample)
    {
        sample.BatteryPercentRemaining = 0;
        sample.CcrMode = 0;
        sample.GasSwitchNeeded = false;
        sample.Sensor1Millivolts = 0;
        sample.Sensor2Millivolts = 0;
        sample.Sensor3Millivolts = 0;
        sample.CurrentPPO2SetPoint = 0;
        SetTransmitter2(sample, 0);
        sample.sac_data = 0;
        sample.SAC = 0;
        sample.ExternalPPO2 = 0;
        sample.SetPointType = 0;
        sample.SolenoidFiredCount = 0;
        sample.CircuitMode = 0;
        sample.CircuitSwitchType = 0;

        sample.AveloGasPercentRemaining = record[11];
        sample.AveloBuoyancyGrams = ReadInt16BigEndian(record[12..]);
        sample.AveloPumpingStatus = record[15];
        sample.AveloRMV = ReadUInt16BigEndian(record[30..]);
    }

    // Extension of the sample before it, 0xE1
    //  1-2   transmitter 3
    //  3-4   transmitter 4
    //  5-6   high pressure of the diluent     from 14
    //  7-8   high pressure of the oxygen      from 14
    public static void ReadExtension(byte[] log, int offset, int version, DiveLogSample sample)
    {
        SetTransmitter3(sample, ReadUInt16BigEndian(log.AsSpan(offset + 1)));
        SetTransmitter4(sample, ReadUInt16BigEndian(log.AsSpan(offset + 3)));
        if (version < 14) return;
        sample.HpDilPressure = (int)ParsingUtil.ParseWord(log, offset + 5) * 2;
        sample.HpO2Pressure = (int)ParsingUtil.ParseWord(log, offset + 7) * 2;
    }

    // A transmitter's word holds its status in the top four bits and half its pressure in the rest.
    private static int Battery(int word) => word & 0xF000;

    private static int Pressure(int word) => (word & 0x0FFF) * 2;

    public static void SetTransmitter1(DiveLogSample sample, int word)
        => (sample.sensor0_data, sample.WAISensor0Battery, sample.WAISensor0Pressure) = (word, Battery(word), Pressure(word));

    public static void SetTransmitter2(DiveLogSample sample, int word)
        => (sample.sensor1_data, sample.WAISensor1Battery, sample.WAISensor1Pressure) = (word, Battery(word), Pressure(word));

    private static void SetTransmitter3(DiveLogSample sample, int word)
        => (sample.sensor2_data, sample.WAISensor2Battery, sample.WAISensor2Pressure) = (word, Battery(word), Pressure(word));

    private static void SetTransmitter4(DiveLogSample sample, int word)
        => (sample.sensor3_data, sample.WAISensor3Battery, sample.WAISensor3Pressure) = (word, Battery(word), Pressure(word));
}
