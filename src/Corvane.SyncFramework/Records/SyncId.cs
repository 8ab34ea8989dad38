using System.Reflection;

namespace Corvane.SyncFramework;

/// <summary>Marks the one member by which the cloud knows a record, and names it there. Without a name it is the member's own.</summary>
[AttributeUsage(AttributeTargets.Property | AttributeTargets.Field)]
public sealed class SyncIdAttribute(string? name = null) : Attribute
{
    public string? Name { get; } = name;
}

public static class SyncId
{
    public static string GetSyncIdName(Type recordType)
    {
        var marked = recordType.GetMembers(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)
            .Where(member => member.IsDefined(typeof(SyncIdAttribute)))
            .ToArray();
        return marked switch
        {
            [] => throw new InvalidOperationException($"No SyncIdAttribute found on {recordType.FullName}"),
            [var member] => member.GetCustomAttribute<SyncIdAttribute>()!.Name is { Length: > 0 } name ? name : member.Name,
            _ => throw new InvalidOperationException($"Multiple SyncIdAttributes found on {recordType.FullName}"),
        };
    }
}
