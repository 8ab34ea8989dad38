using System.Diagnostics.CodeAnalysis;

namespace Corvane.Foundation;

public static class ArrayExtensions
{
    /// <summary>Consecutive slices of the array, the last one shorter.</summary>
    public static IEnumerable<T[]> Batch<T>(this T[] array, int batchSize) => array.Chunk(batchSize);

    public static bool TryGetValue<T>(this IReadOnlyList<T>? list, int index, [MaybeNullWhen(false)] out T value)
    {
        var found = list is not null && index >= 0 && index < list.Count;
        value = found ? list![index] : default;
        return found;
    }

    public static T TryGetValueWithDefault<T>(this IReadOnlyList<T>? list, int index, T defaultValue)
        => list.TryGetValue(index, out var value) ? value : defaultValue;
}
