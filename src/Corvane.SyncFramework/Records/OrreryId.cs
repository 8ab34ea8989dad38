using System.Collections.Concurrent;
using System.Reflection;

namespace Corvane.SyncFramework;

/// <summary>Marks the property of a record type by whose text the framework knows a record.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class OrreryIdAttribute : Attribute;

public static class OrreryId
{
    private static readonly ConcurrentDictionary<Type, PropertyInfo?> Properties = new();

    /// <summary>Empty when the record has none.</summary>
    public static string Value(object record) => PropertyOf(record)?.GetValue(record) as string ?? "";

    public static void SetValue(object record, string value) => PropertyOf(record)?.SetValue(record, value);

    private static PropertyInfo? PropertyOf(object record)
        => Properties.GetOrAdd(record.GetType(), type => Array.Find(type.GetProperties(), property => property.IsDefined(typeof(OrreryIdAttribute))));
}
