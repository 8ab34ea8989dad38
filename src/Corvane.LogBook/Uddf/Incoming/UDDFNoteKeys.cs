namespace Corvane.LogBook.Uddf;

/// <summary>Words in the notes of a UDDF file, before values of this application for which the format has no element.</summary>
internal static class UDDFNoteKeys
{
    // In the observations after the dive: "-CorvaneDiveModeType:6-".
    public const string UDDFCorvaneDiveModeKey = "CorvaneDiveModeType:";
    public const string UDDFCorvaneOCRecSubModeKey = "CorvaneOCRecSubModeType:";

    // In the notes of the dive computer: "FirmV:93:".
    public const string UDDFFirmwareVersionKey = "FirmV:";
    public const string UDDFLogVersionKey = "LogV:";
    public const string UDDFBatteryTypeKey = "BatType:";
    public const string UDDFBatteryVoltageKey = "IBat:";
    public const string UDDFDatabaseVersionKey = "DBV:";
    public const string UDDFOemKey = "OEM:";
    public const string UDDFLanguageKey = "Language:";
    public const string UDDFFinalLogProductNumber = "Product:";

    // In the notes after the dive: "Gas: 32 % from the blue bank".
    public const string UDDFSummaryKey = "Summary:";
    public const string UDDFEnvironmentKey = "Environment:";
    public const string UDDFGasKey = "Gas:";
    public const string UDDFGearKey = "Gear:";
    public const string UDDFIssuesKey = "Issues:";
    public const string UDDFAveloKey = "Avelo:";
}
