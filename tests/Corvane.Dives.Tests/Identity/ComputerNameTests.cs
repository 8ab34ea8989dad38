namespace Corvane.Dives.Tests;

public class ComputerNameTests
{
    [Theory]
    [InlineData(1, "Simplified Chinese", "Simplified Chinese")]
    [InlineData(11, "Polish", "Polish")]
    [InlineData(12, "--", "--")]
    [InlineData(16, "--", "Portuguese")]
    [InlineData(17, "--", "Polish")]
    [InlineData(-1, "--", "--")]
    public void A_firmware_language_is_named_by_its_code(int code, string english, string localised)
        => Assert.Equal((english, localised), (FirmwareLanguage.FromInt(code), FirmwareLanguage.FromIntLocalized(code)));

    [Theory]
    [InlineData(13, "iQSub")]
    [InlineData(20, "--")]
    [InlineData(-1, "--")]
    public void A_brand_is_named_by_its_code(int code, string brand) => Assert.Equal(brand, Oem.FromInt(code));
}
