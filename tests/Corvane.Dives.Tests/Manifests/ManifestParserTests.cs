namespace Corvane.Dives.Tests;

public class ManifestParserTests
{
    private const string ValidDive = "A5C4 000C 64575805 64576615 00000E10 012C 0096 00001000 00001400 00 14 06";

    [Theory]
    [InlineData("00", 0u, 0u, 15.0)]
    [InlineData("01", 6u, 0u, 15.0)]
    [InlineData("02", 6u, 150u, 0.0)]
    public void A_record_is_read_by_its_version(string version, uint mode, uint autoIncrement, double averageDepth)
    {
        var record = Assert.Single(ManifestParser.GetManifestRecords(Page(ValidDive + version)).ManifestRecords);
        Assert.Equal((12u, 0x64575805u, 3600u, 30.0), (record.DiveNumber, record.StartTime, record.DiveTimeInSeconds, record.MaxDepth));
        Assert.Equal((mode, autoIncrement, averageDepth), (record.Mode, record.AutoIncrementValue, record.AverageDepth));
        Assert.Equal(1_616u, record.MemorySize);
        Assert.Equal(0xB0001000u, record.GetDiagnosticMemoryAddress());
    }

    [Fact]
    public void Deleted_dives_are_left_out_and_an_unknown_version_fails_the_whole_list()
    {
        var deleted = "5A23" + ValidDive[4..] + "01";
        Assert.Single(ManifestParser.GetManifestRecords(Page(deleted, ValidDive + "01")).ManifestRecords);

        var result = ManifestParser.GetManifestRecords(Page(ValidDive + "01", ValidDive + "03"));
        Assert.Equal(ManifestParser.ResultCodes.FAIL_NOT_SUPPORTED, result.ResultCode);
        Assert.Empty(result.ManifestRecords);
    }

    private static byte[] Page(params string[] records)
    {
        var page = new byte[ManifestParser.MANIFEST_SIZE];
        Convert.FromHexString(string.Concat(records).Replace(" ", "")).CopyTo(page, 0);
        return page;
    }
}
