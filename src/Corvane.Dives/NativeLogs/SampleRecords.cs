using Corvane.Dives.CoreParserUtilities;
using static System.Buffers.Binary.BinaryPrimitives;

namespace Corvane.Dives;

/// <summary>The rarer records of the profile; <see cref="DiveLogSample.ReadRecord"/> reads the common one.</summary>
internal static class SampleRecords
{
    public const int MostFreediveSamples = QuilletNativeLogParser.RecordSize / FreediveSlotSize;

    private const int FreediveSlotSize = 8;

    /// <summary>Whether the dive sample's circuit is another than that of the last sample so far.</summary>
    public static bool ChangesCircuit(ReadOnlySpan<byte> log, List<DiveLogSample> samples)
        => samples is not [.., var last] || (log[12] >> 3 & 1) != last.CircuitSwitchType || (log[12] >> 4 & 1) != last.CircuitMode;

    // Freedive samples, 0x02: four slots of eight bytes, ended by the first that does not begin with 0x02
    //  1-2   depth in millibar
    //  3-4   temperature in °C × 10
    //  5-6   ascent rate × 10, signed
    //  7     battery × 10
    public static void ReadFreediveSamples(ReadOnlySpan<byte> log, int time, DiveLogHeader header, List<DiveLogSample> samples)
    {
        // Temperatures of a log in an unknown unit mean nothing, and are not shown.
        var unit = header.DepthUnitSystem == DiveLogHeader.DEPTH_UNITS_IMPERIAL ? SettingDefinitions.TemperatureUnits.Fahrenheit : SettingDefinitions.TemperatureUnits.Celcius;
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
    public static void ApplyAvelo(ReadOnlySpan<byte> record, ref DiveLogSample sample)
    {
        sample.BatteryPercentRemaining = 0;
        sample.CcrMode = 0;
        sample.GasSwitchNeeded = false;
        sample.Sensor1Millivolts = 0;
        sample.Sensor2Millivolts = 0;
        sample.Sensor3Millivolts = 0;
        sample.CurrentPPO2SetPoint = 0;
        sample.SetTransmitter(1, 0);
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
}
