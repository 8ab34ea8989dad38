/*
 * Climbs from the tests' output folder to the nearest one holding Corvane.slnx, once; if there is
 * none, whoever reads Root gets a TypeInitializationException around the one thrown here.
 */
namespace Corvane.TestKit;

/// <summary>The project's own files, for tests that read them.</summary>
public static class Checkout
{
    public static string Root { get; } = FindRoot();

    private static string FindRoot()
    {
        var folder = new DirectoryInfo(AppContext.BaseDirectory);
        while (folder is not null && !File.Exists(Path.Combine(folder.FullName, "Corvane.slnx"))) folder = folder.Parent;
        return folder?.FullName ?? throw new DirectoryNotFoundException("The tests run outside their checkout.");
    }
}
