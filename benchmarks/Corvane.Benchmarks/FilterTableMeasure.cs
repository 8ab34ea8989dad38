using Avalonia.Controls;
using Avalonia.Threading;
using Corvane.App.DiveTable;
using Corvane.LogBook.Browsing;
using Corvane.TestKit;
using CorvaneProgram = Corvane.App.Start.Program;

namespace Corvane.Benchmarks;

/// <summary>
/// 10,000 dives in the table of a 1440 × 900 window: two filters in turn, each until the rows that pass are drawn,
/// beside two plain passes over the same dives with the same filters.
/// </summary>
public static class FilterTableMeasure
{
    private static readonly string[] Filters = ["lantern", "ines"];

    public static Measure Create()
    {
        Preferences.Open(null);
        CorvaneProgram.BuildAvaloniaApp().SetupWithoutStarting();
        MachinePorts.MainLoop = new App.Start.WindowMainLoop();

        var dives = DivingLife.Of(10_000);
        var cache = new MemoryCache(dives);
        var selection = new SelectionState();
        var rows = new DiveListRows(cache, selection);
        var list = new DesktopDiveList();
        list.Initialize(cache, selection, rows);
        var window = new Window { Width = 776, Height = 400, Content = list };
        window.Show();
        var predicates = Filters.Select(text => DiveLogFilterFactory.CreateFilter(text)!).ToList();

        // The window's code is compiled for speed only after some use.
        for (var i = 0; i < 50; i++) FilterTable();
        return new Measure("filter-table", FilterTable, PassOverDives, Rounds: 25);

        void FilterTable()
        {
            foreach (var text in Filters)
            {
                _ = selection.SetCurrentFilter(text);
                Dispatcher.UIThread.RunJobs();
                window.UpdateLayout();
            }
        }

        void PassOverDives()
        {
            var hits = 0;
            foreach (var predicate in predicates) hits = dives.Count(predicate);
            if (hits != rows.Rows.Count) throw new InvalidOperationException("The table shows other dives.");
        }
    }
}
