using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>Repairs details that have lost what the dive computer recorded. Their date gives them away: it is in 1970, where Unix time begins.</summary>
internal static class DetailsFixer
{
    /// <summary>Answers the dives whose details have changed, and then have to be written.</summary>
    public static List<DiveLog> FixBrokenDetails(IEnumerable<DiveLog> dives, int yearToFix)
        => [.. dives.Where(dive => FixLostDiveComputerSettings(dive, yearToFix))];

    public static bool FixLostDiveComputerSettings(DiveLog dive, int yearToFix)
    {
        // If the dive computer itself recorded that year, there is no better date.
        if (dive.DiveLogDetails?.DiveDate.Year != yearToFix || DateTimeExtensions.FromUnixTime(dive.DiveLogHeader.Timestamp).Year == yearToFix) return false;
        LogManager.Trace($"[{dive.DiveID}] Fixing broken dive computer settings", LogManager.LOGLEVEL.GENERAL);
        DetailsFromDive.Fill(dive.DiveLogDetails, dive);
        dive.DiveLogDetails.DateAndTime.Value = dive.DiveLogDetails.DiveDate.ToString("o", CultureInfo.InvariantCulture);
        return true;
    }
}
