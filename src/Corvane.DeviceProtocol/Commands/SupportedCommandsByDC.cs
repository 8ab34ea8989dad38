/*
 * Holds lists of command names, one list per dive computer model, for looking up what a model can
 * be asked. The names come from nameof on IDeviceCommunicator, so renaming a method there changes
 * the string here too; only the entry for firmware files is a plain literal. Shared groups are
 * spread into the lists, and some lists build on others. Static fields are set from top to bottom,
 * so a list must stand below whatever it spreads or points to, or it would find null there.
 */
using Operation = Corvane.DeviceProtocol.IDeviceCommunicator;

namespace Corvane.DeviceProtocol;

/// <summary>The commands that each model knows, named as in <see cref="IDeviceCommunicator"/>.</summary>
public static class SupportedCommandsByDC
{
    private const string BrennicLogs = nameof(Operation.GetBrennicLogsAsync);
    private const string BrennicLog = nameof(Operation.GetSelectiveBrennicLogAsync);
    private const string NativeLog = nameof(Operation.GetSelectiveQnfLogAsync);
    private const string StartupText = nameof(Operation.SendUpdateStartupTextAsync);
    private const string StartupImage = nameof(Operation.SendStartupImageAsync);
    private const string RevertImage = nameof(Operation.SendRevertStartupImageAsync);
    private const string SpeedBoost = nameof(Operation.SendSpeedBoostAsync);
    private const string EnableAi = nameof(Operation.SendEnableAiAsync);
    private const string ReadAi = nameof(Operation.GetAIEnabledAsync);
    private const string Oem = nameof(Operation.GetOemAsync);
    private const string ModelNumber = nameof(Operation.GetModelNumberAsciiAsync);

    /// <summary>Listed like a command: whether a firmware file that names its kind can be sent.</summary>
    private const string FirmwareFileId = "IsFirmwareFileIdSupported";

    /// <summary>
    /// Spread into the Brennic list directly and into the others by way of AllButBrennic, so a name
    /// added here reaches all models.
    /// </summary>
    private static readonly string[] Every =
    [
        nameof(Operation.GetSerialNumberAsync), nameof(Operation.SendGracefulDisconnectAsync),
        nameof(Operation.SendFirmwareUpdateAsync), nameof(Operation.GetLogFormatTypeAsync),
    ];

    /// <summary>
    /// Four names from the group above and five more make nine, the base of the lists below that
    /// aren't Brennic's.
    /// </summary>
    private static readonly string[] AllButBrennic =
    [
        .. Every, nameof(Operation.GetFWIDCodeAsync), nameof(Operation.GetManifestAsync), nameof(Operation.GetSelectiveDiagnosticLogAsync),
        nameof(Operation.SendSetTimeAsync), nameof(Operation.GetCurrentFirmwareLanguageAsync),
    ];

    public static readonly IReadOnlyList<string> BrennicSupportedCommandsList = [.. Every, BrennicLogs, StartupText];

    public static readonly IReadOnlyList<string> VarrowSupportedCommandsList =
        [.. AllButBrennic, BrennicLogs, BrennicLog, NativeLog, StartupText, StartupImage, RevertImage, SpeedBoost, FirmwareFileId, Oem];

    /// <summary>
    /// Copies the Varrow names when the class is first used, so a name added there arrives here and
    /// in whatever points to this list.
    /// </summary>
    public static readonly IReadOnlyList<string> VarrowAISupportedCommandsList = [.. VarrowSupportedCommandsList, EnableAi, ReadAi];

    public static readonly IReadOnlyList<string> Varrow2SupportedCommandsList =
        [.. AllButBrennic, NativeLog, StartupText, StartupImage, RevertImage, SpeedBoost, FirmwareFileId, Oem, EnableAi, ReadAi];

    /// <summary>
    /// Has ReadAi without EnableAi: whether AI is on can be asked, but switching it on isn't
    /// listed.
    /// </summary>
    public static readonly IReadOnlyList<string> Varrow3SupportedCommandsList =
        [.. AllButBrennic, NativeLog, StartupText, StartupImage, RevertImage, SpeedBoost, FirmwareFileId, Oem, ReadAi, ModelNumber];

    public static readonly IReadOnlyList<string> QuilletNoQNFSupportedCommandsList = [.. AllButBrennic, BrennicLogs, BrennicLog, StartupText, Oem];

    /// <summary>
    /// The Quillet lists grow step by step: 13 names without NativeLog, 14 with it, 16 for
    /// Quillet2.
    /// </summary>
    public static readonly IReadOnlyList<string> QuilletSupportedCommandsList = [.. QuilletNoQNFSupportedCommandsList, NativeLog];

    public static readonly IReadOnlyList<string> Quillet2SupportedCommandsList = [.. QuilletSupportedCommandsList, SpeedBoost, FirmwareFileId];

    /// <summary>
    /// The same object as Varrow2's list, not a copy. A command meant for only one of the two needs
    /// a list of its own.
    /// </summary>
    public static readonly IReadOnlyList<string> Quillet3SupportedCommandsList = Varrow2SupportedCommandsList;

    public static readonly IReadOnlyList<string> OVIKSupportedCommandsList = [.. AllButBrennic, BrennicLogs, BrennicLog, StartupText];

    /// <summary>
    /// Shares its object with VarrowAI, as FullCommandList does, so a change there reaches OVIK2
    /// and unknown models alike.
    /// </summary>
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
