using System.Globalization;

namespace Corvane.Dives;

/// <summary>Finds values that a dive can hold in several places.</summary>
public static class DiveLogMetaDataResolver
{
    public static int GetLogVersion(DiveLog diveLog) => diveLog switch
    {
        { DiveLogHeader.LogVersion: not 0 and var version } => version,
        { DiveLogFooter.LogVersion: not 0 and var version } => version,
        _ => diveLog.FinalLog.LogVersion,
    };

    /// <summary>The number that the diver gave the dive, else the dive computer's. Empty when there is none, which older installations write as 0.</summary>
    public static string GetDiveNumber(DiveLog diveLog)
    {
        var number = diveLog.DiveLogDetails?.DiveNumber?.Value is { Length: > 0 } given ? given : diveLog.DiveLogHeader.DiveNumber.ToString(CultureInfo.InvariantCulture);
        return number == "0" ? "" : number;
    }

    /// <summary>What a title or a question calls the dive: its number or, without one, its start.</summary>
    /// <param name="mark">Put before the number, such as "#".</param>
    public static string GetDiveName(DiveLog diveLog, string mark = "") => GetDiveNumber(diveLog) is { Length: > 0 } number
        ? mark + DisplayText.Beginning(number)
        : UnitFormatter.FormatDateTimeString(diveLog.DiveLogDetails.DiveDate, Settings.TimeFormat, Settings.DateFormat);

    /// <summary>The dive number by which lists are sorted; 0 where a diver has written something like "12b".</summary>
    public static int GetNumericDiveNumber(DiveLog diveLog) => GetDiveNumber(diveLog).IntTryParseOrDefault(0);

    /// <summary>When the dive ended, on the clock of its start in the details. A log that was cut off has only a dive time.</summary>
    public static DateTime GetEnd(DiveLog diveLog)
    {
        var (header, footer) = (diveLog.DiveLogHeader, diveLog.DiveLogFooter);
        return diveLog.DiveLogDetails.DiveDate.AddSeconds(footer.Timestamp >= header.Timestamp ? footer.Timestamp - header.Timestamp : footer.DiveTimeInSeconds);
    }

    /// <summary>Fills in a dive time that is missing, and turns one into seconds that older installations stored in minutes.</summary>
    public static DiveLog EnsureDiveTimeIsInSeconds(DiveLog diveLog)
    {
        var (header, footer) = (diveLog.DiveLogHeader, diveLog.DiveLogFooter);
        var seconds = header.Timestamp != 0 && footer.Timestamp != 0
            ? (int)(footer.Timestamp - header.Timestamp)
            : int.TryParse(diveLog.DiveLogDetails?.DiveLengthTime, CultureInfo.InvariantCulture, out var noted) ? noted : 0;

        if (footer.DiveTimeInSeconds == 0) footer.DiveTimeInSeconds = Math.Max(seconds, 0);
        else if (seconds >= footer.DiveTimeInSeconds * 50L) footer.DiveTimeInSeconds *= 60;
        return diveLog;
    }
}
