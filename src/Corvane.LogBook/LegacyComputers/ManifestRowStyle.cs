using System.Globalization;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>How a window writes the dives that are on a dive computer.</summary>
/// <param name="Pattern">Takes the term for the number, the number, the date, the depth and the time.</param>
public sealed record ManifestRowStyle(string Pattern, string NumberTerm)
{
    public static ManifestRowStyle Desktop { get; } = new("{0} {1} {2} {3} ({4})", "dive_details/dive_number");

    public static ManifestRowStyle Phone { get; } = new("{0}{1} {2} {3} ({4})", "dive_list/dive_number_hash");

    /// <param name="diveLogs">The log book's dives of this dive computer.</param>
    public ManifestCheckboxListVo GetRows(IReadOnlyList<ManifestRecord> records, DiveComputer computer, IReadOnlyList<DiveLog> diveLogs)
    {
        var downloaded = DiveManifestDownloadUtil.GetAlreadyDownloadedDivesFromList(records, diveLogs).ToHashSet();
        return new([.. records.Select(record =>
        {
            var start = default(DateTime).FromUnixTimeStamp(record.StartTime);
            record.FileLocation = DiveLogFileNameUtils.GetDiveLogFileName(computer.SerialNumber, computer.Description, (int)record.DiveNumber, start);
            return new ManifestRecordDto(record, Describe(record, start), record.FileLocation, downloaded.Contains(record));
        })]);
    }

    private string Describe(ManifestRecord record, DateTime start) => string.Format(
        CultureInfo.CurrentCulture,
        Pattern,
        LocalizeHelper.Get(NumberTerm),
        record.DiveNumber,
        UnitFormatter.FormatDateString(start, Settings.DateFormat),
        UnitFormatter.FormatDepth((float)record.MaxDepth, (LengthUnits)record.UnitSystem, Settings.LengthUnit, "0.0"),
        UnitFormatter.FriendlyTimeFromSeconds(record.DiveTimeInSeconds));
}
