/*
 * Checks what the rows about the dive computer say when a dive of an unknown product lacks values.
 * The test builds such a dive, turns the sections of ComputerFacts into a map from label to plain
 * text and compares single rows.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Details;

public sealed class ComputerFactsTests : IDisposable
{
    private readonly FreshSettings _settings = new();

    public void Dispose() => _settings.Dispose();

    [Theory]
    [InlineData(0u, 0, 0, "--", "--", "--", "--")]
    [InlineData(uint.MaxValue, 0, 0, "--", "--", "--", "--")]
    [InlineData(93u, 3.7f, 5, "v93", "3.70v", "0", "5%")]
    public void What_another_program_does_not_tell_is_no_number(
        uint firmware, float volts, int percent, string firmwareText, string batteryText, string cnsText, string factorText)
    {
        // The expected "3.70v" needs a culture with a decimal point.
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        var header = new DiveLogHeader { FirmwareVersion = firmware, InternalBatteryVoltage = volts };
        var dive = new DiveLog { DiveID = "1", DiveLogHeader = header, DiveLogFooter = new() { CnsPercent = percent }, FinalLog = new() { Product = FinalLog.UNKNOWN_PRODUCT }, DiveLogDetails = new("1") };
        dive.InterpretedLogData.PeakEndGF99 = percent;
        // ToDictionary throws on a label that occurs twice, so labels must differ across all
        // sections. In the last case the 5 shows up as the surface factor, but not as the CNS at
        // the start, which reads 0.
        var rows = ComputerFacts.Of(dive).SelectMany(section => section.Rows).ToDictionary(row => row.Label, row => DisplayText.Plain(row.Value));
        Assert.Equal((firmwareText, batteryText), (rows["dive_details/firmware_version"], rows["dive_details/bat_start"]));
        Assert.Equal((cnsText, factorText), (rows["dive_details/cns_start"], rows["dive_details/end_surface_gf"]));
        Assert.Equal(("--", "--"), (rows["dive_details/surface_interval"], rows["dive_details/timezone_offset"]));
    }
}
