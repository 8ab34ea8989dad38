/*
 * Creates the two import and export controllers and ties their automatic imports to the cache, so
 * that these begin only once it reports that loading has finished.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>Files with dives: those that the diver chooses, and those that other applications have for this one.</summary>
public sealed class ExchangeModule
{
    public ExchangeModule(
        ProfileController profileController, ILocalCache localCache, SelectionState selection, DiveSiteRepository diveSites, KnownDiveComputers diveComputers)
    {
        Files = new(profileController, localCache, selection, diveSites, diveComputers);
        HandedOver = new(profileController);
        // Runs each time the event is raised, not just the first.
        localCache.OnLoadingProgressFinished += report =>
        {
            Files.ImportCVLegacyDesktop();
            // The task is not awaited, so the handler returns while this import may still be
            // running.
            _ = ApplicationDialogues.Guard(() => HandedOver.ImportDives(localCache));
        };
    }

    public DesktopFileMenuController Files { get; }

    public AndroidDiveLogImporter HandedOver { get; }
}
