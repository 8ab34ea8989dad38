using Corvane.TestKit;

namespace Corvane.Dives.Tests;

public class DiveIdentityTests
{
    private static readonly DateTime Start = new(2023, 5, 7, 9, 3, 1, DateTimeKind.Utc);

    [Theory]
    [InlineData(0x12345678, "369844411700000000")]
    [InlineData(0x0FFFFFFF, "01700000000")]
    [InlineData(0x10000000, "11700000000")]
    public void The_dive_key_is_made_of_serial_number_and_start(uint serial, string key)
        => Assert.Equal(key, DiveLogSerialNumberUtil.GetDiveID(TestDive.Create(header => (header.ComputerSerialNumber, header.Timestamp) = (serial, 1_700_000_000))));

    [Fact]
    public void A_dive_keeps_the_key_it_has_and_one_without_records_has_none()
    {
        Assert.Equal("old", DiveLogSerialNumberUtil.GetDiveID(new DiveLog { DiveID = "old" }));
        Assert.Equal("-1", DiveLogSerialNumberUtil.GetDiveID(new DiveLog()));
    }

    [Theory]
    [InlineData(10, FinalLog.VARROW2_PRODUCT, 0x12345678, 0x12345678, "0B-12345678-0001F")]
    [InlineData(9, FinalLog.HESSIK_PRODUCT, 0x12345678, 0x78563412, "08-78563412-0000C")]
    [InlineData(9, FinalLog.VARROW_PRODUCT, 0x12345678, 0x12345678, "05-12345678-0000C")]
    [InlineData(5, FinalLog.BRENNIC_PRODUCT, 0, 0xABCD, "02-00000000-0000C")]
    public void Serial_number_and_primary_key_follow_the_log_version_and_the_product(int version, int product, long headerSerial, uint serial, string primaryKey)
    {
        var dive = TestDive.Create(
            header => (header.ComputerSerialNumber, header.ProductVersion, header.DiveAutoIncValue, header.DiveNumber) = (headerSerial, 11, 31, 12),
            new FinalLog { Product = product, ComputerSerialNum = 0xABCD },
            version);

        Assert.Equal((serial, primaryKey), (DiveLogSerialNumberUtil.GetSerialNumber(dive), DiveLogSerialNumberUtil.GetPrimaryKey(dive)));
    }

    [Fact]
    public void A_transmitter_serial_is_shown_as_it_is_printed()
    {
        using var log = new CapturedLog();

        Assert.Equal("563412", DiveLogSerialNumberUtil.FormatAiSerialNumber(TestDive.Create(), "123456"));
        Assert.Equal("123456", DiveLogSerialNumberUtil.FormatAiSerialNumber(TestDive.Create(null, new FinalLog { Product = FinalLog.HESSIK_PRODUCT }), "123456"));
        Assert.DoesNotContain(log.Lines, IsComplaint);
        Assert.Equal("", DiveLogSerialNumberUtil.ReverseAIHexByteSerialNumber("12345"));
        Assert.Contains("[5]", Assert.Single(log.Lines, IsComplaint));

        static bool IsComplaint(string line) => line.Contains("ReverseHexByteSerialNumber", StringComparison.Ordinal);
    }

    [Fact]
    public void A_file_name_tells_dive_number_serial_and_start_again()
    {
        var name = DiveLogFileNameUtils.GetDiveLogFileName("1A2B3C4D", " Varrow 2 ", 12, Start);

        Assert.Equal("Varrow 2[1A2B3C4D]#12 2023-5-7 9-3-1.cvlogzp", name);
        Assert.Equal(12u, DiveLogFileNameUtils.GetDiveNumberFromFilename(name));
        Assert.Equal(0x1A2B3C4Du, DiveLogFileNameUtils.GetSerialNumberFromFileName(name));
        Assert.Equal(Start, DiveLogFileNameUtils.GetDiveDateTimeFromFilename(name));
        Assert.Equal(1683450181u, DiveLogFileNameUtils.GetDiveUnixTimestampFromFilename(name));
    }

    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("holiday.cvlogdata")]
    [InlineData("X[]# 0-0-0 0-0-0.cvlogzp")]
    [InlineData("X[123456789]#99999999999 2023-13-41 25-61-0.cvlogzp")]
    public void A_name_that_tells_nothing_gives_zero(string? name)
    {
        Assert.Equal((0u, 0u, 0u), (
            DiveLogFileNameUtils.GetDiveNumberFromFilename(name),
            DiveLogFileNameUtils.GetSerialNumberFromFileName(name),
            DiveLogFileNameUtils.GetDiveUnixTimestampFromFilename(name)));
        Assert.Equal(DateTime.MinValue, DiveLogFileNameUtils.GetDiveDateTimeFromFilename(name));
    }

    [Fact]
    public void A_dive_that_the_diver_numbered_with_letters_is_filed_under_the_computers_number()
    {
        var dive = TestDive.Create(
            header => (header.ComputerSerialNumber, header.DiveNumber, header.Timestamp) = (0xAB, 12, 1683450181),
            new FinalLog { Product = FinalLog.BRENNIC_PRODUCT });
        dive.DiveLogDetails.DiveNumber.Value = "12b";
        (dive.DiveLogDetails.SerialNumber, dive.DiveLogDetails.DiveDate) = ("AB", Start);

        Assert.Equal("Brennic[AB]#12 2023-5-7 9-3-1.cvlogz", DiveLogFileNameUtils.GetDiveLogFileName(dive));
        Assert.Equal("Brennic[AB]#12b_2023-05-07", DiveLogFileNameUtils.GetExportName(dive));
    }

    [Theory]
    [InlineData(FinalLog.UNKNOWN_PRODUCT, "", "--")]
    [InlineData(FinalLog.FENDLE_PRODUCT, "", "Fendle")]
    [InlineData(FinalLog.TALVIN_TX_PRODUCT, "", "Talvin TX")]
    [InlineData(FinalLog.LORRIN_PRODUCT, "15302-001", "Lorrin TX")]
    [InlineData(FinalLog.LORRIN_PRODUCT, "", "Corvane Device")]
    public void A_model_is_named_by_its_product_code_or_its_model_number(int product, string modelNumber, string name)
        => Assert.Equal(name, DiveLogProductUtil.FriendlyProductName(new FinalLog { Product = product, ModelNumberAscii = modelNumber }));

    [Theory]
    [InlineData(0, 1000, 3700, "", 2700)]
    [InlineData(45, 1000, 3700, "", 2700)]
    [InlineData(60, 1000, 3700, "", 60)]
    [InlineData(0, 0, 3700, "2700", 2700)]
    [InlineData(0, 3700, 1000, "", 0)]
    public void A_missing_dive_time_is_filled_in_and_minutes_become_seconds(int stored, uint start, uint end, string noted, int seconds)
    {
        var dive = TestDive.Create(header => header.Timestamp = start);
        (dive.DiveLogFooter.DiveTimeInSeconds, dive.DiveLogFooter.Timestamp, dive.DiveLogDetails.DiveLengthTime) = (stored, end, noted);

        Assert.Equal(seconds, DiveLogMetaDataResolver.EnsureDiveTimeIsInSeconds(dive).DiveLogFooter.DiveTimeInSeconds);
    }
}
