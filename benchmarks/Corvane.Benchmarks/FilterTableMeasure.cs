/*
 * Times the filtering of a table of 10,000 dives, from setting the filter text to the finished
 * layout, with counting the matching dives by the same predicates as the floor. Create sets up
 * Avalonia without starting its main loop, fills the dive sites, ties each dive to one and shows
 * the list in a window. No loop runs, so FilterTable itself works off the dispatcher's jobs.
 * PassOverDives checks its count against the rows that FilterTable left, so it has to run after
 * it.
 */
using Avalonia.Controls;
using Avalonia.Threading;
using Corvane.App.DiveTable;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSites;
using Corvane.TestKit;
using CorvaneProgram = Corvane.App.Start.Program;

namespace Corvane.Benchmarks;

/// <summary>
/// 10,000 dives at 5,000 dive sites in the table of a 1440 × 900 window: two filters in turn, each until the rows that pass are
/// drawn, beside two plain passes over the same dives with the same filters.
/// </summary>
public static class FilterTableMeasure
{
    private const int SiteCount = 5_000;

    private static readonly string[] Filters = ["lantern", "ines"];

    public static Measure Create()
    {
        Preferences.Open(null);
        // Avalonia has to be set up before the first control or window is made.
        CorvaneProgram.BuildAvaloniaApp().SetupWithoutStarting();
        MachinePorts.MainLoop = new App.Start.WindowMainLoop();

        var dives = DivingLife.Of(10_000);
        var sites = OpenSites();
        // The sites are dealt out in turn: dives 7 and 5,007 both get site 7, so each site has two
        // dives.
        for (var i = 0; i < dives.Length; i++)
            dives[i].DiveLogDetails.GnssEntryLocation = new(MapWaypointSerializer.ConvertMapWaypointToString(new(sites.GetAllUserDiveSites()[i % SiteCount])));
        var cache = new MemoryCache(dives);
        var selection = new SelectionState();
        selection.SetFilterActions(FindSites, null);
        var rows = new DiveListRows(cache, selection);
        var list = new DesktopDiveList();
        list.Initialize(cache, selection, rows);
        var window = new Window { Width = 776, Height = 400, Content = list };
        window.Show();
        var predicates = Filters.Select(MakeFilter).ToList();

        // The window's code is compiled for speed only after some use.
        for (var i = 0; i < 50; i++) FilterTable();
        // The warm-up above has also left the table showing the last filter, which PassOverDives
        // relies on.
        return new Measure("filter-table", FilterTable, PassOverDives, Rounds: 25);

        async Task<IReadOnlyList<string>> FindSites(string text) => [.. (await sites.GetLocationsWithName(text, "en")).Select(site => site.UniqueId)];

        Func<DiveLog, bool> MakeFilter(string text)
        {
            var (words, site) = (DiveLogFilterFactory.CreateFilter(text)!, DiveLogFilterFactory.CreateDiveSiteFilter(FindSites(text).Result));
            // A dive passes if its own words match or if its site is among those found by name.
            // Without a site filter the words decide alone.
            return site is null ? words : dive => words(dive) || site(dive);
        }

        void FilterTable()
        {
            foreach (var text in Filters)
            {
                // The task is not awaited, because waiting here would hold the thread that has to
                // run its jobs. RunJobs on the next line lets them finish.
                _ = selection.SetCurrentFilter(text);
                Dispatcher.UIThread.RunJobs();
                window.UpdateLayout();
            }
        }

        void PassOverDives()
        {
            var hits = 0;
            // Each count replaces the one before, so hits ends as that of the last filter, the one
            // that the table still shows.
            foreach (var predicate in predicates) hits = dives.Count(predicate);
            if (hits != rows.Rows.Count) throw new InvalidOperationException("The table shows other dives.");
        }
    }

    /// <summary>Every tenth is a lantern.</summary>
    private static DiveSiteRepository OpenSites()
    {
        OrrerySyncSetup.InitOrrerySync();
        var folder = new TemporaryFolder();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => folder.Dispose();
        var (sites, logBook) = (new DiveSiteRepository(), folder.File("dive_data.db"));
        sites.UpdatePersistencePath(logBook);
        // Lets a dive look up its place in this repository, so it is set before the filters and
        // the table ask for one.
        DivePlace.FindSite = sites.GetShownSite;
        // Runs on a pool thread, so that no continuation of the import needs the calling thread,
        // which is blocked in Wait. Site 250 is a lantern at latitude 2.5 and longitude 5; the
        // last, 4,999, lies at 49.99 and 99.98, still within range.
        Task.Run(() => sites.ImportDiveSites(logBook, Enumerable.Range(0, SiteCount).Select(i => new GeolocationSite
        {
            UniqueId = $"site {i}", Name = i % 10 == 0 ? $"Lantern {i}" : $"Wall {i}", Location = "Outer Bank", Country = "Egypt", Latitude = i / 100d, Longitude = i / 50d,
        }))).Wait();
        return sites;
    }
}
