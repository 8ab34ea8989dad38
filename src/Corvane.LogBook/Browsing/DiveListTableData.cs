using Corvane.Dives;

namespace Corvane.LogBook.Browsing;

/// <summary>One dive as a row of the dive table. It holds what rows are ordered by; texts in the diver's units are made when shown.</summary>
public sealed class DiveListTableData
{
    /// <summary>The dive key.</summary>
    public required string Id { get; init; }

    public required DiveLog Dive { get; init; }

    /// <summary>0 when the diver's number for the dive is no whole number.</summary>
    public int DiveNumber { get; init; }

    public DateTime Date { get; init; }

    public string ComputerInfo { get; init; } = "";

    public string DiveType { get; init; } = "";

    public string Location { get; init; } = "";

    /// <summary>Greatest depth in metres; not a number when the log doesn't tell it, or its unit.</summary>
    public float Depth { get; init; }

    /// <summary>None when the log doesn't tell it.</summary>
    public int? DiveLengthSeconds { get; init; }

    /// <summary>Date, depth and duration on two lines.</summary>
    public string DiveSummary
    {
        get
        {
            var depth = float.IsNaN(Depth) ? DiveListColumn.Unknown : UnitFormatter.FormatDepth(Depth, SettingDefinitions.LengthUnits.Metric, Settings.LengthUnit, "0.0");
            var length = DiveLengthSeconds is { } seconds ? UnitFormatter.FriendlyTimeFromSeconds(seconds) : DiveListColumn.Unknown;
            var figures = $"{depth} {length}";
            return $"{UnitFormatter.FormatDateString(Date, Settings.DateFormat)}\n{string.Join(' ', figures.Split(' ').Select(NumberWithUnit.Split))}";
        }
    }
}
