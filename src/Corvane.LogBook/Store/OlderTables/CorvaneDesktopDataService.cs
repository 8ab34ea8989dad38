/*
 * Reads the older desktop application's tables into the dive model. GetCVDDiveLogs loads the
 * dive_info rows once, then goes through the summaries, and ReadDive adds to each its samples,
 * mode and details with the help of DiveLogMapping. All queries share one connection, which stays
 * open until Dispose.
 */
using System.Globalization;
using Corvane.Dives;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

/// <summary>The dives of the maker's older desktop application. Its file is only read.</summary>
internal sealed class CorvaneDesktopDataService(string pathToDatabase, CancellationToken cancellation = default) : IDisposable
{
    private readonly DatabaseConnection _connection = new(pathToDatabase, SqliteOpenMode.ReadOnly) { Cancellation = cancellation };

    /// <summary>All dives with their details and samples. One that cannot be read is logged, and its id goes into <paramref name="failedIds"/>.</summary>
    public List<DiveLog> GetCVDDiveLogs(ICollection<string>? failedIds = null)
    {
        var dives = new List<DiveLog>();
        // Keyed by text because the summaries have their ids as text. Two rows with the same id
        // would end the whole reading, as this stands outside the try.
        var details = _connection.DoesTableExist<dive_info>()
            ? _connection.Query<dive_info>("SELECT * FROM dive_info").ToDictionary(info => info.id.ToString(CultureInfo.InvariantCulture))
            : [];
        foreach (var summary in _connection.Query<corvaneDesktop.dive_logs>("SELECT * FROM dive_logs"))
        {
            try
            {
                dives.Add(ReadDive(summary, details.GetValueOrDefault(summary.diveId)));
            }
            catch (Exception ex) when (ex is not OperationCanceledException)
            {
                // A cancellation is not caught here, or each dive still to come would count as
                // unreadable.
                LogManager.Trace($"The dive {summary.diveId} of {_connection.DatabasePath} cannot be read: {ex}", LogManager.LOGLEVEL.ERROR);
                failedIds?.Add(summary.diveId);
            }
        }

        return dives;
    }

    public void Dispose() => _connection.Dispose();

    private DiveLog ReadDive(corvaneDesktop.dive_logs summary, dive_info? info)
    {
        var dive = DiveLogMapping.ToCorvaneDiveLog(summary);
        // One row above the limit is enough for the check below to notice a dive that is too long,
        // without loading the rest. The order matters too: the earliest sample decides the mode.
        dive.DiveLogSamples =
        [
            .. _connection.Query<dive_log_records>($"SELECT * FROM dive_log_records WHERE diveLogId=? ORDER BY currentTime LIMIT {SampleLimit.MostSamples + 1}", summary.diveId)
                .Select(DiveLogMapping.ToDiveLogRecordFromCorvaneDesktop),
        ];
        SampleLimit.Check(dive.DiveLogSamples.Count);
        dive.DiveLogHeader.Mode = dive.DiveLogSamples is [var first, ..]
            ? DiveLogModeUtils.GetBrennicStyleDiveMode(first.CircuitMode, first.CircuitSwitchType)
            : DiveLogModeUtils.MODE_CC_BO_2;
        dive.DiveLogDetails = info is null
            ? DiveLogMapping.ToDiveLogDetails(_connection.Find<dive_details>(summary.diveId), summary)
            : ReadDetails(info, summary, dive);
        dive.FileName = dive.DiveLogDetails.FileName;
        return dive;
    }

    private static DiveLogDetails ReadDetails(dive_info info, dive_logs summary, DiveLog dive)
    {
        // The details come with the number "1", which InjectWithDiveLogInfo keeps because it only
        // fills an empty one. So the real number has to be set after it.
        var details = DiveLogMapping.InjectWithDiveLogInfo(DiveLogMapping.ToDiveLogDetails(info), summary);
        details.DiveNumber.Value = dive.DiveLogHeader.DiveNumber.ToString(CultureInfo.InvariantCulture);
        details.DiveLengthTime = dive.DiveLogFooter.DiveTimeInSeconds.ToString(CultureInfo.InvariantCulture);
        return details;
    }
}
