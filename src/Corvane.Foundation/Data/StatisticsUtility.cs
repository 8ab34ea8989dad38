using System.Globalization;

namespace Corvane.Foundation;

/// <summary>The ways in which dive statistics sum up many values. Texts are compared exactly, and counts are texts too.</summary>
public static class StatisticsUtility
{
    public static double GetMax(double[] values) => values.Max();

    public static double GetMin(double[] values) => values.Min();

    public static double GetAverage(double[] values) => values.Average();

    public static double GetSum(double[] values) => values.Sum();

    public static double GetMode(double[] values) => MostFrequent(values);

    public static string? GetStringMode(string?[] values) => MostFrequent(values);

    public static string GetCount(string?[] values) => values.Length.ToString(CultureInfo.InvariantCulture);

    public static string GetCountDistinct(string?[] values) => values.Distinct().Count().ToString(CultureInfo.InvariantCulture);

    /// <summary>Of several values that are equally frequent, the one that comes first.</summary>
    private static T MostFrequent<T>(T[] values) => values.GroupBy(value => value).OrderByDescending(group => group.Count()).First().Key;
}
