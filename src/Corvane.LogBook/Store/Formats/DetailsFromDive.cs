using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>What the dive computer knows of a dive's details.</summary>
internal static class DetailsFromDive
{
    public static DiveLogDetails Make(log_data row, DiveLog dive)
    {
        var details = new DiveLogDetails(row.log_id)
        {
            FileName = row.file_name ?? "",
            Timestamp = MachinePorts.Clock.GetUtcNow().UtcDateTime.RemoveMs(),
        };
        Fill(details, dive);
        return details;
    }

    public static void Fill(DiveLogDetails details, DiveLog dive)
    {
        var (header, footer) = (dive.DiveLogHeader, dive.DiveLogFooter);
        details.DiveDate = DateTimeExtensions.FromUnixTime(header.Timestamp);
        details.Depth = DiveLogDepthUtil.IsUnitKnown(dive)
            ? UnitConverter.ConvertDepth(footer.MaxDiveDepth, header.DepthUnitSystem, DiveLogHeader.DEPTH_UNITS_METRIC).ToString(CultureInfo.InvariantCulture)
            : "";
        details.DiveNumber = new(header.DiveNumber.ToString(CultureInfo.InvariantCulture));
        details.SerialNumber = DiveLogSerialNumberUtil.GetSerialNumberToHex(dive);
        details.DiveLengthTime = footer.DiveTimeInSeconds.ToString(CultureInfo.InvariantCulture);
    }
}
