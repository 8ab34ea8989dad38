namespace Corvane.TestKit;

/// <summary>One of each class of a kind that the test kit has.</summary>
internal static class Found
{
    public static IReadOnlyList<T> All<T>() where T : class
        => [.. typeof(Found).Assembly.GetTypes().Where(type => !type.IsAbstract && type.IsAssignableTo(typeof(T))).Select(type => (T)Activator.CreateInstance(type)!)];
}
