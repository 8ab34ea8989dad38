using System.Runtime.InteropServices;
using System.Xml;
using System.Xml.Linq;

namespace Corvane.LogBook.Cloud;

/// <summary>Looks in the maker's list for a newer version of the application, and offers it.</summary>
/// <remarks>
/// <code>
/// Installer NAME="exe"     one installer: "exe" for Windows, "dmg" for macOS
///   version                two to four numbers
///   description            what the diver reads
///   url, releasenotes
/// </code>
/// For the main thread.
/// </remarks>
public sealed class CloudUpdateManager(CloudDeployment deployment, string runningVersion, OSPlatform system)
{
    private const int LongestList = 1 << 20;

    private XDocument? _appUpdateDocument;

    public CloudUpdateManager(CloudDeployment deployment)
        : this(deployment, CVCVersion.Version, OperatingSystem.IsWindows() ? OSPlatform.Windows : OperatingSystem.IsMacOS() ? OSPlatform.OSX : OSPlatform.Linux)
    {
    }

    private Version RunningVersion
    {
        get
        {
            var numbers = runningVersion.Split('-')[0];
            return Version.TryParse(numbers.Contains('.', StringComparison.Ordinal) ? numbers : $"0.0.{(numbers.Length == 0 ? "0" : numbers)}", out var version) ? version : new(0, 0, 0);
        }
    }

    private bool IsWindowsPlatform => system == OSPlatform.Windows;

    /// <summary>Says something only when there is a newer version.</summary>
    public async Task InitCheck()
    {
        if (await RefreshLatestListedAppVersion()) await UpdateCorvaneCloudApplication(isAskedFor: false);
    }

    /// <summary>The diver has asked for it, and reads how it ended.</summary>
    public async Task CheckForUpdate()
    {
        if (await RefreshLatestListedAppVersion()) await UpdateCorvaneCloudApplication(isAskedFor: true);
        else await ShowFailure("updates/check_failed");
    }

    /// <summary>The installers for this system, in the order of the list.</summary>
    internal IReadOnlyList<CloudAppUpdateInformation> GetLatestApplicationVersion()
    {
        var kind = IsWindowsPlatform ? "exe" : "dmg";
        return
        [
            .. from installer in _appUpdateDocument?.Descendants("Installer") ?? []
               where installer.Attribute("NAME")?.Value == kind
               select new CloudAppUpdateInformation(
                   Version.TryParse(installer.Element("version")?.Value, out var version) ? version : null,
                   installer.Element("description")?.Value ?? "",
                   ReadAddress(installer.Element("url")),
                   ReadAddress(installer.Element("releasenotes"))),
        ];
    }

    private static Uri? ReadAddress(XElement? element) => Uri.TryCreate(element?.Value.Trim(), UriKind.Absolute, out var address) ? address : null;

    private static Task<AlertAnswer> ShowFailure(string text) => MachinePorts.Dialogs.Show(new Alert(text, "common/update_failed", AlertIcon.Error, "common/ok"));

    /// <summary>Whether the list was read just now. One that cannot be read leaves the one that was read before.</summary>
    private async Task<bool> RefreshLatestListedAppVersion()
    {
        try
        {
            var list = await Web.Fetch(new(deployment.Downloads, "liveupdates/CloudUpdate.xml"), LongestList, longest: CloudRequest.LongestSilenceForDiver);
            using var reader = XmlReader.Create(new MemoryStream(list), new() { DtdProcessing = DtdProcessing.Prohibit });
            var document = XDocument.Load(reader);
            // A hotel's login page may be sound XML.
            if ("html".Equals(document.Root!.Name.LocalName, StringComparison.OrdinalIgnoreCase)) throw new XmlException("A web page came in place of the list.");
            _appUpdateDocument = document;
            return true;
        }
        catch (Exception ex) when (ex is HttpRequestException or IOException or TimeoutException)
        {
            LogManager.Trace("There was an error downloading the XML file in CloudUpdateManager: " + ex.Message, LogManager.LOGLEVEL.ERROR);
            return false;
        }
        catch (XmlException ex)
        {
            LogManager.Trace("There was an error downloading the XML file in CloudUpdateManager: " + ex, LogManager.LOGLEVEL.ERROR);
        }

        if (_appUpdateDocument is null) LogManager.Trace("There was an error retrieving the latest update", LogManager.LOGLEVEL.ERROR);
        return false;
    }

