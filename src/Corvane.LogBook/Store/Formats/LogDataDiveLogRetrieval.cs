using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>Turns stored raw logs back into dives.</summary>
internal static class LogDataDiveLogRetrieval
{
    /// <summary>The dive without its details; its samples are decoded when they are first asked for. None for an unknown format.</summary>
    public static DiveLog? GetDiveLog(log_data row)
    {
        var dive = LogDataDiscriminator.GetFormatHandler(row.format)?.GetDiveLog(row);
        if (dive is not null) InterpretDiveLogData(dive, row);
        return dive;
    }

    /// <summary>The dives that decode. The others are logged, and their ids go into <paramref name="failedIds"/>.</summary>
    public static List<DiveLog> GetDiveLogs(IEnumerable<log_data> rows, ICollection<string>? failedIds = null)
    {
        var dives = new List<DiveLog>();
        foreach (var row in rows)
        {
            if (TryGetDiveLog(row) is { } dive) dives.Add(dive);
            else failedIds?.Add(row.log_id);
        }

        return dives;
    }

    /// <summary>The dive, or none when it cannot be decoded, which is logged.</summary>
    /// <param name="isFromElsewhere">Fails when the log has more samples than <see cref="SampleLimit"/> allows.</param>
    public static DiveLog? TryGetDiveLog(log_data row, bool isFromElsewhere = false)
    {
        try
        {
            if (isFromElsewhere) SampleLimit.Check(LogDataDiscriminator.GetFormatHandler(row.format)?.CountSamples(row) ?? 0);
            return GetDiveLog(row);
        }
        catch (Exception ex) when (ex is not DiveTooLongException)
        {
            LogManager.Trace($"The log_data[{row.log_id}] cannot be decoded: {ex}", LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }

    /// <summary>The whole profile with its times; <see cref="DiveLog.UnreadableSamples"/> when it cannot be decoded, which is logged.</summary>
    public static IReadOnlyList<DiveLogSample> GetDiveLogSamples(log_data? row)
    {
        try
        {
            return row is null || GetDiveLog(row) is not { } dive ? [] : [.. dive.DiveLogSamples];
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Exception when getting samples from log_data[{row!.log_id}]: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return DiveLog.UnreadableSamples;
        }
    }

    /// <summary>The details that a dive begins with.</summary>
    public static DiveLogDetails GetDiveLogDetails(log_data row, DiveLog dive)
        => LogDataDiscriminator.GetFormatHandler(row.format)!.GetDiveDetails(row, dive);

    /// <summary>Gives the dive what the row knows better: its key, its format and the figures worked out earlier.</summary>
    internal static void InterpretDiveLogData(DiveLog dive, log_data row)
    {
        dive.InterpretedLogData = LogDataCalculatedSamplesSerializer.GetCalculatedSamplesFromLogData(row) ?? dive.InterpretedLogData;
        dive.InterpretedLogData.DiveLogDataFormat = row.format!;
        dive.DiveID = row.log_id;
    }
}
