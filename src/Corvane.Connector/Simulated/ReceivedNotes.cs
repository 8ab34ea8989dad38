using Corvane.Dives;

namespace Corvane.Connector;

/// <summary>The subfolder "received" of a folder of logs: what a simulated dive computer was told, to be compared.</summary>
internal sealed class ReceivedNotes(string folder, uint serialNumber)
{
    private readonly string _path = Path.Combine(folder, "received", DiveLogSerialNumberUtil.SerialNumberToHex(serialNumber));

    public void Note(string line) => Try(() => File.AppendAllText(_path + ".txt", line + "\n"));

    /// <summary>A file of its own, which the next of its kind replaces.</summary>
    public void Keep(string kind, byte[] content)
    {
        Try(() => File.WriteAllBytes($"{_path} {kind}.bin", content));
        Note($"{kind}, {content.Length} bytes");
    }

    /// <summary>What it runs since it was sent a firmware; a later start knows it, too.</summary>
    public string Firmware
    {
        get => PatientFile.ReadText(_path + " runs.txt").Or("");
        set => Try(() => File.WriteAllText(_path + " runs.txt", value));
    }

    private void Try(Action write)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(_path)!);
            write();
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"Not noted what a simulated dive computer received: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }
}
