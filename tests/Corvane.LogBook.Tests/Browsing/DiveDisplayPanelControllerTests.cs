/*
 * Checks how DiveDisplayPanelController passes the selection on to panels that have joined it.
 * Plain panels get the dives at once, while panels with samples are first told that dives are
 * loading and get the profiles once the main loop is pumped. Each test therefore selects or
 * changes something, looks at the immediate state, pumps, and looks again. The panels at the end
 * record what they were told, and one of them throws on every call.
 */
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Browsing;

public sealed class DiveDisplayPanelControllerTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly SelectionState _selection = new();
    /// <summary>
    /// Every dive has one sample whose Time equals its number, so a displayed profile tells which
    /// dive it came from.
    /// </summary>
    private readonly MemoryCache _cache = new([.. Enumerable.Range(0, 60).Select(number => new DiveLog
    {
        DiveID = $"{number}",
        DiveLogSamples = [new DiveLogSample { Time = number }],
    })]);
    private readonly DiveDisplayPanelController _controller;

    public DiveDisplayPanelControllerTests() => _controller = new DiveDisplayPanelController(_cache, _selection);

    public void Dispose()
    {
        // The controller goes before the loop that its loading relies on.
        _controller.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void Every_selected_dive_is_shown_and_the_first_fifty_with_their_own_samples()
    {
        using var log = new CapturedLog();
        var (panel, failing) = (new Panel(), new FailingPanel());
        // Joins first, so its exceptions would keep the later panels from being served if the
        // controller let them through.
        _controller.Join(failing);
        // Panel implements both interfaces, so the cast picks the overload of Join; one object
        // takes both roles here.
        _controller.Join((IWannaDisplayTheseDives)panel);
        _controller.Join((IWannaDisplayTheseDivesWithSamples)panel);

        _selection.Select(["gone", .. Enumerable.Range(0, 60).Select(number => $"{number}")]);
        // "gone" is not in the cache, which leaves 60 of 61 ids. DisplayDives of the failing panel
        // sets IsHidden to false before it throws, so true means that the controller hid it
        // afterwards.
        Assert.Equal((60, "loading", true), (panel.Dives, panel.Profile, failing.IsHidden));
        _loop.PumpUntil(() => panel.Profile != "loading");
        // Profiles stop at dive 49, but the count handed over is still 60, so a panel can tell
        // that there are more.
        Assert.Equal((string.Join(' ', Enumerable.Range(0, 50)), 60), (panel.Profile, panel.SelectedCount));
        Assert.Contains(log.Lines, line => line.Contains(nameof(FailingPanel)));

        _selection.ClearSelectedDives();
        Assert.Equal((0, "hidden"), (panel.Dives, panel.Profile));
    }

    [Fact]
    public void Only_the_newest_selection_shows_its_profile_and_a_newcomer_gets_it_too()
    {
        var panel = new Panel();
        _controller.Join((IWannaDisplayTheseDivesWithSamples)panel);
        _selection.Select(["1"]);
        // Follows without pumping in between, so the loading for dive 1 is overtaken and its
        // profile must not reach a panel.
        _selection.Select(["2"]);
        var newcomer = new Panel();
        _controller.Join((IWannaDisplayTheseDivesWithSamples)newcomer);
        _loop.PumpUntil(() => newcomer.Profile == "2");
        Assert.Equal("2", panel.Profile);
        Assert.DoesNotContain("1", panel.Shown);
    }

    [Fact]
    public void A_dive_that_arrives_leaves_alone_what_the_diver_looks_at()
    {
        var panel = new Panel();
        _controller.Join((IWannaDisplayTheseDivesWithSamples)panel);
        _selection.Select(["1"]);
        _loop.PumpUntil(() => panel.Profile == "1");
        var shown = panel.Shown.Count;
        _cache.Add(new DiveLog { DiveID = "new" });
        // Compares the number of calls and not the last text, since showing the same profile again
        // would leave Profile at "1".
        Assert.Equal(shown, panel.Shown.Count);
        _cache.InvalidateDiveIds(["1"], DiveOrigin.Cloud);
        Assert.Equal("loading", panel.Profile);
    }

    [Fact]
    public void A_dive_site_is_shown_at_once_where_a_dive_on_screen_has_it()
    {
        var panel = new Panel();
        _controller.Join((IWannaDisplayTheseDivesWithSamples)panel);
        _selection.Select([.. Enumerable.Range(0, 60).Select(number => $"{number}")]);
        _loop.PumpUntil(() => panel.Profile != "loading");
        var shown = panel.Shown.Count;
        try
        {
            // Only the first fifty of them have a profile there.
            DivePlace.FindSite = dive => dive.DiveID == "55" ? new() : null;
            _controller.FollowDiveSites();
            // Dive 55 is selected but lies beyond the fifty with profiles, so neither its site nor
            // its change may cause a reload.
            _cache.InvalidateDiveIds(["55"]);
            Assert.Equal(shown, panel.Shown.Count);

            DivePlace.FindSite = dive => dive.DiveID == "5" ? new() : null;
            _controller.FollowDiveSites();
            // Dive 5 is among the fifty, and its site alone starts the reload, with no
            // invalidation and no pumping.
            Assert.Equal("loading", panel.Profile);
        }
        finally
        {
            // FindSite is static, so a finder left behind would reach other tests.
            DivePlace.FindSite = _ => null;
        }
    }

    private sealed class Panel : IWannaDisplayTheseDives, IWannaDisplayTheseDivesWithSamples
    {
        public int Dives { get; private set; }

        public List<string> Shown { get; } = [];

        /// <summary>
        /// The latest thing the panel was told. Reading it throws while Shown is empty.
        /// </summary>
        public string Profile => Shown[^1];

        public int SelectedCount { get; private set; }

        public void DisplayDives(IReadOnlyList<DiveLog> dives) => Dives = dives.Count;

        /// <summary>
        /// Both interfaces have a HideDisplay. Explicit implementations keep the two apart, so each
        /// role records its own hiding.
        /// </summary>
        void IWannaDisplayTheseDives.HideDisplay() => Dives = 0;

        public void SetLoadingDives() => Shown.Add("loading");

        public void SetLogBookInUse() => Shown.Add("in use");

        public void DisplayDives(IReadOnlyList<DiveLog> dives, IReadOnlyList<IReadOnlyList<DiveLogSample>> samples, int selectedCount)
        {
            SelectedCount = selectedCount;
            // The two lists must run in parallel, the samples at an index belonging to the dive at
            // that index. A mismatch throws before anything is added to Shown.
            Assert.Equal(dives.Select(dive => dive.DiveLogSamples), samples);
            Shown.Add(string.Join(' ', samples.Select(profile => profile[0].Time)));
        }

        void IWannaDisplayTheseDivesWithSamples.HideDisplay() => Shown.Add("hidden");
    }

    private sealed class FailingPanel : IWannaDisplayTheseDives
    {
        public bool IsHidden { get; private set; }

        public void DisplayDives(IReadOnlyList<DiveLog> dives)
        {
            IsHidden = false;
            throw new InvalidOperationException();
        }

        public void HideDisplay()
        {
            IsHidden = true;
            throw new InvalidOperationException();
        }
    }
}
