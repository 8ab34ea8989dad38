using System.Globalization;

namespace Corvane.Connector;

/// <summary>A dive computer's part in the file faults.json of a folder of logs, which has the faults by serial number.</summary>
internal sealed class SimulatedFaultsFile(string folder, uint serialNumber)
{
    private readonly string _path = Path.Combine(folder, "faults.json");
    private DateTime _read;

    /// <summary>None when the file is as it was at the last look.</summary>
    public SimulatedFaults? ReadIfNew()
    {
        // The time of a file that isn't there is one, too.
        var written = File.GetLastWriteTimeUtc(_path);
        if (written == _read) return null;
        _read = written;
        try
        {
            var all = PatientFile.ReadText(_path).ValueOrDefault?.FromJson<Dictionary<string, SimulatedFaults>>();
            return all?.FirstOrDefault(faults => uint.Parse(faults.Key, NumberStyles.HexNumber, CultureInfo.InvariantCulture) == serialNumber).Value ?? new();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"{_path} can't be read: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return new();
        }
    }
}
