using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>Decodes many stored dives at once, on all cores.</summary>
/// <remarks>
/// Every dive is decoded once. The figures that need its samples are worked out then, rows of older versions are brought up
/// to date, and the samples are dropped: the log book in memory holds none.
/// </remarks>
internal static class DiveLogDecompressParallel
{
    /// <summary>Unix time begins in this year: details with such a date have lost their real one.</summary>
    private const int YearOfLostDates = 1970;

    /// <param name="batches">Ids of the dives, some at a time.</param>
    /// <param name="read">Reads a batch from the file. Called on many threads, so that reading too is shared out.</param>
    /// <param name="progress">Called with the number of dives done so far.</param>
    /// <returns>The dives in the order in which they were read; nothing after a cancellation.</returns>
    public static async Task<DecodedDives> ComputeDiveLogsAsync(
        IReadOnlyList<string[]> batches, Func<string[], StoredDives> read, Action<int>? progress, CancellationToken cancellation)
    {
        var decoded = new DecodedDives[batches.Count];
        var count = 0;
        try
        {
            await Parallel.ForAsync(0, batches.Count, cancellation, (i, _) =>
            {
                decoded[i] = Decode(read(batches[i]), cancellation);
                progress?.Invoke(Interlocked.Add(ref count, decoded[i].Dives.Count));
                return ValueTask.CompletedTask;
            });
        }
        catch (OperationCanceledException) when (cancellation.IsCancellationRequested)
        {
            return new DecodedDives();
        }

        var all = new DecodedDives();
        foreach (var batch in decoded) all.Add(batch);
        return all;
    }

    /// <summary>Stands for a dive that cannot be decoded, so that the diver sees it and can delete it. Its figures are those in the notes.</summary>
    public static DiveLog CreateDummyDiveLog(log_data row, DiveLogDetails details)
    {
        var dive = LogFromNotes.MakeDive(details);
        dive.DbVersion = row.table_version;
        // Where the row itself cannot be read, nothing tells the format.
        dive.IsDamaged = row.format is null || LogDataDiscriminator.Knows(row);
        dive.DiveLogDetails = details;
        dive.FinalLog.Product = FinalLog.UNKNOWN_PRODUCT;
        dive.InterpretedLogData.DiveLogDataFormat = $"<color=red>{LocalizeHelper.Get("common/error")}</color>";
        dive.DiveLogHeader.Mode = dive.DiveLogHeader.DisplayMode = DiveLogModeUtils.MODE_UNKNOWN;
        if (details.Depth.Length == 0) dive.DiveLogHeader.DepthUnitSystem = DiveLogHeader.DEPTH_UNITS_UNKNOWN;
        return dive;
    }

    private static DecodedDives Decode(StoredDives stored, CancellationToken cancellation)
    {
        var decoded = new DecodedDives();
        foreach (var row in stored.Rows)
        {
            cancellation.ThrowIfCancellationRequested();
            var details = stored.Details.GetValueOrDefault(row.log_id) ?? stored.Strays.GetValueOrDefault(row.log_id);
            if (LogDataDiveLogRetrieval.TryGetDiveLog(row) is { } dive)
            {
                dive.DiveLogDetails = details ?? DetailsFromDive.Make(row, dive);
                var changed = StoredDivePatcher.BringUpToDate(row, dive);
                if (changed.Row) decoded.ChangedRows.Add(row);
                if (DetailsFixer.FixLostDiveComputerSettings(dive, YearOfLostDates) || changed.Details) decoded.ChangedDetails.Add(dive.DiveLogDetails);
                dive.DiveLogSamples = [];
            }
            else
            {
                decoded.FailedIds.Add(row.log_id);
                dive = CreateDummyDiveLog(row, details ?? new(row.log_id));
            }

            dive.AreNotesLocked = !stored.Details.ContainsKey(row.log_id);
            decoded.Dives.Add(dive);
        }

        return decoded;
    }
}
