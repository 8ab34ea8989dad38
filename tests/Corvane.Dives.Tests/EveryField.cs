using System.Collections;
using System.Reflection;

namespace Corvane.Dives.Tests;

/// <summary>Objects in which each field has a value of its own, so that a field read from a wrong place shows.</summary>
internal static class EveryField
{
    /// <summary>The fields of which a log keeps two bytes and more; all others must fit into one.</summary>
    private static readonly HashSet<string> Wide =
    [
        .. """
           DiveNumber SurfaceTime CnsPercent SurfacePressure DiveAutoIncValue EndDiveDelay Salinity GasState SampleRateMs
           Sensor1CalibrationValue Sensor2CalibrationValue Sensor3CalibrationValue Co2TempCurrentRct Co2TempCurrentRst
           Co2TempMinimumRct Co2TempMinimumRctDiveMinutes Co2TempMinimumRst Co2TempMinimumRstDiveMinutes Co2TempWeight
           BatteryWarningLevel BatteryCriticalLevel AI_T1_TankSize AI_T1_MaxPressure AI_T1_ReservePressure AI_T2_TankSize
           AI_T2_MaxPressure AI_T2_ReservePressure AI_T3_MaxPressure AI_T3_ReservePressure AI_T4_MaxPressure
           AI_T4_ReservePressure SideMountSwitchPressure TotalStackTimeInSeconds RemainingStackTimeInSeconds
           TotalOnTimeInSeconds TimeAlertValueInMinutes LowNdlAlertValueInMinutes AveloTidalVolume AveloUserBuoyancyOffset
           AveloDiveAverageRMV LastGnssUpdateTimestamp TimeZoneOffsetInMinutes AverageDiveDepth
           """.Split((char[])[' ', '\n'], StringSplitOptions.RemoveEmptyEntries),
    ];

    /// <param name="target">A new object.</param>
    /// <param name="flags">Whether the even flags are set, or the odd ones.</param>
    public static T Fill<T>(T target, bool flags)
        where T : notnull
    {
        var number = 0;
        foreach (var property in Fields<T>())
        {
            number++;
            property.SetValue(target, property.PropertyType.Name switch
            {
                nameof(Boolean) => number % 2 == 0 == flags,
                nameof(Int32) when Wide.Contains(property.Name) => 1_000 + number,
                nameof(Int32) => number,
                nameof(UInt32) => (uint)number % 90 + 10,
                nameof(Int64) => 4_278_190_081 + number,
                nameof(Single) => 1f + number % 20,
                nameof(Double) when property.Name.Contains("PPO2") => (1 + number) / 100.0,
                nameof(Double) => 1.0 + number,
                nameof(String) when property.Name.EndsWith("SerialNumber") => $"A1B2{number:X2}",
                _ => $"T{(char)('A' + number % 26)}",
            });
        }

        return target;
    }

    /// <summary>Names of the fields that were not read. One read wrongly comes with its value.</summary>
    public static IEnumerable<string> Missing<T>(T described, T read)
        where T : notnull, new()
    {
        var untouched = new T();
        foreach (var field in Fields<T>())
        {
            var (expected, actual) = (field.GetValue(described), field.GetValue(read));
            if (Equals(expected, actual)) continue;
            yield return Equals(actual, field.GetValue(untouched)) ? field.Name : $"{field.Name} = {actual} in place of {expected}";
        }
    }

    /// <summary>Names of the fields that were read as described.</summary>
    public static IEnumerable<string> Read<T>(T described, T read)
        where T : notnull, new()
    {
        var missing = Missing(described, read).ToHashSet();
        var untouched = new T();
        return missing.Where(name => name.Contains('=')).Concat(Fields<T>()
            .Where(field => !missing.Contains(field.Name) && !Equals(field.GetValue(described), field.GetValue(untouched)))
            .Select(field => field.Name));
    }

    private static IEnumerable<PropertyInfo> Fields<T>() => typeof(T).GetProperties()
        .Where(property => property.CanWrite && (property.PropertyType == typeof(string) || !property.PropertyType.IsAssignableTo(typeof(IEnumerable))));
}
