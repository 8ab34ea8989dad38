using Corvane.Dives.CoreParserUtilities;
using Corvane.TestKit;

namespace Corvane.Dives.Tests;

public class ParsingUtilTests
{
    private static readonly byte[] Log = [0x41, 0x42, 0x00, 0xFF, 0x38];

    [Fact]
    public void A_number_past_the_end_is_logged_and_reads_zero_while_a_text_fails()
    {
        using var log = new CapturedLog();

        Assert.Equal((0xFF38u, -200, 0x4200FF38u), (ParsingUtil.ParseWord(Log, 3), ParsingUtil.ParseWordAs16BitSigned(Log, 3), ParsingUtil.ParseQuad(Log, 1)));
        Assert.DoesNotContain(log.Lines, IsComplaint);
        Assert.Equal((0u, 0u), (ParsingUtil.ParseWord(Log, 4), ParsingUtil.ParseQuad(Log, 2)));
        Assert.Equal(["[ERROR]: Error parsing word", "[ERROR]: Error parsing quad"], log.Lines.Where(IsComplaint));
        Assert.ThrowsAny<ArgumentException>(() => ParsingUtil.ParseAsciiToString(Log, 1, 0, 4));

        static bool IsComplaint(string line) => line.Contains("Error parsing", StringComparison.Ordinal);
    }

    [Fact]
    public void A_text_keeps_every_byte()
        => Assert.Equal(("AB\0", "4200FF"), (ParsingUtil.ParseAsciiToString(Log, 0, 0, 2), ParsingUtil.ParseAsciiToHexString(Log, 1, 0, 2)));

    [Theory]
    [InlineData(127, 127)]
    [InlineData(128, -26)]
    [InlineData(153, -1)]
    [InlineData(154, 0)]
    [InlineData(255, 101)]
    public void A_temperature_byte_carries_degrees_below_zero(int recorded, int degrees)
        => Assert.Equal(degrees, ParsingUtil.CorrectByteForNegativeTemperature(recorded));

    [Theory]
    [InlineData(6, 1, 11, "OC Rec")]
    [InlineData(6, 1, 12, "Air")]
    [InlineData(6, 9, 14, "OC Rec")]
    [InlineData(5, 0, 14, "CC/BO")]
    [InlineData(12, 0, 16, "Avelo")]
    [InlineData(8, 0, 14, "None")]
    public void A_mode_is_named_by_its_number(int mode, int subMode, int version, string name) => Assert.Equal(name, DiveLogModeUtils.GetModeName(mode, subMode, version));

    [Theory]
    [InlineData(0, 0, 5, 5)]
    [InlineData(0, 1, 4, 4)]
    [InlineData(1, 0, 1, 1)]
    [InlineData(1, 1, 1, 4)]
    public void Circuit_bits_tell_the_dive_mode(int circuitMode, int switchType, int mode, int modeInMemoryImage)
    {
        Assert.Equal(mode, DiveLogModeUtils.HeaderModeFromDiveLogRecordMode(DiveLogModeUtils.GetDiveModeValueFromCircuitSetting(circuitMode, switchType)));
        Assert.Equal(modeInMemoryImage, DiveLogModeUtils.GetBrennicStyleDiveMode(circuitMode, switchType));
    }
}
