using System.Reflection;

namespace Corvane.SyncFramework;

/// <summary>The name under which a member is synced, where it isn't the member's own.</summary>
[AttributeUsage(AttributeTargets.Property | AttributeTargets.Field)]
public sealed class SyncPropertyAttribute(string? name) : Attribute
{
    public string? Name { get; } = name;
}

public static class SyncProperty
{
    public static string GetSyncPropertyName(MemberInfo member) => member.GetCustomAttribute<SyncPropertyAttribute>()?.Name ?? member.Name;
}
