/*
 * Checks how a DiveComputer is read from the line a device list gives, and how status lines are
 * split. The text a computer prints is itself a line it can read, so what is remembered survives
 * being stored and read again. A damaged line throws nothing: it is logged, and the fields before
 * the damage stay.
 */
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public class DiveComputerTests
{
    private const string Rest = "DF=1 8000000 100000, UL=1 DD000000 20080 HT=xx-xx LANG=00";

    /// <summary>
    /// The prefix, whether "[Info #405]", "405," or "Id:", and the trailing line break are dropped.
    /// The unknown HT=xx-xx is filled in by name, 02-02 for Brennic and 04-04 for Quillet, but
    /// stays for a name that is not known. Text between the bars may hold commas.
    /// </summary>
    [Theory]
    [InlineData("[Info #405] 1, 12C7D, 5 Brennic, v06, " + Rest + "\r", "Id: 1, 12C7D, 5 Brennic, v06, DF=1 8000000 100000, UL=1 DD000000 20080 HT=02-02 LANG=00 [] [] ||")]
    [InlineData("405,1, 1A2B, 5 Quillet, v92 Loopbus, " + Rest, "Id: 1, 1A2B, 5 Quillet, v92 Loopbus, DF=1 8000000 100000, UL=1 DD000000 20080 HT=04-04 LANG=00 [] [] ||")]
    [InlineData("Id: 1, 1A2B, 5 Other, v1, " + Rest + " [A1:B2] [BTLE] |Mia's, old|",
        "Id: 1, 1A2B, 5 Other, v1, DF=1 8000000 100000, UL=1 DD000000 20080 HT=xx-xx LANG=00 [A1:B2] [BTLE] |Mia's, old|")]
    public void What_a_list_says_is_remembered(string line, string remembered)
    {
        var computer = new DiveComputer(line);
        Assert.Equal(remembered, computer.ToString());
        Assert.Equal(remembered, new DiveComputer(remembered).ToString());
    }

    [Fact]
    public void The_line_tells_the_firmware_and_what_it_speaks()
    {
        var quillet = new DiveComputer("1, 1A2B, 5 Quillet, v92 Loopbus, " + Rest);
        // The version is read as hex, so v92 is 0x92, or 146.
        Assert.Equal((DiveComputer.FirmwareTypeLoopbus, true, 0x92), (quillet.FirmwareType, quillet.CanOnlyAcceptEnglishFirmware, quillet.GetFirmwareVersion()));
        var brennic = new DiveComputer("1, 12C7D, 5 Brennic, v06, " + Rest);
        Assert.Equal((DiveComputer.FirmwareTypeClassic, false, 6), (brennic.FirmwareType, brennic.CanOnlyAcceptEnglishFirmware, brennic.GetFirmwareVersion()));
    }

    [Theory]
    [InlineData("nothing of the kind", 0, "")]
    [InlineData("1, ,, 7, 5 Brennic, v06, " + Rest, 0, "")]
    [InlineData("1, 12C7D, 5 Brennic, v06, DF=1 8000000 1000000000, UL=1 0 0 HT=xx-xx LANG=00", 1, "12C7D")]
    public void Of_a_damaged_line_the_beginning_is_kept(string line, int id, string serialNumber)
    {
        using var log = new CapturedLog();
        var computer = new DiveComputer(line);
        Assert.Equal((id, serialNumber, false), (computer.Id, computer.SerialNumber, computer.LogUploadSupported));
        Assert.Single(log.Lines, line => line.Contains("Could not create Dive Computer!", StringComparison.Ordinal));
    }

    [Fact]
    public void A_status_line_is_a_number_and_a_text()
    {
        // Only the first comma divides. Spaces before the number are ignored, but those in the
        // text are kept.
        Assert.Equal(new LinkStatusErrorEventArgs(55, " no, wait"), new LinkStatusErrorEventArgs("  55, no, wait"));
        Assert.Throws<FormatException>(() => new LinkStatusInfoEventArgs("55"));
    }
}
