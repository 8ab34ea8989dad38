/*
 * Walks two versions of an object side by side and notes each simple value that differs under its
 * path. Compare calls itself for the elements of sequences and the properties of other objects,
 * extending the path at each step. The notes and the set of visited objects belong to one call,
 * while the property lists are cached per type for all calls.
 */
using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using Newtonsoft.Json;

namespace Corvane.SyncFramework;

/// <summary>Finds what is new in a later version of an object: "Name", "location.lat", "tags[1]".</summary>
public static class ObjectDiffer
{
    private static readonly ConcurrentDictionary<Type, (string Name, PropertyInfo Property)[]> Properties = new();

    /// <summary>The changed values by their paths. What is gone has no value.</summary>
    /// <param name="left">The earlier version. Without one, what differs from a new object is found.</param>
    public static OrderedDictionary<string, object?> GetDifferences(object? left, object right)
    {
        var differences = new OrderedDictionary<string, object?>();
        var visited = new HashSet<object>(ReferenceEqualityComparer.Instance);
        Compare(left ?? CreateNew(right.GetType()), right, "");
        return differences;

        void Compare(object? former, object? present, string path)
        {
            // Field times are bookkeeping of the sync and are never reported as changes.
            if ((former ?? present) is null or TimestampsDelta || present is TimestampsDelta) return;
            if (present is null || IsSimple(present.GetType()))
            {
                if (!Equals(former, present)) differences[path] = present;
            }
            else if (!visited.Add(present))
            {
                // Visited objects are known by reference, which ends cycles. An object reached by
                // two paths is compared under the first only.
                return;
            }
            else if (present is IEnumerable elements)
            {
                // Elements are paired by index, and the shorter list is filled up with null. From
                // [a, b] to [a], "tags[1]" is noted as null; from [a] to [x, a], both "tags[0]"
                // and "tags[1]" are noted.
                var (before, now) = ((former as IEnumerable)?.Cast<object?>().ToList() ?? [], elements.Cast<object?>().ToList());
                for (var i = 0; i < Math.Max(before.Count, now.Count); i++) Compare(before.ElementAtOrDefault(i), now.ElementAtOrDefault(i), $"{path}[{i}]");
            }
            else
            {
                // A nested object with no former version has its members compared with null, so
                // even a 0 is noted. At the root a new object is the measure, and a 0 that is the
                // default is not.
                foreach (var (name, property) in Properties.GetOrAdd(present.GetType(), FindProperties))
                    Compare(former is null ? null : property.GetValue(former), property.GetValue(present), path.Length == 0 ? name : $"{path}.{name}");
            }
        }
    }

    /// <summary>
    /// Types that are neither simple nor arrays need a parameterless constructor, or this throws.
    /// </summary>
    private static object? CreateNew(Type type) => IsSimple(type) ? null : type.IsArray ? Array.CreateInstance(type.GetElementType()!, 0) : Activator.CreateInstance(type);

    /// <summary>
    /// The name in SyncProperty wins over the one in JsonProperty, and the property's own name
    /// comes last.
    /// </summary>
    private static (string Name, PropertyInfo Property)[] FindProperties(Type type) =>
    [
        .. from property in type.GetProperties(BindingFlags.Public | BindingFlags.Instance)
           where property.GetIndexParameters().Length == 0 && !property.IsDefined(typeof(SyncIgnoreAttribute))
           let name = property.GetCustomAttribute<SyncPropertyAttribute>()?.Name ?? property.GetCustomAttribute<JsonPropertyAttribute>()?.PropertyName
           select (name ?? property.Name, property),
    ];

    private static bool IsSimple(Type type) => type.IsPrimitive || type.IsEnum || type == typeof(string) || type == typeof(decimal) || type == typeof(DateTime)
        || type == typeof(DateTimeOffset) || type == typeof(TimeSpan) || type == typeof(Guid);
}
