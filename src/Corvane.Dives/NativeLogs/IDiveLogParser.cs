namespace Corvane.Dives;

/// <summary>Reads the bytes of one raw log.</summary>
public interface IDiveLogParser
{
    /// <summary>The dive; none when a memory image holds none. Damaged bytes fail, they never make half a dive.</summary>
    DiveLog? GetDiveLog(byte[] logData);

    /// <summary>How many samples reading the log would make at most. Only its bytes are looked at.</summary>
    int CountSamples(ReadOnlySpan<byte> logData);

    /// <summary>
    /// The same dive for lists, where many are needed at once. Its profile may be cut down to the samples at which
    /// another circuit is breathed, which takes a fraction of the time.
    /// </summary>
    DiveLog? GetDiveLogInfo(ReadOnlySpan<byte> logData) => GetDiveLog(logData.ToArray());
}
