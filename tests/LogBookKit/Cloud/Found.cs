namespace Corvane.TestKit;

/// <summary>One of each class of a kind that the test kit has and that needs nothing to be made.</summary>
internal static class Found
{
    public static IReadOnlyList<T> All<T>() where T : class
        => [.. typeof(Found).Assembly.GetTypes()
            .Where(type => !type.IsAbstract && type.IsAssignableTo(typeof(T)) && type.GetConstructor(Type.EmptyTypes) is not null)
            .Select(type => (T)Activator.CreateInstance(type)!)];
}
