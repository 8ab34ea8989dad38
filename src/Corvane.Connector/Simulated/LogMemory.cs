using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.Connector;

/// <summary>What a simulated dive computer holds: the dives in the log files that bear its serial number.</summary>
internal sealed class LogMemory
{
    // No dive begins at 0: some computers take that for no address.
    private const uint FirstAddress = 0x1000;

    private LogMemory(LogSupportedFormat format, IReadOnlyList<StoredLog> logs) => (Format, Logs) = (format, logs);

    public static LogMemory Empty { get; } = new(LogSupportedFormat.QuilletNativeFormat, []);

    public LogSupportedFormat Format { get; }

    /// <summary>Newest first. Of a computer with one memory image that is the image.</summary>
    public IReadOnlyList<StoredLog> Logs { get; }

    /// <summary>The log files in a folder, with what their names tell.</summary>
    public static IEnumerable<(string Path, string Model, uint SerialNumber)> Files(string folder)
        => from path in Directory.Exists(folder) ? Directory.EnumerateFiles(folder) : []
           let name = Path.GetFileName(path)
           where RowLength(name) > 0
           let serial = DiveLogFileNameUtils.GetSerialNumberFromFileName(name)
           where serial != 0
           select (path, name[..name.LastIndexOf('[')].Trim(), serial);

    public static LogMemory Read(string folder, uint serialNumber)
    {
        var logs = new List<StoredLog>();
        var address = FirstAddress;
        // A file that is added is a newer dive, so the others stay where they are.
        foreach (var (path, _, _) in Files(folder).Where(file => file.SerialNumber == serialNumber).OrderBy(file => DiveLogFileNameUtils.GetDiveDateTimeFromFilename(file.Path)))
        {
            try
            {
                var log = StoredLog.Read(PatientFile.ReadBytes(path).Value, RowLength(path), address);
                address = log.End;
                logs.Add(log);
            }
            catch (Exception ex) when (ex is IOException or InvalidDataException or ArgumentException or IndexOutOfRangeException or UnauthorizedAccessException)
            {
                LogManager.Trace($"{path} is left out: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            }
        }

        if (logs.Count == 0) return Empty;
        logs.Reverse();
        return new(logs[0].Format, [.. logs.Where(log => log.Format == logs[0].Format)]);
    }

    private static int RowLength(string path) => Path.GetExtension(path).ToLowerInvariant() switch
    {
        "." + DiveLogFileExtensionConstants.COMPRESSED_LEGACY_LOG_EXTENSION => 16,
        "." + DiveLogFileExtensionConstants.SELECTIVE_LOG_EXTENSION => 32,
        _ => 0,
    };
}
