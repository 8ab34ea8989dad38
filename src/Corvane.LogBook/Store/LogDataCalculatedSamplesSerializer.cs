using Corvane.Dives;
using Newtonsoft.Json;

namespace Corvane.LogBook.Store;

/// <summary>The figures from a dive's samples as they are stored with its raw log.</summary>
public static class LogDataCalculatedSamplesSerializer
{
    /// <summary>A figure that the text lacks is 0, and not "unknown".</summary>
    private static readonly JsonSerializerSettings MissingIsZero = new() { DefaultValueHandling = DefaultValueHandling.Populate };

    public static string SerializeDataToString(DiveLogInterpretedLogData figures) => figures.ToJson();

    /// <summary>None when they have not been worked out yet, or cannot be read.</summary>
    public static DiveLogInterpretedLogData? GetCalculatedSamplesFromLogData(log_data row)
    {
        if (string.IsNullOrEmpty(row.calculated_values_from_samples)) return null;
        try
        {
            return JsonConvert.DeserializeObject<DiveLogInterpretedLogData>(row.calculated_values_from_samples, MissingIsZero);
        }
        catch (JsonException ex)
        {
            LogManager.Trace($"LogDataCalculatedSamplesSerializer Deserialization error: {ex}", LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }
}
