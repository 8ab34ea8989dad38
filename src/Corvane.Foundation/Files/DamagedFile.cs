namespace Corvane.Foundation;

/// <summary>A file on a disk that perhaps can no longer read all of it. Zeros stand for what is lost.</summary>
public sealed class DamagedFile(string path) : IDisposable
{
    /// <summary>A disk loses no less than that at once.</summary>
    private const int Sector = 4096;

    private const int ReadAtOnce = 256 * Sector;

    /// <summary>The code of Linux and macOS, and those of Windows: a wrong sum, a missing sector, a fault in reading, a faulty device.</summary>
    private static readonly int[] Faults = [5, .. new[] { 23, 27, 30, 1117 }.Select(code => unchecked((int)0x80070000) | code)];

    private readonly FileStream _file = PatientFile.OpenRead(path);

    public long Length => _file.Length;

    /// <summary>Whether something that was asked for could not be read.</summary>
    public bool HasLostParts { get; private set; }

    public void Dispose() => _file.Dispose();

    /// <summary>Answers how many bytes there are at the place.</summary>
    public int Read(Span<byte> bytes, long place)
    {
        try
        {
            return RandomAccess.Read(_file.SafeFileHandle, bytes, place);
        }
        catch (IOException ex) when (Faults.Contains(ex.HResult))
        {
            HasLostParts = true;
            bytes.Clear();
            var count = (int)Math.Clamp(Length - place, 0, bytes.Length);
            var next = Sector - (int)(place % Sector);
            if (next >= count) return count;
            Read(bytes[..next], place);
            for (; next < count; next += Sector) Read(bytes[next..Math.Min(next + Sector, count)], place + next);
            return count;
        }
    }

    /// <summary>The whole file, part by part. Each is good until the next one is asked for.</summary>
    public IEnumerable<ReadOnlyMemory<byte>> ReadParts()
    {
        var part = new byte[ReadAtOnce];
        for (var place = 0L; Read(part, place) is > 0 and var count; place += count) yield return part.AsMemory(0, count);
    }
}
