namespace Corvane.LogBook.DiveSites;

/// <summary>Where the dive sites of an account are kept: in a file of their own beside its log book.</summary>
internal static class DiveSiteDBFactory
{
    public const string DiveSiteDatabaseName = "divesites.db";

    public static string GetUserDiveSiteDBPath(string logBookPath) => Path.Combine(Path.GetDirectoryName(Path.GetFullPath(logBookPath))!, DiveSiteDatabaseName);

    public static IStoreDiveSites CreateUserDiveSiteDB(string path) => new DiveSiteDB(path);
}
