using System.Reflection;

namespace Corvane.Foundation;

/// <summary>
/// What whoever builds the application decides: addresses and keys that the code must not hold. The project file names
/// them; a value comes from the environment or the command line of the build.
/// </summary>
public static class BuildConfiguration
{
    /// <summary>A value that the build left out is missing or empty.</summary>
    public static IReadOnlyDictionary<string, string?> Values { get; set; } = typeof(BuildConfiguration).Assembly
        .GetCustomAttributes<AssemblyMetadataAttribute>().ToDictionary(value => value.Key, value => value.Value);

    public static string Get(string name) => Values.TryGetValue(name, out var value) && !string.IsNullOrEmpty(value)
        ? value
        : throw new InvalidOperationException($"This build was made without {name}.");
}
