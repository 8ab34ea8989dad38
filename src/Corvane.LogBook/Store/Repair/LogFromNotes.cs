using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>What the notes about a dive tell of it when its log is lost. Any real log of the dive takes the place of one that is made here.</summary>
internal static class LogFromNotes
{
    /// <summary>A log that says no more than the notes do.</summary>
    public static log_data Make(DiveLogDetails details)
    {
        var dive = MakeDive(details);
        var (row, _) = ImportDiveUtil.ReadRows(DiveLogMapping.ToDBLogs(dive), [], fileName: null, details, dive.DiveLogHeader.Timestamp).Open(dive.DiveLogHeader.Timestamp);
        row.log_id = details.DiveID;
        return row;
    }

    public static DiveLog MakeDive(DiveLogDetails details)
    {
        var start = details.DiveDate.ToUnixTimeStamp();
        _ = int.TryParse(details.DiveNumber.Value, CultureInfo.InvariantCulture, out var number);
        _ = int.TryParse(details.DiveLengthTime, CultureInfo.InvariantCulture, out var seconds);
        _ = float.TryParse(details.Depth, CultureInfo.InvariantCulture, out var depth);
        _ = uint.TryParse(details.SerialNumber, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var serial);
        return new()
        {
            DiveID = details.DiveID,
            DiveLogHeader = new() { Timestamp = start, DiveNumber = number, ComputerSerialNumber = serial, DepthUnitSystem = DiveLogHeader.DEPTH_UNITS_METRIC },
            DiveLogFooter = new() { Timestamp = start + (uint)seconds, DiveTimeInSeconds = seconds, MaxDiveDepth = depth },
            FinalLog = new(),
        };
    }
}
