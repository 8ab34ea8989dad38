/*
 * Turns a property and a function into a GenericAggregator, which reads values from the dives,
 * combines them and formats the result. The property decides how values are read, and for numbers
 * also how the result is written; the GetFunction overloads supply the step in between, so
 * properties and functions of one kind combine freely. Dives without a usable number or place drop
 * out while reading, and if no value is left, GenericAggregator shows its not-applicable text.
 */
using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

#pragma warning disable CS8524 // Without a discard, a switch that lacks a name doesn't compile.

/// <summary>Makes the calculation of a statistic: which value it takes from every dive, and how it combines them.</summary>
internal static class DiveLogAggregatorFactory
{
    public static IDiveLogAggregator GetNumeric(NumericProperty property, NumericFunction function)
    {
        // Read once, so that the depths are converted to the same unit that the result is labelled
        // with, even if the setting changes meanwhile.
        var unit = Settings.LengthUnit;
        return property switch
        {
            NumericProperty.MaxDepth => Make(dive => GetDepth(dive, unit), UnitFormatter.GetFriendlyDepthWithUIStandardsFrom(unit)),
            NumericProperty.DiveLength => Make(dive => ToldValues.Duration(dive) ?? double.NaN, UnitFormatter.FriendlyTimeFromSecondsWithUIStandards),
            NumericProperty.SacRate => Make(GetSacRate, rate => UIStandards.ApplyValueColour($"{rate:0.00} ") + UIStandards.ApplyUnitsColour("PSI/min")),
        };

        // The readers answer NaN for a dive without a value. It must go before the values are
        // combined: depths of 10, NaN and 20 reach the function as 10 and 20.
        GenericAggregator<double> Make(Func<DiveLog, double> getValue, Func<double, string> format)
            => new(dives => [.. dives.Select(getValue).Where(double.IsFinite)], GetFunction(function), format);
    }

    public static IDiveLogAggregator GetText(TextProperty property, TextFunction function)
    {
        // Places are filtered, but dive numbers are not: three dives of which one has no number
        // still give three entries, one of them null.
        return property switch
        {
            TextProperty.Location => Make(dives => GetPlaces(dives, DivePlace.LocationOf)),
            TextProperty.Site => Make(dives => GetPlaces(dives, DivePlace.SiteOf)),
            TextProperty.DiveLogDetailsId => Make(dives => [.. dives.Select(dive => dive.DiveLogDetails.DiveNumber?.Value)]),
        };

        // Takes the beginning before escaping, so that no escape sequence is cut in two, and adds
        // the colour last, so that its markup isn't escaped.
        GenericAggregator<string?> Make(Func<IReadOnlyList<DiveLog>, string?[]> getValues)
            => new(getValues, GetFunction(function), text => UIStandards.ApplyValueColour(DisplayText.Escape(DisplayText.Beginning(text))));
    }

    private static Func<double[], double> GetFunction(NumericFunction function) => function switch
    {
        NumericFunction.Max => StatisticsUtility.GetMax,
        NumericFunction.Min => StatisticsUtility.GetMin,
        NumericFunction.Average => StatisticsUtility.GetAverage,
        NumericFunction.Mode => StatisticsUtility.GetMode,
        NumericFunction.Sum => StatisticsUtility.GetSum,
    };

    private static Func<string?[], string?> GetFunction(TextFunction function) => function switch
    {
        TextFunction.Count => StatisticsUtility.GetCount,
        TextFunction.CountDistinct => StatisticsUtility.GetCountDistinct,
        TextFunction.StringMode => StatisticsUtility.GetStringMode,
    };

    /// <summary>Answers NaN when the dive doesn't tell its depth, or the unit of it.</summary>
    private static double GetDepth(DiveLog dive, SettingDefinitions.LengthUnits unit) => ToldValues.GreatestDepth(dive) is { } depth && DiveLogDepthUtil.IsUnitKnown(dive)
        ? UnitConverter.ConvertDepth(depth, dive.DiveLogHeader.DepthUnitSystem, (int)unit)
        : double.NaN;

    /// <summary>
    /// The rate is stored as text and read by the current culture's number format. Missing or
    /// unreadable text, zero and negative rates all become NaN, which leaves the dive out.
    /// </summary>
    private static double GetSacRate(DiveLog dive)
        => double.TryParse(dive.DiveLogDetails.AverageSAC?.Value, CultureInfo.CurrentCulture, out var rate) && rate > 0 ? rate : double.NaN;

    /// <summary>The places of the dives, leaving out dives without one.</summary>
    private static string?[] GetPlaces(IReadOnlyList<DiveLog> dives, Func<DiveLog, string?> getPlace)
        => [.. dives.Select(getPlace).Where(place => !string.IsNullOrWhiteSpace(place))];
}
