using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>Makes the log of a dive of which only the diver's notes are left. Any real log of the dive takes its place.</summary>
internal static class LogFromNotes
{
    public static log_data Make(DiveLogDetails details)
    {
        var start = details.DiveDate.ToUnixTimeStamp();
        _ = int.TryParse(details.DiveNumber.Value, CultureInfo.InvariantCulture, out var number);
        _ = int.TryParse(details.DiveLengthTime, CultureInfo.InvariantCulture, out var seconds);
        _ = float.TryParse(details.Depth, CultureInfo.InvariantCulture, out var depth);
        _ = uint.TryParse(details.SerialNumber, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var serial);
        var summary = DiveLogMapping.ToDBLogs(new DiveLog
        {
            DiveID = details.DiveID,
            DiveLogHeader = new() { Timestamp = start, DiveNumber = number, ComputerSerialNumber = serial, DepthUnitSystem = DiveLogHeader.DEPTH_UNITS_METRIC },
            DiveLogFooter = new() { Timestamp = start + (uint)seconds, DiveTimeInSeconds = seconds, MaxDiveDepth = depth },
            FinalLog = new(),
        });
        var (row, _) = ImportDiveUtil.ReadRows(summary, [], fileName: null, details, start).Open(start);
        row.log_id = details.DiveID;
        return row;
    }
}
