namespace Corvane.Foundation;

/// <summary>The page that tells what is new in a version.</summary>
public static class WhatsNewLink
{
    public static Task OpenLinkCurrentVersion() => OpenLink(CVCVersion.Version);

    /// <summary>Opens the page with the version's news, which then count as read.</summary>
    public static async Task OpenLink(string version)
    {
        if (!await ApplicationDialogues.OpenPage(UrlSource.ReleaseNotesLinkVersion.Replace("{0}", version, StringComparison.Ordinal))) return;
        try
        {
            CVCVersion.LastUserInfoExaminedVersion = version;
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"The news of {version} will be shown again: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }
}
