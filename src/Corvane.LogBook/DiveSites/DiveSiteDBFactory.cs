namespace Corvane.LogBook.DiveSites;

/// <summary>Where places are kept: the dive sites of an account in a file of their own beside its log book, the rest in one folder for all.</summary>
internal static class DiveSiteDBFactory
{
    public const string DiveSiteDatabaseName = "divesites.db";

    public static string GetUserDiveSiteDBPath(string logBookPath) => Path.Combine(Path.GetDirectoryName(Path.GetFullPath(logBookPath))!, DiveSiteDatabaseName);

    public static string GetLocationDataPath() => Path.Combine(PersistentData.Folder, "Location");
}
