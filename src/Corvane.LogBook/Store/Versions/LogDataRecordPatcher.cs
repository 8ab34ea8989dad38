using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>Brings a stored raw log to the present version, in which the figures from its samples lie beside it.</summary>
internal static class LogDataRecordPatcher
{
    public static bool LogDataRequiresUpdating(log_data row)
        => row.table_version < StoredDivePatcher.CurrentVersion(row.format) || string.IsNullOrEmpty(row.calculated_values_from_samples);

    /// <summary>Answers whether the row has changed, and then has to be written. For sync it has not: nobody has done anything with the dive.</summary>
    /// <param name="dive">The dive decoded from the row.</param>
    public static bool UpdateLogDataToMinVersion(log_data row, DiveLog dive)
    {
        if (!LogDataRequiresUpdating(row) || dive.DiveLogSamples.Count == 0) return false;
        DiveLogDetailsFromSamplesCacher.CacheDiveLogDataFromSamples(dive, dive.DiveLogSamples);
        row.calculated_values_from_samples = LogDataCalculatedSamplesSerializer.SerializeDataToString(dive.InterpretedLogData);
        row.table_version = StoredDivePatcher.CurrentVersion(row.format);
        return true;
    }
}
