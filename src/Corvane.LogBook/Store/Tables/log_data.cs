namespace Corvane.LogBook.Store;

/// <summary>
/// One dive as it was delivered: the bytes of a log, and the format that can read them. This row is the dive's master
/// copy; all else that is stored about the dive can be made from it again, but for what the diver has written.
/// </summary>
public class log_data
{
    /// <summary>The dive key.</summary>
    [PrimaryKey]
    public string log_id { get; set; } = "";

    /// <summary>0 at first; see <see cref="LogDataRecordPatcher"/>.</summary>
    public uint table_version { get; set; }

    // Unix seconds.
    public uint created_unixtime { get; set; }
    public uint modified_unixtime { get; set; }

    /// <summary>The name that came with the log, from whatever file or installation: only <see cref="SafeFileName"/> makes it a part of a path.</summary>
    public string? file_name { get; set; }

    /// <summary>Tag of the <see cref="ILogDataFormatHandler"/> that reads the data.</summary>
    public string? format { get; set; }

    public int format_version { get; set; }

    /// <summary>The figures that lists and statistics need, as JSON, so that nobody need decode the samples for them.</summary>
    public string? calculated_values_from_samples { get; set; }

    // Each format decides what they hold.
    public byte[]? data_bytes_1 { get; set; }
    public byte[]? data_bytes_2 { get; set; }
    public byte[]? data_bytes_3 { get; set; }
    public byte[]? data_bytes_4 { get; set; }

    /// <summary>The log, as its format keeps it. Fails when there is none.</summary>
    internal byte[] GetStored() => data_bytes_1 ?? throw new InvalidDataException($"The raw log {log_id} holds no bytes.");
}
