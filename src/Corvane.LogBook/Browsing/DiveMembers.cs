using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Reflection;
using Corvane.Dives;

namespace Corvane.LogBook.Browsing;

/// <summary>Finds a value of a dive by its path, "DiveLogFooter.MaxDiveDepth", in any letter case.</summary>
internal static class DiveMembers
{
    private static readonly ConcurrentDictionary<Type, Dictionary<string, Member>> Known = new();

    /// <summary>Members in which 0 stands for "unknown". A dive without a depth is no shallow one.</summary>
    private static readonly Dictionary<string, Func<DiveLog, object?>> Told = new(StringComparer.OrdinalIgnoreCase)
    {
        ["DiveLogFooter.MaxDiveDepth"] = dive => ToldValues.GreatestDepth(dive),
        ["DiveLogFooter.DiveTimeInSeconds"] = dive => ToldValues.Duration(dive),
        ["DiveLogHeader.CnsPercent"] = dive => new ToldValues(dive, []).StartCns,
        ["DiveLogFooter.CnsPercent"] = dive => new ToldValues(dive, []).EndCns,
        ["InterpretedLogData.PeakEndGF99"] = dive => ToldValues.EndGradientFactor(dive),
    };

    /// <summary>None when the path names no member. The getter gives none where a step of the path is missing, or the dive doesn't tell the value.</summary>
    public static (Type Type, Func<DiveLog, object?> Get)? Find(string path)
    {
        var type = typeof(DiveLog);
        var steps = new List<Func<object, object?>>();
        foreach (var name in path.Split('.'))
        {
            if (!Known.GetOrAdd(type, MembersOf).TryGetValue(name, out var member)) return null;
            steps.Add(member.Get);
            type = member.Type;
        }

        return (type, Told.GetValueOrDefault(path) ?? (dive =>
        {
            object? value = dive;
            foreach (var step in steps)
            {
                if (value is null) return null;
                value = step(value);
            }

            return value;
        }));
    }

    /// <summary>Whether a path may go on from here, as it may from "DiveLogFooter.Max".</summary>
    public static bool IsBegun(string path)
    {
        var end = path.LastIndexOf('.');
        var type = end < 0 ? typeof(DiveLog) : Find(path[..end])?.Type;
        return type is not null && Known.GetOrAdd(type, MembersOf).Keys.Any(name => name.StartsWith(path[(end + 1)..], StringComparison.OrdinalIgnoreCase));
    }

    private static Dictionary<string, Member> MembersOf(Type type)
    {
        var members = new Dictionary<string, Member>(StringComparer.OrdinalIgnoreCase);
        foreach (var property in type.GetProperties(BindingFlags.Public | BindingFlags.Instance))
        {
            if (property.GetIndexParameters().Length > 0) continue;
            var owner = Expression.Parameter(typeof(object));
            var value = Expression.Convert(Expression.Property(Expression.Convert(owner, type), property), typeof(object));
            members.TryAdd(property.Name, new Member(property.PropertyType, Expression.Lambda<Func<object, object?>>(value, owner).Compile()));
        }

        return members;
    }

    private sealed record Member(Type Type, Func<object, object?> Get);
}
