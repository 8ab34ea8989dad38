namespace Corvane.Dives;

/// <summary>Reads the bytes of one raw log.</summary>
public interface IDiveLogParser
{
    /// <summary>The dive; none when a memory image holds none. Damaged bytes fail, they never make half a dive.</summary>
    DiveLog? GetDiveLog(byte[] logData);
}
