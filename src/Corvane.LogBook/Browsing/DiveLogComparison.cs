using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Browsing;

/// <summary>One comparison of a dive's member with a value. Values are compared as the dive holds them, in its own units.</summary>
internal static class DiveLogComparison
{
    /// <summary>None when there is no such member or value, or when they cannot be compared.</summary>
    public static Func<DiveLog, bool>? Make(string memberPath, FilterTokenKind comparison, FilterToken value)
    {
        if (value.Kind != FilterTokenKind.Value || DiveMembers.Find(memberPath) is not var (type, get)) return null;
        return comparison switch
        {
            FilterTokenKind.Contains => dive => Text(get(dive))?.Contains(value.Text, StringComparison.Ordinal) ?? false,
            _ when value.Number is { } number && ToMemberPrecision(type, number) is { } constant
                => dive => get(dive) is { } member && Holds(comparison, Convert.ToDouble(member, CultureInfo.InvariantCulture).CompareTo(constant)),
            _ when value.Date is { } date && type == typeof(DateTime)
                => dive => get(dive) is DateTime member && Holds(comparison, member.CompareTo(date)),
            FilterTokenKind.EqualTo => dive => get(dive) is string member && member == value.Text,
            _ => null,
        };
    }

    private static string? Text(object? value) => value is IFormattable number ? number.ToString(null, CultureInfo.CurrentCulture) : value?.ToString();

    /// <summary>Whole numbers for whole-number members, single precision for single: 30.1 finds a depth of 30.1.</summary>
    private static double? ToMemberPrecision(Type type, double number) => Type.GetTypeCode(type) switch
    {
        TypeCode.Int64 or TypeCode.Int32 or TypeCode.UInt32 or TypeCode.Byte => Math.Truncate(number),
        TypeCode.Single => (float)number,
        TypeCode.Double => number,
        _ => null,
    };

    private static bool Holds(FilterTokenKind comparison, int order) => comparison switch
    {
        FilterTokenKind.LessThan => order < 0,
        FilterTokenKind.GreaterThan => order > 0,
        _ => order == 0,
    };
}