    private async Task UpdateCorvaneCloudApplication(bool isAskedFor)
    {
        LogManager.Trace($"CloudUpdateManager.UpdateCorvaneCloudApplication: {runningVersion}", LogManager.LOGLEVEL.DEBUG);
        // The first, even when a later one is newer.
        var offer = GetLatestApplicationVersion() is [var first, ..] ? first : null;
        if (offer?.Version > RunningVersion)
        {
            DisplayApplicationUpdate(offer);
            return;
        }

        if (!isAskedFor) return;
        var text = offer is null ? LocalizeHelper.Get("updates/no_installer") : LocalizeHelper.Format("updates/f_desktop_is_up_to_date_0", offer.Version);
        await MachinePorts.Dialogs.Show(new Alert(text, "updates/cloud_update", AlertIcon.Info, "common/ok"));
    }

    private void DisplayApplicationUpdate(CloudAppUpdateInformation offer) => DialogManagerTool.Add(
        async () =>
        {
            var text = LocalizeHelper.Format("updates/cloud_update_manager_display_application_update_", offer.Version, DisplayText.Escape(offer.Description));
            if (await MachinePorts.Dialogs.Show(new Alert(text, "common/update_detected", AlertIcon.Info, "common/update_now", "common/cancel")) == AlertAnswer.Affirmed)
                await Install(offer.InstallerPath);
        },
        QueuePriority.Low);

    private async Task Install(Uri? installer)
    {
        // There is none for Linux, but a page that tells how to get the new version.
        var address = system == OSPlatform.Linux ? new(UrlSource.DownloadsCorvane) : installer;
        if (!address.IsPrivate())
        {
            LogManager.Trace($"{address} is no address to install from.", LogManager.LOGLEVEL.ERROR);
            await ShowFailure("updates/download_failed");
        }
        else if (IsWindowsPlatform && MachinePorts.Installers is { } installers && deployment.Publisher.Length > 0 && CheckDirectoryAccess())
        {
            if (await DownloadInstaller(address, installers) is { } failure) await ShowFailure(failure);
        }
        else
        {
            await ApplicationDialogues.OpenPage(address.AbsoluteUri);
        }
    }

    /// <summary>Starts nothing that the maker hasn't signed. Answers what went wrong.</summary>
    private async Task<string?> DownloadInstaller(Uri address, IInstallers installers)
    {
        var path = Path.Combine(PersistentData.Folder, "Corvane_Update.exe");
        using var progress = MachinePorts.Dialogs.ShowProgress("updates/cloud_update", "updates/downloading_update", canCancel: true);
        try
        {
            await Web.Save(address, path, done => progress.Report("updates/downloading_update", done), progress.Cancelled);
            progress.Report("updates/launching_update", null);
            await MachinePorts.MainLoop.Delay(TimeSpan.FromSeconds(1), progress.Cancelled);
        }
        catch (OperationCanceledException)
        {
            return null;
        }
        catch (Exception ex) when (ex is HttpRequestException or IOException or TimeoutException or UnauthorizedAccessException)
        {
            LogManager.Trace($"There was an error downloading the installer file [{address.WithoutQuery()}] in CloudUpdateManager with error {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return "updates/download_failed";
        }

        try
        {
            var signer = await Task.Run(() => installers.FindSigner(path));
            if (signer != deployment.Publisher)
            {
                PatientFile.Delete(path);
                LogManager.Trace($"The installer is signed by {signer ?? "nobody"} and was deleted.", LogManager.LOGLEVEL.ERROR);
                return "updates/installer_refused";
            }

            installers.Start(path);
            return null;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The installer doesn't start: {ex}", LogManager.LOGLEVEL.ERROR);
            return "updates/installer_not_started";
        }
    }

    private static bool CheckDirectoryAccess()
    {
        try
        {
            PersistentData.MakeSureItCanBeWritten();
            return true;
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }
}
