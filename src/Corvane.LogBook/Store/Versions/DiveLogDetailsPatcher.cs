using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>Brings a dive's details to the present version, in which they hold the gases and tanks that its samples tell of.</summary>
internal static class DiveLogDetailsPatcher
{
    /// <param name="format">Of the dive's raw log.</param>
    public static bool DetailsRequireUpdating(DiveLogDetails details, string? format) => details.DataVersion < StoredDivePatcher.CurrentVersion(format);

    /// <summary>Answers whether the dive's details have changed, and then have to be written.</summary>
    public static bool UpdateDiveDetailsToMinVersion(DiveLog dive)
    {
        var format = dive.InterpretedLogData.DiveLogDataFormat;
        if (!DetailsRequireUpdating(dive.DiveLogDetails, format)) return false;
        DiveLogDetailsFromSamplesCacher.AssembleTankData(dive, dive.DiveLogSamples);
        dive.DiveLogDetails.DataVersion = StoredDivePatcher.CurrentVersion(format);
        return true;
    }
}
