using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>What can be taken from the dives for a statistic, and what can be made of it.</summary>
internal static class DiveLogAggregatorFactory
{
    private static readonly Dictionary<string, Func<double[], double>> NumericFunctions = new()
    {
        ["Max"] = StatisticsUtility.GetMax,
        ["Min"] = StatisticsUtility.GetMin,
        ["Average"] = StatisticsUtility.GetAverage,
        ["Mode"] = StatisticsUtility.GetMode,
        ["Sum"] = StatisticsUtility.GetSum,
    };

    private static readonly Dictionary<string, Func<string?[], string?>> TextFunctions = new()
    {
        ["Count"] = StatisticsUtility.GetCount,
        ["CountDistinct"] = StatisticsUtility.GetCountDistinct,
        ["StringMode"] = StatisticsUtility.GetStringMode,
    };

    public static IDiveLogAggregator GetAggregatorFrom(AggregateModel aggregate) => aggregate.PropertyType switch
    {
        "Numeric" when NumericFunctions.TryGetValue(aggregate.AggregateFunctionName, out var function) => GetNumeric(aggregate.PropertyName, function),
        "String" when TextFunctions.TryGetValue(aggregate.AggregateFunctionName, out var function) => GetText(aggregate.PropertyName, function),
        _ => new DefaultAggregator(),
    };

    private static IDiveLogAggregator GetNumeric(string property, Func<double[], double> function)
    {
        var unit = Settings.LengthUnit;
        return property switch
        {
            "MaxDepth" => Make(dive => GetDepth(dive, unit), UnitFormatter.GetFriendlyDepthWithUIStandardsFrom(unit)),
            "DiveLength" => Make(dive => dive.DiveLogFooter.DiveTimeInSeconds, UnitFormatter.FriendlyTimeFromSecondsWithUIStandards),
            "SacRate" => Make(GetSacRate, rate => UIStandards.ApplyValueColour($"{rate:0.00} ") + UIStandards.ApplyUnitsColour("PSI/min")),
            _ => new DefaultAggregator(),
        };

        GenericAggregator<double> Make(Func<DiveLog, double> getValue, Func<double, string> format)
            => new(dives => [.. dives.Select(getValue).Where(double.IsFinite)], function, format);
    }

    private static IDiveLogAggregator GetText(string property, Func<string?[], string?> function)
    {
        return property switch
        {
            "Location" => Make(dives => GetPlaces(dives, DivePlace.LocationOf)),
            "Site" => Make(dives => GetPlaces(dives, DivePlace.SiteOf)),
            "DiveLogDetailsId" => Make(dives => [.. dives.Select(dive => dive.DiveLogDetails.DiveNumber?.Value)]),
            _ => new DefaultAggregator(),
        };

        GenericAggregator<string?> Make(Func<IReadOnlyList<DiveLog>, string?[]> getValues)
            => new(getValues, function, text => UIStandards.ApplyValueColour(DisplayText.Escape(DisplayText.Beginning(text))));
    }

    /// <summary>Not a number when the log doesn't tell its unit.</summary>
    private static double GetDepth(DiveLog dive, SettingDefinitions.LengthUnits unit) => DiveLogDepthUtil.IsUnitKnown(dive)
        ? UnitConverter.ConvertDepth(dive.DiveLogFooter.MaxDiveDepth, dive.DiveLogHeader.DepthUnitSystem, (int)unit)
        : double.NaN;

    private static double GetSacRate(DiveLog dive)
        => double.TryParse(dive.DiveLogDetails.AverageSAC?.Value, CultureInfo.CurrentCulture, out var rate) && rate > 0 ? rate : double.NaN;

    /// <summary>A dive without a place says nothing about places.</summary>
    private static string?[] GetPlaces(IReadOnlyList<DiveLog> dives, Func<DiveLog, string?> getPlace)
        => [.. dives.Select(getPlace).Where(place => !string.IsNullOrWhiteSpace(place))];
}
