using System.Reflection;

namespace Corvane.SyncFramework;

/// <summary>The name under which records of a type are synced, where it isn't the type's own.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class SyncClassAttribute(string? name) : Attribute
{
    public string? Name { get; } = name;
}

public static class SyncClass
{
    public static string GetSyncClassName(Type recordType) => recordType.GetCustomAttribute<SyncClassAttribute>()?.Name ?? recordType.Name;
}
