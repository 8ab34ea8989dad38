using static Corvane.Foundation.SupportedCommandsByDC;

namespace Corvane.DeviceProtocol.Tests;

public class SupportedCommandsByDCTests
{
    /// <summary>A column for each list, in the order of <see cref="Lists"/>.</summary>
    private const string Table = """
        GetSerialNumberAsync             xxxxxxxxxxxxxxx
        GetFWIDCodeAsync                 x.xxxxxxxxxxxxx
        SendGracefulDisconnectAsync      xxxxxxxxxxxxxxx
        GetBrennicLogsAsync              xxxx..xxx.xx...
        SendUpdateStartupTextAsync       xxxxxxxxxxxxx..
        GetManifestAsync                 x.xxxxxxxxxxxxx
        GetSelectiveBrennicLogAsync      x.xx..xxx.xx...
        GetSelectiveQnfLogAsync          x.xxxxx.xx.xxxx
        GetSelectiveDiagnosticLogAsync   x.xxxxxxxxxxxxx
        SendRevertStartupImageAsync      x.xxxx...x.xx..
        SendStartupImageAsync            x.xxxx...x.xx..
        SendSpeedBoostAsync              x.xxxx..xx.xxxx
        SendEnableAiAsync                x..xx....x.x.x.
        SendSetTimeAsync                 x.xxxxxxxxxxxxx
        GetAIEnabledAsync                x..xxx...x.x.xx
        SendFirmwareUpdateAsync          xxxxxxxxxxxxxxx
        GetCurrentFirmwareLanguageAsync  x.xxxxxxxxxxxxx
        IsFirmwareFileIdSupported        x.xxxx..xx.xxxx
        GetOemAsync                      x.xxxxxxxx.x...
        GetLogFormatTypeAsync            xxxxxxxxxxxxxxx
        GetModelNumberAsciiAsync         .....x........x
        """;

    private static readonly IReadOnlyList<string>[] Lists =
    [
        FullCommandList, BrennicSupportedCommandsList, VarrowSupportedCommandsList, VarrowAISupportedCommandsList, Varrow2SupportedCommandsList,
        Varrow3SupportedCommandsList, QuilletSupportedCommandsList, QuilletNoQNFSupportedCommandsList, Quillet2SupportedCommandsList,
        Quillet3SupportedCommandsList, OVIKSupportedCommandsList, OVIK2SupportedCommandsList, TalvinSupportedCommandsList,
        HessikSupportedCommandsList, LorrinSupportedCommandsList,
    ];

    [Fact]
    public void Each_model_knows_its_commands_and_no_others()
    {
        var rows = Table.Split('\n').Select(row => row.Split(' ', StringSplitOptions.RemoveEmptyEntries)).ToList();
        for (var list = 0; list < Lists.Length; list++)
            Assert.Equal(rows.Where(row => row[1][list] == 'x').Select(row => row[0]).Order(), Lists[list].Order());
    }

    /// <summary>All but the one that is no command, but tells whether a firmware file that names its kind can be sent.</summary>
    [Fact]
    public void Each_command_is_one_that_a_communicator_sends()
        => Assert.All(Lists.SelectMany(list => list).Distinct().Except(["IsFirmwareFileIdSupported"]), command => Assert.NotNull(typeof(IDeviceCommunicator).GetMethod(command)));
}
