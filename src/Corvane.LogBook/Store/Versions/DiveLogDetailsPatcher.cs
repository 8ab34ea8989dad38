using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>Brings a dive's details to the present version, in which they hold the gases and tanks that its samples tell of.</summary>
internal static class DiveLogDetailsPatcher
{
    public const uint CurrentDataVersion = 3;

    public static bool DetailsRequireUpdating(DiveLogDetails details) => details.DataVersion < CurrentDataVersion;

    /// <summary>Answers whether the dive's details have changed, and then have to be written.</summary>
    public static bool UpdateDiveDetailsToMinVersion(DiveLog dive)
    {
        if (!DetailsRequireUpdating(dive.DiveLogDetails)) return false;
        DiveLogDetailsFromSamplesCacher.AssembleTankData(dive, dive.DiveLogSamples.Count > 0 ? dive.DiveLogSamples : [new()]);
        dive.DiveLogDetails.DataVersion = CurrentDataVersion;
        return true;
    }
}
