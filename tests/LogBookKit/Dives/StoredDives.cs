using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.TestKit;

/// <summary>Dives as a log book holds them once their logs are stored.</summary>
public static class StoredDives
{
    public static DiveLog Of(DiveLog recorded)
    {
        var (row, dive) = LogDataCreation.CreateLogData("cv-qnf", NativeLogWriter.Write(recorded), DiveLogFileNameUtils.GetDiveLogFileName(recorded));
        dive.DiveLogDetails = LogDataDiveLogRetrieval.GetDiveLogDetails(row, dive);
        LogDataRecordPatcher.UpdateLogDataToMinVersion(row, dive);
        DiveLogDetailsPatcher.UpdateDiveDetailsToMinVersion(dive);
        return dive;
    }
}
