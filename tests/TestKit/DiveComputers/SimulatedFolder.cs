using System.Globalization;
using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>A folder of logs from which simulated dive computers answer, with those of the samples unless others are given.</summary>
public sealed class SimulatedFolder : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private DateTime _lastWrite = new(2026, 1, 1, 0, 0, 0, DateTimeKind.Utc);

    public static IReadOnlyList<LogFile> Samples { get; } = SampleDives.Files();

    public SimulatedFolder(params IEnumerable<LogFile> files)
    {
        foreach (var file in files) Add(file);
    }

    public string Path => _folder.Path;

    public static SimulatedFolder OfSamples() => new(Samples);

    public void Add(LogFile file) => File.WriteAllBytes(_folder.File(file.Name), file.Content);

    public void SetFaults(uint serialNumber, object faults)
    {
        var file = _folder.File("faults.json");
        File.WriteAllText(file, new Dictionary<string, object> { [DiveLogSerialNumberUtil.SerialNumberToHex(serialNumber)] = faults }.ToJson());
        // Some file systems see no difference between two writes in a row.
        File.SetLastWriteTimeUtc(file, _lastWrite = _lastWrite.AddSeconds(1));
    }

    /// <summary>What a computer was told, line by line.</summary>
    public string[] Received(uint serialNumber) => File.ReadAllLines(_folder.File("received", string.Create(CultureInfo.InvariantCulture, $"{serialNumber:X}.txt")));

    public byte[] Received(uint serialNumber, string kind) => File.ReadAllBytes(_folder.File("received", string.Create(CultureInfo.InvariantCulture, $"{serialNumber:X} {kind}.bin")));

    public void Dispose() => _folder.Dispose();
}
