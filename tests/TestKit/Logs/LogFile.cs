using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>A log file as dive computers' downloads leave it on disk, compressed.</summary>
public sealed record LogFile(string Name, byte[] Content)
{
    public static LogFile Of(DiveLog dive)
        => new(DiveLogFileNameUtils.GetDiveLogFileName(dive), LogCompressor.Compress(NativeLogWriter.Write(dive), 32));

    /// <summary>The whole memory of an older computer, named after the last of its dives.</summary>
    public static LogFile OfMemory(IReadOnlyList<DiveLog> dives)
        => new(DiveLogFileNameUtils.GetDiveLogFileName(dives[^1]), LogCompressor.Compress(MemoryImageWriter.WriteImage(dives), 16));
}
