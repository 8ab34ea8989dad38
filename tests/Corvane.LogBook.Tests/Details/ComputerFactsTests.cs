using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Details;

public sealed class ComputerFactsTests : IDisposable
{
    private readonly FreshSettings _settings = new();

    public void Dispose() => _settings.Dispose();

    [Theory]
    [InlineData(0u, 0, "--", "--")]
    [InlineData(uint.MaxValue, 0, "--", "--")]
    [InlineData(93u, 3.7f, "v93", "3.70v")]
    public void What_another_program_does_not_tell_is_no_number(uint firmware, float volts, string firmwareText, string batteryText)
    {
        var header = new DiveLogHeader { FirmwareVersion = firmware, InternalBatteryVoltage = volts };
        var dive = new DiveLog { DiveID = "1", DiveLogHeader = header, DiveLogFooter = new(), FinalLog = new(), DiveLogDetails = new("1") };
        var rows = ComputerFacts.Of(dive).SelectMany(section => section.Rows).ToDictionary(row => row.Label, row => DisplayText.Plain(row.Value));
        Assert.Equal((firmwareText, batteryText), (rows["dive_details/firmware_version"], rows["dive_details/bat_start"]));
    }
}
