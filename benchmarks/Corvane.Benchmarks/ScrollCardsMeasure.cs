/*
 * Scrolls a real window of dive cards page by page and waits on each page until no visible profile
 * is pending. Create fills a log book, loads it into a LocalCache and shows its rows in the feed;
 * the scrolling runs on the same thread, which handles the window's queued work itself through
 * RunJobs. Scroll also gathers the dives it has seen in a set, and the floor draws just those, so
 * scrolling has to come first. Step times each turn of the main thread for the report.
 */
using System.Diagnostics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Cards;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cards;
using Corvane.LogBook.Graph;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Corvane.TestKit;
using CorvaneProgram = Corvane.App.Start.Program;

namespace Corvane.Benchmarks;

/// <summary>
/// 50 pages of cards with profiles, each until its profiles are there, beside reading the samples of the same dives and
/// drawing their pictures one after the other.
/// </summary>
public static class ScrollCardsMeasure
{
    private const int Pages = 50;
    private const int Dives = 1_000;

    public static Measure Create()
    {
        Preferences.Open(null);
        LogManager.Sink = (_, _) => { };
        CorvaneProgram.BuildAvaloniaApp().SetupWithoutStarting();
        MachinePorts.MainLoop = new App.Start.WindowMainLoop();
        var cache = OpenLogBook();
        using var rows = new DiveListRows(cache, new SelectionState());
        Dispatcher.UIThread.RunJobs();

        var feed = new DiveFeedWindowController(cache) { DiveListType = DiveCardType.Graph };
        var window = new Window { Width = 480, Height = 800, Content = feed };
        window.Show();
        feed.ShowRows(rows.Rows, "");
        Dispatcher.UIThread.RunJobs();
        var scroll = feed.GetVisualDescendants().OfType<ScrollViewer>().First();
        var graph = feed.GetVisualDescendants().OfType<DiveFeedGraphComponent>().First();
        // The floor draws its pictures at the size and pixel scale of a card in the window, so
        // that both sides paint equally large pictures.
        var (size, scale) = (graph.Bounds.Size, window.RenderScaling);
        // A set, because a card cut by the edge of a page is seen on two pages and later rounds
        // pass the same dives again; the floor is to draw each dive once.
        var shown = new HashSet<DiveListTableData>();
        var longestStep = TimeSpan.Zero;
        // The window's code is compiled for speed only after some use.
        for (var i = 0; i < 3; i++) Scroll();
        // Drops the slow steps of the warm-up, which would otherwise stand as the longest.
        longestStep = TimeSpan.Zero;
        return new Measure("scroll-cards", Scroll, DrawOneAfterTheOther, CleanUp: TellLongestStep);

        void Scroll()
        {
            for (var page = 0; page < Pages; page++)
            {
                // Page 0 is the top and page 3 begins three viewport heights down. Step also runs
                // the queued jobs, so the layout has followed before the cards are collected.
                Step(() => scroll.Offset = new Vector(0, page * scroll.Viewport.Height));
                // The list fixes which cards are waited for, as Graphs searches the window anew
                // each time it is enumerated. Sleep(0) in the loop gives up the time slice to
                // threads that are ready to run, and Step then handles what they have queued.
                var inView = Graphs().ToList();
                while (inView.Exists(card => card.IsPending)) Step(() => Thread.Sleep(0));
                shown.UnionWith(inView.Select(card => card.Dive!));
            }
        }

        // The time covers the action and all jobs it leaves in the queue, which is how long the
        // window could not react to the user.
        void Step(Action action)
        {
            var start = Stopwatch.GetTimestamp();
            action();
            Dispatcher.UIThread.RunJobs();
            var time = Stopwatch.GetElapsedTime(start);
            if (time > longestStep) longestStep = time;
        }

        IEnumerable<DiveFeedGraphComponent> Graphs() => feed.GetVisualDescendants().OfType<DiveFeedGraphComponent>().Where(card => card.IsEffectivelyVisible && card.Dive is not null);

        void DrawOneAfterTheOther()
        {
            foreach (var row in shown)
            {
                var plot = OffscreenPlotModelWithDataGenerator.GetPlotModelWithData(row.Dive, cache.GetDisplayableDiveLogRecords(row.Id), GraphStyles.CardSeries, GraphStyles.Card);
                using var picture = StrokeRenderInstructionFactory.GenerateInstructionPackage(plot, size.Width, size.Height);
                // Painting into pixels is part of the floor; the instructions alone would leave
                // out the drawing.
                using var pixels = picture.Paint(scale);
            }
        }

        void TellLongestStep()
        {
            Console.WriteLine(FormattableString.Invariant($"  {shown.Count} cards, longest step of the main thread {longestStep.TotalMilliseconds:0.0} ms"));
            // Starts the next round afresh, whereas the set of dives is kept for the floor.
            longestStep = TimeSpan.Zero;
        }
    }

    private static LocalCache OpenLogBook()
    {
        var folder = new TemporaryFolder();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => folder.Dispose();
        using (var store = LogBookFile.Open(folder.File("dives.db")))
            store.UpsertLogDataAsync([.. SampleDives.Daily(Dives)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]).Wait();
        var cache = new LocalCache(new DataService(new SQLiteConnectionReference(folder.File("dives.db"))));
        // Loading may queue work for this thread, so it is pumped here; blocking on the task would
        // keep such jobs from running. The loop ends only when the task is complete and the list
        // holds all dives.
        var opened = cache.DataServiceUpdatedAsync();
        while (!opened.IsCompleted || cache.GetDiveLogList().Count < Dives) Dispatcher.UIThread.RunJobs();
        return cache;
    }
}
