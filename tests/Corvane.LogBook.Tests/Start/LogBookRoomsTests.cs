/*
 * Checks that a change in one room of the log book reaches another: dive sites and names of dive
 * computers reach the list, the panels and the statistics, and a running firmware transfer reaches
 * the question of leaving. The test class is itself the panel and the statistics view, and its
 * explicit interface members only keep what they were last given in fields. The tests change
 * something through the diver's objects, pump the main loop until a task or condition is done, and
 * then look at those fields or at the selection.
 */
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.LegacyComputers;
using Corvane.LogBook.Statistics;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Start;

/// <summary>What one room knows and another shows, because the start has joined them.</summary>
public sealed class LogBookRoomsTests : IDisposable, IWannaDisplayTheseDives, IDiveLogStatisticsView
{
    private readonly DiverWithLogBook _diver = new();
    private string _shownPlace = "";
    private IReadOnlyList<string> _groups = [];

    IStatisticRowsFactory IDiveLogStatisticsView.Rows { get; } = new MobileStatisticRowsFactory();

    /// <summary>
    /// Only the first dive is kept, so the list must have at least one; with an empty one the index
    /// throws.
    /// </summary>
    void IWannaDisplayTheseDives.DisplayDives(IReadOnlyList<DiveLog> dives) => _shownPlace = DivePlace.InList(dives[0]);

    void IWannaDisplayTheseDives.HideDisplay() => _shownPlace = "";

    void IDiveLogStatisticsView.Render(DiveLogStatisticsWindowModel model) => _groups = model.CategoryModel.ColumnHeaders;

    public void Dispose()
    {
        _diver.Dispose();
        // This flag is static and outlives the diver, so it is put back here for whichever test
        // runs next.
        BTDesktopDaemon.AppIsClosingDoNotReopen = false;
    }

    [Fact]
    public void A_renamed_dive_site_is_found_by_its_new_name_and_seen_in_the_open_panels()
    {
        var site = new GeolocationSite { UniqueId = "reef", Name = "Shark Reef", Latitude = 27.7311, Longitude = 34.2573 };
        _diver.Loop.PumpUntil(_diver.DiveSites.InsertOrUpdateDiveSite(site));
        _diver.Store(LogFile.Of(SampleDives.ReefDives().First()));
        _diver.Rooms.Browsing.Panels.Join(this);
        // The old name has to be on show first, so that the later name can only have come from the
        // renaming.
        _diver.Loop.PumpUntil(() => _shownPlace == "Shark Reef");

        _diver.Loop.PumpUntil(() => _diver.Selection.Listed.Count == 1);
        _diver.Loop.PumpUntil(_diver.Selection.SetCurrentFilter("Yolanda"));
        // No dive matches the new name yet. The filter is not set again after the renaming, so the
        // one dive listed at the end was found because the list followed the site.
        _diver.Loop.PumpUntil(() => _diver.Selection.Listed.Count == 0);
        _diver.Loop.PumpUntil(_diver.DiveSites.InsertOrUpdateDiveSite(site with { Name = "Yolanda" }));
        _diver.Loop.PumpUntil(() => _diver.Selection.Listed.Count == 1 && _shownPlace == "Yolanda");
    }

    [Fact]
    public void The_name_that_a_dive_computer_was_given_finds_its_dives_and_heads_their_statistics()
    {
        // Two dives are stored but only the computer of the first is named, so a filter that
        // ignored the name could not end at exactly one dive.
        var dives = _diver.Store(LogFile.Of(SampleDives.TrimixWreck()), LogFile.Of(SampleDives.KelpForest()));
        var computer = DiveLogSerialNumberUtil.GetSerialNumber(dives[0]);
        _diver.Loop.PumpUntil(_diver.Rooms.KnownDiveComputers.Settings.AddOrUpdate(_diver.Profile.Session!, computer, new() { CustomerComputerName = "Rosa" }));
        _diver.Loop.PumpUntil(_diver.Selection.SetCurrentFilter("Rosa"));
        _diver.Loop.PumpUntil(() => _diver.Selection.Listed.Count == 1);

        _diver.Rooms.Statistics.OnCategorySelected(_diver.Rooms.Statistics.CategoryNames.ToList().IndexOf("Dive Computer"));
        _diver.Rooms.Statistics.SetView(this);
        // Column 0 is the total of all dives, so the first real group is column 1. Only the start
        // is compared, as a heading can carry more than the name.
        Assert.StartsWith("Rosa", _groups[1], StringComparison.Ordinal);
    }

    [Fact]
    public void Whoever_quits_while_an_older_dive_computer_gets_its_firmware_is_asked_and_it_is_let_go_in_the_end()
    {
        PlayedProgram? program = null;
        var manager = _diver.Rooms.OlderDiveComputers.Manager;
        manager.UseConnector(new PCConnector(arguments =>
        {
            program = new(arguments) { Answer = command => command is DownloadCommand ? [] : null };
            program.Connect();
            return program;
        }));
        var isReady = false;
        manager.OnConnectionFinalized += _ => isReady = true;
        manager.InitializeBluetooth(null);
        _diver.Loop.PumpUntil(() => isReady);
        Assert.False(_diver.Rooms.IsSendingFile);
        // The transfer is not awaited, because the next line has to see it while it is still under
        // way.
        _ = manager.DownloadFirmware("image");
        Assert.True(_diver.Rooms.IsSendingFile);

        _diver.Loop.PumpUntil(_diver.Rooms.LeaveDiveComputers());
        Assert.Equal((false, true), (manager.IsConnected, program!.WasToldToEnd));
    }
}
