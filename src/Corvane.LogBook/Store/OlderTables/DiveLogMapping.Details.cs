using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Store;

internal static partial class DiveLogMapping
{
    private static readonly RowMap<dive_details, DiveLogDetails> Details = new(column =>
        typeof(DiveLogDetails).GetProperty(column)?.PropertyType == typeof(XMLNode) ? $"{column}.{nameof(XMLNode.Value)}" : column);

    /// <summary>The row of the dive's details, which first learn the dive's key and file name.</summary>
    public static dive_details ToDBDetails(DiveLog dive)
    {
        var details = dive.DiveLogDetails;
        if (string.IsNullOrEmpty(details.FileName)) details.FileName = dive.FileName;
        details.DiveID = DiveLogSerialNumberUtil.GetDiveID(dive);
        return ToDBDetails(details);
    }

    public static dive_details ToDBDetails(DiveLogDetails details)
    {
        var row = new dive_details { LastModified = details.Timestamp ?? MachinePorts.Clock.GetUtcNow().UtcDateTime };
        Details.Write(details, row);
        return row;
    }

    /// <summary>The details without the times of their edits.</summary>
    /// <param name="unixStartTimeStamp">The dive's start, for a row that has lost its date.</param>
    public static DiveLogDetails ToDiveLogDetails(dive_details row, uint unixStartTimeStamp = 0)
    {
        var details = new DiveLogDetails(row.DiveId) { Timestamp = row.LastModified };
        Details.Read(row, details);
        details.DiveDate = row.DiveDate > DateTime.MinValue
            ? DateTime.SpecifyKind(row.DiveDate, DateTimeKind.Utc)
            : DateTimeExtensions.FromUnixTime(unixStartTimeStamp);
        return details;
    }

    /// <summary>The details of a dive in the older tables; new ones when it has none.</summary>
    public static DiveLogDetails ToDiveLogDetails(dive_details? row, dive_logs summary)
        => InjectWithDiveLogInfo(row is null ? new(summary.diveId) : ToDiveLogDetails(row, (uint)summary.startTimestamp), summary);

    /// <summary>Gives the details what the dive's summary knows better.</summary>
    public static DiveLogDetails InjectWithDiveLogInfo(DiveLogDetails details, dive_logs summary)
    {
        details.Depth = UnitConverter.ConvertDepth(MaxDepth(summary), summary.imperialUnits, DiveLogHeader.DEPTH_UNITS_METRIC).ToString(CultureInfo.InvariantCulture);
        if (string.IsNullOrEmpty(details.DiveNumber?.Value)) details.DiveNumber = new(summary.number.ToString(CultureInfo.InvariantCulture));
        details.SerialNumber = GetPreferedSerialNumber(summary).ToString("X8", CultureInfo.InvariantCulture);
        return details;
    }
}
