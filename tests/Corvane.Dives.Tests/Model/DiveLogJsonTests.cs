/*
 * Checks what dives and samples keep when they go through JSON, and which values a sample can hold
 * at all. The dive tests write, read and write again, so a value lost on the way shows as a
 * difference between two texts. The sample tests set extreme or invalid values, and the last one
 * follows the clock past a record that is no sample.
 */
using Newtonsoft.Json.Linq;

namespace Corvane.Dives.Tests;

public class DiveLogJsonTests
{
    [Fact]
    public void A_dive_keeps_its_recorded_values_and_leaves_out_what_is_derived()
    {
        var dive = TestDive.Create(header => (header.OcGas1O2Percent, header.AI_T1_Name, header.ErrorFlags0) = (50, "T1", [true, false]));
        dive.DiveLogFooter.MaxDiveDepth = float.NaN;
        // The dive gets samples so that their absence from the JSON below means they were left
        // out, not that there were none.
        dive.DiveLogSamples = TestDive.Depths(10);

        var json = dive.ToJson();
        var read = json.FromJson<DiveLog>()!;

        Assert.False(JObject.Parse(json).ContainsKey("InterpretedLogData") || JObject.Parse(json).ContainsKey("DiveLogSamples"));
        Assert.Equal((50, "T1"), (read.DiveLogHeader.OcGas1O2Percent, read.DiveLogHeader.AI_T1_Name));
        Assert.Equal([true, false], read.DiveLogHeader.ErrorFlags0);
        Assert.True(float.IsNaN(read.DiveLogFooter.MaxDiveDepth));
        Assert.Equal(json, read.ToJson());
    }

    [Fact]
    public void A_sample_keeps_the_highest_values_that_a_dive_computer_records()
    {
        // The values sit at the edges of what is recorded: 6553.5 is 65,535 tenths, 655.35 is
        // 65,535 hundredths, and 0xFFF * 2 = 8190 is the highest transmitter pressure.
        var sample = new DiveLogSample
        {
            Time = int.MaxValue, Depth = 6553.5f, NextStopDepth = 0xFFFF, TimeToSurface = 0xFFFF, AtPlusFive = 0xFFFF, NextStopTime = 255, CurrentNoDecoLimit = 255,
            BatteryVoltage = 655.35f, BatteryPercentRemaining = 255, Sensor1Millivolts = 255, Sensor2Millivolts = 254, Sensor3Millivolts = 253,
            WaterTemperature = 255, LightLevelReading = 0xFFFF, CentralNervousSystemPercentage = 255, DecoCeiling = 255, Gf99 = 255, SafeAscentDepth = 254.93f,
            WAISensor0Battery = 0xF000, WAISensor0Pressure = 0xFFF * 2, sensor0_data = 0xFFFF, WAISensor3Battery = 0xF000, WAISensor3Pressure = 0xFFF * 2, sensor3_data = 0xFFFF,
            HpDilPressure = 0xFFFF * 2, HpO2Pressure = 0xFFFF * 2, WAISensorGasTimeRemaining = 255, SAC = 655.35f, sac_data = 0xFFFF, AscentRate = -3276.8f,
            AveloBuoyancyGrams = short.MinValue, AveloRMV = 0xFFFF, AveloGasPercentRemaining = 255,
        };

        var json = JObject.FromObject(sample);

        // Spelled out as text to catch rounding. The invariant culture keeps a decimal comma from
        // mixing with the separators.
        Assert.Equal(
            "655.35,131070,131070,61440,8190,-3276.8,254.93,-32768,65535,6553.5,255",
            string.Join(',', new[] { "SAC", "HpDilPressure", "HpO2Pressure", "WAISensor3Battery", "WAISensor3Pressure",
                "AscentRate", "SafeAscentDepth", "AveloBuoyancyGrams", "AveloRMV", "Depth", "Sensor1Millivolts" }
                .Select(name => json.Value<float>(name).ToString(System.Globalization.CultureInfo.InvariantCulture))));
        // Covers the properties not picked above, such as Time.
        Assert.Equal(json.ToString(), JObject.FromObject(json.ToObject<DiveLogSample>()!).ToString());
    }

    /// <summary>
    /// Text that is no number, a boolean and numbers beyond 65,535 all become 0. Unlike in the next
    /// test, 70000 does not stop at the highest value.
    /// </summary>
    [Theory]
    [InlineData("\"4095\"", 4095)]
    [InlineData("4095", 4095)]
    [InlineData("\"x\"", 0)]
    [InlineData("true", 0)]
    [InlineData("99999999999", 0)]
    [InlineData("70000", 0)]
    public void A_recorded_word_is_read_from_text_or_number_and_written_as_text(string json, int word)
    {
        var sample = $$"""{"sensor0_data":{{json}}}""".FromJson<DiveLogSample>()!;

        Assert.Equal(word, sample.sensor0_data);
        Assert.Contains($"\"sensor0_data\":\"{word}\"", sample.ToJson());
    }

    [Fact]
    public void What_a_sample_cannot_hold_stops_at_the_nearest_value()
    {
        // One value below and one above the range for different widths: 300 stops at 255 and
        // 100,000 at 65,535, where a plain cast would wrap around.
        var sample = new DiveLogSample { Time = -5, CurrentGasO2Percent = 300, WAISensor0Pressure = -1, CurrentNoDecoLimit = 100_000 };

        Assert.Equal((0, 255, 0, 65535), (sample.Time, sample.CurrentGasO2Percent, sample.WAISensor0Pressure, sample.CurrentNoDecoLimit));
    }

    [Fact]
    public void A_record_kept_raw_takes_no_time()
    {
        var samples = TestDive.Profile(new(), new(), TestDive.Raw(0x30), new(), new());

        // The raw record shares the 20 seconds of the sample after it; only real samples move the
        // clock on.
        Assert.Equal([0f, 10f, 20f, 20f, 30f], samples.Select(sample => sample.TimeSinceStartInSeconds));
    }
}
