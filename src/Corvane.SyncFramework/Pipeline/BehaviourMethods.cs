using System.Collections.Concurrent;
using System.Reflection;

namespace Corvane.SyncFramework;

/// <summary>The methods of behaviours, found by their marks.</summary>
internal static class BehaviourMethods
{
    private static readonly ConcurrentDictionary<Type, MethodInfo[]> Methods = new();

    /// <summary>The first one that has all of the marks and none of the others.</summary>
    public static MethodInfo? Find(IBehaviour behaviour, IEnumerable<Type> marks, params Type[] others) => Array.Find(
        Methods.GetOrAdd(behaviour.GetType(), InDeclaredOrder),
        method => marks.All(mark => method.IsDefined(mark)) && !method.GetCustomAttributes().Any(mark => others.Contains(mark.GetType())));

    public static async Task Call(this MethodInfo method, IBehaviour behaviour, IContext context, PipeContext messages)
    {
        if (method.Invoke(behaviour, BindingFlags.DoNotWrapExceptions, binder: null, [context, messages], culture: null) is Task task) await task;
    }

    /// <summary>Reflection promises no order, but the tokens of a type's methods are given in theirs. The type comes before its base.</summary>
    private static MethodInfo[] InDeclaredOrder(Type type)
    {
        var methods = new List<MethodInfo>();
        for (var declaring = type; declaring is not null; declaring = declaring.BaseType)
        {
            methods.AddRange(declaring.GetMethods(BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly)
                .Where(method => method.GetCustomAttributes().Any())
                .OrderBy(method => method.MetadataToken));
        }

        return [.. methods];
    }
}
