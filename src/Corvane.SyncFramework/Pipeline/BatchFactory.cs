using System.Collections;
using System.Reflection;

namespace Corvane.SyncFramework;

/// <summary>
/// Cuts the context of an operation into batches and puts them together again. Its lists are cut, all at the same positions; whatever
/// else it holds is shared by the batches. Properties that cannot be set stay out.
/// </summary>
public static class BatchFactory
{
    /// <summary>None when the context has nothing that could be cut.</summary>
    /// <param name="batchSize">The longest list decides how many batches of this size there are.</param>
    public static IReadOnlyList<IContext> CreateBatches(IContext context, int batchSize)
    {
        var longest = PropertiesOf(context)
            .Where(IsCut)
            .Max(property => ((IEnumerable?)property.GetValue(context))?.Cast<object?>().Count()) ?? 0;
        if (longest == 0) return [];
        ArgumentOutOfRangeException.ThrowIfLessThan(batchSize, 1);
        return [.. Enumerable.Range(0, (int)Math.Ceiling(longest / (double)batchSize)).Select(number => CreateBatch(context, number * batchSize, batchSize))];
    }

    /// <summary>A single batch takes the place of the context. Several are gathered in it, one after the other.</summary>
    public static IContext Merge(IContext context, IReadOnlyList<IContext> batches)
    {
        if (batches.Count == 1) return batches[0];
        foreach (var property in PropertiesOf(context).Where(IsCut))
        {
            var parts = batches.Select(property.GetValue).OfType<IEnumerable>().ToArray();
            if (parts.Length > 0) property.SetValue(context, Collect(property.PropertyType, parts.SelectMany(part => part.Cast<object?>())));
        }

        return context;
    }

    private static IContext CreateBatch(IContext context, int start, int size)
    {
        var batch = (IContext)Activator.CreateInstance(context.GetType())!;
        foreach (var property in PropertiesOf(context))
        {
            var value = property.GetValue(context);
            property.SetValue(batch, value is IEnumerable items && IsCut(property) ? Collect(property.PropertyType, items.Cast<object?>().Skip(start).Take(size)) : value);
        }

        return batch;
    }

    private static IEnumerable<PropertyInfo> PropertiesOf(IContext context) => context.GetType()
        .GetProperties(BindingFlags.Public | BindingFlags.Instance)
        .Where(property => property.CanWrite && !property.IsDefined(typeof(BatchIgnoreAttribute)));

    /// <summary>Lists are cut into batches. Dictionaries are not, because each batch needs all of them.</summary>
    private static bool IsCut(PropertyInfo property)
        => property.PropertyType.IsAssignableTo(typeof(IEnumerable)) && !property.PropertyType.IsAssignableTo(typeof(IDictionary)) && property.PropertyType != typeof(string);

    /// <summary>A new collection of the type.</summary>
    private static object Collect(Type type, IEnumerable<object?> items)
    {
        var elementType = type.GetInterfaces().Append(type).FirstOrDefault(contract => contract.IsGenericType && contract.GetGenericTypeDefinition() == typeof(IEnumerable<>))
            ?.GenericTypeArguments[0] ?? typeof(object);
        return typeof(BatchFactory).GetMethod(nameof(CollectAs), BindingFlags.NonPublic | BindingFlags.Static)!
            .MakeGenericMethod(elementType)
            .Invoke(null, BindingFlags.DoNotWrapExceptions, binder: null, [type, items], culture: null)!;
    }

    private static object CollectAs<T>(Type type, IEnumerable<object?> items)
    {
        List<T> list = [.. items.Cast<T>()];
        if (type.IsInstanceOfType(list)) return list;
        if (type.IsArray) return list.ToArray();
        var collection = Activator.CreateInstance(type) as ICollection<T> ?? throw new NotSupportedException($"Cannot add items to collection type {type}.");
        list.ForEach(collection.Add);
        return collection;
    }
}
