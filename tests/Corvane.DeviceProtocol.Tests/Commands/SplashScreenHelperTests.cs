namespace Corvane.DeviceProtocol.Tests;

public class SplashScreenHelperTests
{
    [Fact]
    public void A_picture_goes_out_column_by_column_from_the_bottom()
    {
        const uint red = 0xFFFF0000, green = 0xFF00FF00, blue = 0xFF0000FF, white = 0xFFFFFFFF;
        var payload = SplashScreenHelper.GetUpdateImage([red, green, blue, white], 2, 2);
        Assert.Equal("00000002" + "0002" + "0002" + "00000018" + "00000000" + "00F81F00E007FFFF", Convert.ToHexString(payload[..^4]));
        Assert.Equal(payload[^4..], SplashScreenHelper.CalculateImageFileCRC(payload[..^4]));
    }

    [Fact]
    public void The_checksum_reads_four_bytes_as_a_number()
        => Assert.Equal("A62F1C36", Convert.ToHexString(SplashScreenHelper.CalculateImageFileCRC("abcd"u8)));

    [Theory]
    [InlineData(2, "00000002014000F00002581000000000")]
    [InlineData(258, "00000002014000F00002581000000000")]
    [InlineData(1, "00000001014000F00001301000000400")]
    public void The_header_counts_as_the_format_does(int format, string header)
    {
        var payload = SplashScreenHelper.GetUpdateImage([], 320, 240, format);
        Assert.Equal((153_620, header), (payload.Length, Convert.ToHexString(payload[..16])));
    }
}
