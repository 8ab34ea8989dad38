namespace Corvane.Dives;

/// <summary>The facts stored with a raw native log, taken from the name of its file.</summary>
public static class MetadataFactory
{
    /// <summary>The facts by key, in the order in which they are stored; none for a memory image.</summary>
    public static IReadOnlyDictionary<string, object>? MakeMetaData(RawDiveLogType kind, string fileName, uint dbVersion, string hardwareType)
    {
        if (kind.NativeVersion == 0) return null;
        var facts = new Dictionary<string, object> { ["DIVE_NUMBER_KEY"] = DiveLogFileNameUtils.GetDiveNumberFromFilename(fileName) };
        if (kind.NativeVersion < 9) facts["SERIAL_NUMBER_KEY"] = DiveLogFileNameUtils.GetSerialNumberFromFileName(fileName);
        facts["HARDWARE_TYPE_KEY"] = hardwareType;
        facts["DIVE_START_TIME"] = DiveLogFileNameUtils.GetDiveUnixTimestampFromFilename(fileName);
        facts["DIVE_END_TIME"] = 0u;
        facts["DB_VERSION"] = dbVersion;
        return facts;
    }
}
