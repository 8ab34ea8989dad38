/*
 * Checks the text form of connector commands against the factory methods that build them. One
 * table pairs lines with commands and is read both ways: a command must print its line, and the
 * line must parse back into an equal command. The other tests cover lines and arguments that must
 * be refused, and the fixed layout of the start-up text.
 */
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public class ConnectorCommandTests
{
    [Fact]
    public void Each_command_has_its_line()
    {
        // The zone is pinned because SetTime sends the local wall clock as seconds since 1970 and
        // the other sends UTC. In July Paris is two hours ahead, so 6A45084D less 6A44EC2D is
        // 1C20, or 7200 seconds. A date before 1970 becomes zero, and zones go out as signed
        // minutes: -3.5 hours is -210, or FFFFFF2E.
        using var zone = new LocalTimeZone("Europe/Paris");
        var noon = new DateTime(2026, 7, 1, 12, 30, 5, DateTimeKind.Local);
        (string Line, ConnectorCommand Command)[] commands =
        [
            ("DEVICELIST 80", ConnectorCommand.DeviceList(128)),
            ("DEVICELIST 01", ConnectorCommand.DeviceList(1)),
            ("RDBI 80 8010", ConnectorCommand.ReadSerialNumber(128)),
            ("WDBI 80 9020 00", ConnectorCommand.GracefulExit(128)),
            ("WDBI 1 9100 1", ConnectorCommand.CheckSpeedBoostSupported(1)),
            ("UDS 80 22 80 10", ConnectorCommand.UDS("22 80 10", 128)),
            ("UPLOAD 80 E0000000 600 /my dives/page 1", ConnectorCommand.Upload("e0000000", "600", "/my dives/page 1", 128)),
            ("UPLOADCOMPRESSED 1 C0001200 2A0 10 /log", ConnectorCommand.UploadCompressed("C0001200", "2A0", "/log", "10", 1)),
            ("DOWNLOAD 1 8000000 /image", ConnectorCommand.Download("08000000", "/image", 1)),
            ("WDBI 1 9030 6A 45 08 4D", ConnectorCommand.SetTime(noon, 1)),
            ("WDBI 1 9031 6A 44 EC 2D", ConnectorCommand.SetUniversalTimeCoordinated(noon, 1)),
            ("WDBI 1 9031 00 00 00 00", ConnectorCommand.SetUniversalTimeCoordinated(new(1960, 1, 1, 0, 0, 0, DateTimeKind.Utc), 1)),
            ("WDBI 1 9032 00 00 00 3C", ConnectorCommand.SetTimeZone(TimeSpan.FromHours(1), 1)),
            ("WDBI 1 9032 FF FF FF 2E", ConnectorCommand.SetTimeZone(TimeSpan.FromHours(-3.5), 1)),
            ("WDBI 1 9033 00 00 00 01", ConnectorCommand.SetDaylightSavings(true, 1)),
        ];
        Assert.Equal(commands.Select(command => command.Line), commands.Select(command => command.Command.ToString()));
        // Equality here relies on the factories normalising their arguments: "e0000000" turns
        // upper case and "08000000" loses its zero, just as in the line. A path may hold spaces
        // because it is the rest of the line.
        Assert.Equal(commands.Select(command => command.Command), commands.Select(command => ConnectorCommand.Parse(command.Line)));
    }

    [Theory]
    [InlineData("")]
    [InlineData("HELLO 80")]
    [InlineData("RDBI 80")]
    [InlineData("RDBI 80 80 10")]
    [InlineData("UPLOAD 80 E0000000 600")]
    [InlineData("DEVICELIST x")]
    public void Other_lines_are_no_commands(string line) => Assert.Throws<FormatException>(() => ConnectorCommand.Parse(line));

    [Fact]
    public void The_start_up_text_has_two_lines_of_fixed_length()
    {
        // Both lines are padded with zeros to 22 bytes, so "B" (42) stands at index 22 of 44. A
        // character becomes one byte, as ë does with EB, and one above FF overflows.
        var bytes = Assert.IsType<WDBICommand>(ConnectorCommand.UpdateStartupText("Zoë\t", "B", 1)).ByteList.Split(' ');
        Assert.Equal(["5a", "6f", "eb", "09", "00"], bytes[..5]);
        Assert.Equal((44, "42"), (bytes.Length, bytes[22]));
        Assert.Throws<OverflowException>(() => ConnectorCommand.UpdateStartupText("水", "", 1));
    }

    /// <summary>
    /// One is no hex number, the other needs 33 bits where an address has 32.
    /// </summary>
    [Theory]
    [InlineData("G")]
    [InlineData("100000000")]
    public void An_address_that_is_none_makes_no_command(string address)
        => Assert.ThrowsAny<Exception>(() => ConnectorCommand.Upload(address, "600", "/page", 128));
}
