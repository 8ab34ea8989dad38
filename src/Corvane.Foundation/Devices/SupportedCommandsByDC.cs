namespace Corvane.Foundation;

/// <summary>The commands that models know, named like the methods of the communicator that sends them.</summary>
public static class SupportedCommandsByDC
{
    private const string BrennicLogs = "GetBrennicLogsAsync";
    private const string BrennicLog = "GetSelectiveBrennicLogAsync";
    private const string NativeLog = "GetSelectiveQnfLogAsync";
    private const string StartupText = "SendUpdateStartupTextAsync";
    private const string StartupImage = "SendStartupImageAsync";
    private const string RevertImage = "SendRevertStartupImageAsync";
    private const string SpeedBoost = "SendSpeedBoostAsync";
    private const string EnableAi = "SendEnableAiAsync";
    private const string ReadAi = "GetAIEnabledAsync";
    private const string Oem = "GetOemAsync";
    private const string ModelNumber = "GetModelNumberAsciiAsync";

    /// <summary>Listed like a command: whether a firmware file that names its kind can be sent.</summary>
    private const string FirmwareFileId = "IsFirmwareFileIdSupported";

    private static readonly string[] Every =
    [
        "GetSerialNumberAsync", "SendGracefulDisconnectAsync",
        "SendFirmwareUpdateAsync", "GetLogFormatTypeAsync",
    ];

    private static readonly string[] AllButBrennic =
    [
        .. Every, "GetFWIDCodeAsync", "GetManifestAsync", "GetSelectiveDiagnosticLogAsync",
        "SendSetTimeAsync", "GetCurrentFirmwareLanguageAsync",
    ];

    public static readonly IReadOnlyList<string> BrennicSupportedCommandsList = [.. Every, BrennicLogs, StartupText];

    public static readonly IReadOnlyList<string> VarrowSupportedCommandsList =
        [.. AllButBrennic, BrennicLogs, BrennicLog, NativeLog, StartupText, StartupImage, RevertImage, SpeedBoost, FirmwareFileId, Oem];

    public static readonly IReadOnlyList<string> VarrowAISupportedCommandsList = [.. VarrowSupportedCommandsList, EnableAi, ReadAi];

    public static readonly IReadOnlyList<string> Varrow2SupportedCommandsList =
        [.. AllButBrennic, NativeLog, StartupText, StartupImage, RevertImage, SpeedBoost, FirmwareFileId, Oem, EnableAi, ReadAi];

    public static readonly IReadOnlyList<string> Varrow3SupportedCommandsList =
        [.. AllButBrennic, NativeLog, StartupText, StartupImage, RevertImage, SpeedBoost, FirmwareFileId, Oem, ReadAi, ModelNumber];

    public static readonly IReadOnlyList<string> QuilletNoQNFSupportedCommandsList = [.. AllButBrennic, BrennicLogs, BrennicLog, StartupText, Oem];

    public static readonly IReadOnlyList<string> QuilletSupportedCommandsList = [.. QuilletNoQNFSupportedCommandsList, NativeLog];

    public static readonly IReadOnlyList<string> Quillet2SupportedCommandsList = [.. QuilletSupportedCommandsList, SpeedBoost, FirmwareFileId];

    public static readonly IReadOnlyList<string> Quillet3SupportedCommandsList = Varrow2SupportedCommandsList;

    public static readonly IReadOnlyList<string> OVIKSupportedCommandsList = [.. AllButBrennic, BrennicLogs, BrennicLog, StartupText];

    public static readonly IReadOnlyList<string> OVIK2SupportedCommandsList = VarrowAISupportedCommandsList;

    public static readonly IReadOnlyList<string> TalvinSupportedCommandsList =
        [.. AllButBrennic, NativeLog, StartupText, StartupImage, RevertImage, SpeedBoost, FirmwareFileId];

    public static readonly IReadOnlyList<string> HessikSupportedCommandsList =
        [.. AllButBrennic, NativeLog, SpeedBoost, FirmwareFileId, EnableAi, ReadAi];

    public static readonly IReadOnlyList<string> LorrinSupportedCommandsList =
        [.. AllButBrennic, NativeLog, SpeedBoost, FirmwareFileId, ReadAi, ModelNumber];

    /// <summary>For models that are not known.</summary>
    public static readonly IReadOnlyList<string> FullCommandList = VarrowAISupportedCommandsList;
}
