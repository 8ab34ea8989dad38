using System.Globalization;
using System.Reflection;
using Corvane.Dives;
using Newtonsoft.Json;

namespace Corvane.LogBook.Store;

/// <summary>The figures from a dive's samples as they are stored with its raw log.</summary>
internal static class LogDataCalculatedSamplesSerializer
{
    /// <summary>A figure that the text lacks is 0, and not "unknown".</summary>
    private static readonly JsonSerializerSettings MissingIsZero = new() { DefaultValueHandling = DefaultValueHandling.Populate };

    private static readonly Dictionary<string, Action<DiveLogInterpretedLogData, double>> Figures = typeof(DiveLogInterpretedLogData).GetProperties()
        .Where(property => !property.IsDefined(typeof(JsonIgnoreAttribute)))
        .ToDictionary(property => property.GetCustomAttribute<JsonPropertyAttribute>()?.PropertyName ?? property.Name, SetterOf);

    public static string SerializeDataToString(DiveLogInterpretedLogData figures) => figures.ToJson();

    /// <summary>None when they have not been worked out yet, or cannot be read.</summary>
    public static DiveLogInterpretedLogData? GetCalculatedSamplesFromLogData(log_data row)
    {
        if (string.IsNullOrEmpty(row.calculated_values_from_samples)) return null;
        if (TryReadWhole(row.calculated_values_from_samples) is { } figures) return figures;
        try
        {
            return JsonConvert.DeserializeObject<DiveLogInterpretedLogData>(row.calculated_values_from_samples, MissingIsZero);
        }
        catch (JsonException ex)
        {
            LogManager.Trace($"LogDataCalculatedSamplesSerializer Deserialization error: {ex}", LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }

    /// <summary>None unless the text has every figure as a plain number, as nearly all have.</summary>
    private static DiveLogInterpretedLogData? TryReadWhole(string json)
    {
        var figures = new DiveLogInterpretedLogData();
        var known = Figures.GetAlternateLookup<ReadOnlySpan<char>>();
        var count = 0;
        return JsonNumbers.TryRead(json, Take) && count == Figures.Count ? figures : null;

        bool Take(ReadOnlySpan<char> name, ReadOnlySpan<char> number)
        {
            if (!known.TryGetValue(name, out var set) || !double.TryParse(number, CultureInfo.InvariantCulture, out var value)) return false;
            set(figures, value);
            count++;
            return true;
        }
    }

    private static Action<DiveLogInterpretedLogData, double> SetterOf(PropertyInfo property)
    {
        if (property.PropertyType == typeof(int))
        {
            var setWhole = property.SetMethod!.CreateDelegate<Action<DiveLogInterpretedLogData, int>>();
            return (figures, value) => setWhole(figures, (int)value);
        }

        var set = property.SetMethod!.CreateDelegate<Action<DiveLogInterpretedLogData, float>>();
        return (figures, value) => set(figures, (float)value);
    }
}
