/*
 * Exercises the place of dives as a diver sets it on the large map: entry and exit points, dive
 * sites, their menus and forms, and the questions asked before typed text is lost. A test acts
 * through DiverAtMap, which clicks, taps and types in a headless window and lets storage and
 * screen settle after an action, so that assertions can follow at once. They check both what can
 * be read on the screen and what the waypoints or the site repository hold. Dives are stored
 * before the map opens, because the button that opens it belongs to the summary of the selected
 * dives. Answers to questions are queued before the click that raises the question.
 */
using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.VisualTree;
using Corvane.Dives;
using Corvane.LogBook.DiveSites;

namespace Corvane.App.Tests.Map;

public sealed class DiveLogLocationPanelTests : IDisposable
{
    /// <summary>
    /// Sites made here and positions typed into the search carry these numbers exactly, while a tap
    /// goes through whole-map pixel conversion and is therefore compared with a tolerance.
    /// </summary>
    private static readonly GPSCoordinates Dahab = new(28.5721, 34.5372);

    /// <summary>
    /// The test runner makes a new instance of the class for a test, so window, account and dives
    /// are not shared between tests.
    /// </summary>
    private readonly DiverAtMap _diver = new();

    public void Dispose() => _diver.Dispose();

    [AvaloniaFact]
    public void A_tap_sets_where_all_dives_shown_began()
    {
        // The stored dives are also selected, so the panel edits the three of them at once.
        var dives = _diver.Store(3);
        Assert.Contains("No place on the map yet", _diver.Texts);
        _diver.OpenMap(Dahab);
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        _diver.Click("Set as entry");
        Picture.Save(_diver.Window, "map-entry");

        var entry = DiveLogWaypointUtils.GetEntryWaypoint(dives[0])!;
        Assert.True(GeocoordinateHaversine.Distance(entry.Position, Dahab) < 0.05);
        Assert.All(dives, dive => Assert.Equal(entry, DiveLogWaypointUtils.GetEntryWaypoint(dive)));
        Assert.DoesNotContain("No place on the map yet", _diver.Texts);

        // What is saved stands there as it is stored, and there is nothing more to save.
        _diver.Type("Latitude", "28.50");
        // The lookup of a button fails when none with this text is visible, so this click also
        // proves that typing has brought Save up.
        _diver.Click("Save");
        Assert.All(dives, dive => Assert.Equal(28.5, DiveLogWaypointUtils.GetEntryWaypoint(dive)!.Latitude));
        // As a number this equals the stored 28.5, but it is a different text, so Save still has
        // to be there for the next click.
        _diver.Type("Latitude", "28.500");
        _diver.Click("Save");
        Assert.DoesNotContain("Save", _diver.Texts);

        // They would all lose it.
        _diver.Click("Delete");
        // No answer was queued for the first Delete, and without consent no dive may lose its
        // entry.
        Assert.All(dives, dive => Assert.NotNull(DiveLogWaypointUtils.GetEntryWaypoint(dive)));
        _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _diver.Click("Delete");
        Assert.All(dives, dive => Assert.Null(DiveLogWaypointUtils.GetEntryWaypoint(dive)));
    }

    [AvaloniaFact]
    public void The_small_map_follows_the_diver_from_dive_to_dive()
    {
        foreach (var dive in _diver.StoreRecorded())
        {
            // The recorded dives lie at different places, so a small map that stayed with the
            // previous dive would fail in the second round.
            _diver.Select(dive);
            Assert.True(GeocoordinateHaversine.Distance(DiveLogWaypointUtils.GetEntryWaypoint(dive)!.Position, _diver.SmallMapAt) < 0.05);
        }
    }

    [AvaloniaFact]
    public void A_dive_site_is_named_only_if_all_dives_share_it()
    {
        var dives = _diver.StoreRecorded();
        var entry = DiveLogWaypointUtils.GetEntryWaypoint(dives[0])!;
        // The site lies exactly on the entry of the first dive. The second dive is elsewhere and
        // ends up without a site, yet the two together count as different sites.
        _diver.MakeDiveSite("Canyon", entry.Latitude, entry.Longitude);
        _diver.Select(dives[0]);
        Assert.Equal("Canyon", _diver.DiveSite);
        _diver.Select(dives);
        Assert.Equal("Different dive sites", _diver.DiveSite);
        _diver.Select(dives[1]);
        Assert.Equal("No dive site", _diver.DiveSite);
    }

    [AvaloniaFact]
    public void A_deleted_entry_that_was_recorded_can_be_brought_back()
    {
        var dive = _diver.Store(1)[0];
        Assert.DoesNotContain("Recorded position", _diver.Texts);
        (dive.DiveLogHeader.GnssStatus, dive.DiveLogHeader.GnssLatitude, dive.DiveLogHeader.GnssLongitude) = (3, 28.5f, 34.5f);
        _diver.OpenMap(Dahab);
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        _diver.Click("Set as entry");
        // No answer is queued here, unlike in the deletion for three dives. The tap that follows
        // starts a new point, whose menu has to offer the recorded position.
        _diver.Click("Delete");
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        _diver.Click("Recorded position");
        // Exact equality works because 28.5 and 34.5 have no rounding error as float. A recorded
        // 28.6f would come back as a slightly different double.
        Assert.Equal(new(28.5, 34.5), DiveLogWaypointUtils.GetEntryWaypoint(dive)!.Position);
        _diver.Press(Key.Escape);
        Assert.DoesNotContain("Recorded position", _diver.Texts);
    }

    [AvaloniaFact]
    public void Of_two_close_sites_the_dive_gets_the_one_tapped()
    {
        var dive = _diver.Store(1)[0];
        _diver.MakeDiveSite("Canyon", Dahab.Latitude, Dahab.Longitude);
        // Nearer to where the entry is put beside the first one.
        _diver.MakeDiveSite("Blue Hole", Dahab.Latitude - 0.0002, Dahab.Longitude - 0.0004);
        _diver.OpenMap(Dahab);
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        _diver.Click("Set as entry");
        // The link holds the site's UniqueId, which MakeDiveSite sets to the same text as the
        // name.
        Assert.Equal("Canyon", DiveLogWaypointUtils.GetEntryWaypoint(dive)!.LinkRefID);

        // The first Escape closes the form of the new entry and leaves the map open; the second
        // closes the map.
        _diver.Press(Key.Escape);
        _diver.Press(Key.Escape);
        Assert.Equal((false, "Canyon"), (_diver.SeesMap, _diver.DiveSite));
    }

    [AvaloniaFact]
    public void A_dive_site_is_renamed_for_all_its_dives_and_deleted_only_after_a_question()
    {
        var dives = _diver.Store(2);
        _diver.MakeDiveSite("Canyon", Dahab.Latitude, Dahab.Longitude);
        _diver.OpenMap(Dahab);
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        _diver.Click("Set as entry");
        _diver.Press(Key.Escape);
        // With the entry's form out of the way, the tap reaches the point again and brings the
        // menu that has Edit.
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        _diver.Click("Edit");
        Assert.Contains("2 dives show this site.", _diver.Texts);
        // Angle brackets, apostrophe and percent sign have to come through literally, both in the
        // summary and in the text for the list.
        _diver.Type("Name", "<b>Devil's Den 100%</b>");
        Picture.Save(_diver.Window, "map-dive-site");
        _diver.Click("Save");
        Assert.Equal("<b>Devil's Den 100%</b>", _diver.DiveSite);
        Assert.All(dives, dive => Assert.Equal("<b>Devil's Den 100%</b>", DivePlace.InList(dive)));

        _diver.Click("Delete");
        // The unanswered question names the number of dives concerned, and the site is still
        // stored afterwards. Deletion happens after the second click, which has its answer queued.
        Assert.Contains("Dives that show this dive site: 2.", _diver.Ports.Alerts[^1].Text, StringComparison.Ordinal);
        Assert.Single(_diver.DiveSites.GetAllUserDiveSites());
        _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _diver.Click("Delete");
        Assert.Empty(_diver.DiveSites.GetAllUserDiveSites());
        Assert.DoesNotContain("Latitude", _diver.Texts);
    }

    [AvaloniaTheory]
    [InlineData(AlertAnswer.Affirmed, "The Canyon")]
    [InlineData(AlertAnswer.Dismissed, "Canyon")]
    public void Who_leaves_a_half_typed_dive_site_is_asked_whether_to_save_it(AlertAnswer answer, string name)
    {
        EditDiveSite();
        _diver.Type("Name", "The Canyon");
        _diver.Ports.Answers.Enqueue(answer);
        // The button lies outside the map, so clicking it means leaving the form with unsaved
        // text. Affirmed stores the new name, Dismissed keeps the old one.
        _diver.Click(_diver.Beside);
        Assert.Contains("\"The Canyon\"", Assert.Single(_diver.Ports.Alerts).Text, StringComparison.Ordinal);
        Assert.Equal(name, Assert.Single(_diver.DiveSites.GetAllUserDiveSites()).Name);
    }

    [AvaloniaFact]
    public void What_is_typed_about_a_dive_site_stays_when_that_changes_elsewhere_and_undo_leads_to_the_change()
    {
        var site = EditDiveSite();
        _diver.Type("Name", "The Canyon");
        // This writes to the repository while the form is open. The name in which the diver has
        // typed keeps its text; the untouched location and latitude take the stored values.
        _diver.StoreDiveSite(site with { Name = "Blue Canyon", IsNamedByDiver = true, Location = "Dahab", Latitude = 28.5 });
        Assert.Equal(("The Canyon", "Dahab", "28.5"), (_diver.TextIn("Name"), _diver.TextIn("Location"), _diver.TextIn("Latitude")));
        // Undo leads to the name stored meanwhile, not to the \"Canyon\" with which the form was
        // opened; redo then brings the typed name back for saving.
        _diver.Press(Key.Z, RawInputModifiers.Control);
        Assert.Equal("Blue Canyon", _diver.TextIn("Name"));
        _diver.Press(Key.Y, RawInputModifiers.Control);
        _diver.Click("Save");
        site = Assert.Single(_diver.DiveSites.GetAllUserDiveSites());
        // The saved site combines the typed name with the latitude that came from elsewhere, so
        // saving must not write back old values of untouched fields.
        Assert.Equal(("The Canyon", 28.5), (site.Name, site.Latitude));
    }

    [AvaloniaTheory]
    [InlineData(false, "28.5")]
    [InlineData(true, "28.6")]
    public void A_point_that_moves_elsewhere_is_seen_where_the_diver_types(bool isTyping, string latitude)
    {
        var dive = _diver.Store(1)[0];
        _diver.OpenMap(Dahab);
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        _diver.Click("Set as entry");
        if (isTyping) _diver.Type("Latitude", "28.6");
        _diver.MoveEntry(dive, 28.5);
        Assert.Equal(latitude, _diver.TextIn("Latitude"));
        // While the diver types, 28.6 stays in the field and the moved point is one undo away.
        // Without typing, 28.5 has replaced the text directly.
        if (isTyping) _diver.Press(Key.Z, RawInputModifiers.Control);
        Assert.Equal("28.5", _diver.TextIn("Latitude"));
    }

    [AvaloniaTheory]
    [InlineData(AlertAnswer.Affirmed, 28.5)]
    [InlineData(AlertAnswer.Dismissed, 28.572)]
    public void Who_leaves_a_typed_position_is_asked_whether_to_save_it(AlertAnswer answer, double latitude)
    {
        _diver.Ports.Answers.Enqueue(answer);
        var dive = _diver.Store(1)[0];
        _diver.OpenMap(Dahab);
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        _diver.Click("Set as entry");
        _diver.Type("Latitude", "28.5");
        _diver.Click(_diver.Beside);
        Assert.Single(_diver.Ports.Alerts);
        // The tolerance covers the tapped 28.5721 against 28.572 and is far below the 0.07 degrees
        // that separate the two cases.
        Assert.Equal(latitude, DiveLogWaypointUtils.GetEntryWaypoint(dive)!.Latitude, 0.001);
    }

    [AvaloniaFact]
    public void A_new_dive_site_can_be_named_where_no_place_search_answers()
    {
        _diver.Store(1);
        _diver.OpenMap(Dahab);
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        _diver.Click("Dive site");
        _diver.Type("Name", "Lighthouse");
        // Enter in the name field is enough to store the site; Save is not clicked.
        _diver.Press(Key.Enter);
        var site = Assert.Single(_diver.DiveSites.GetAllUserDiveSites());
        Assert.Equal("Lighthouse", site.Name);
        Assert.True(GeocoordinateHaversine.Distance(site.Position, Dahab) < 0.05);
    }

    [AvaloniaFact]
    public void What_is_typed_in_a_menu_is_asked_about_before_another_account_opens()
    {
        EditDiveSite();
        _diver.Type("Name", "K2");
        // This is no number, so it cannot be stored. The name typed with it must be saved all the
        // same, and the question has to say that something stays as it was.
        _diver.Type("Latitude", "north");
        _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        var account = _diver.OpenAccount();
        Assert.Equal((false, 0), (_diver.SeesMap, _diver.DiveSites.GetAllUserDiveSites().Count));
        Assert.EndsWith("stays as it was.", Assert.Single(_diver.Ports.Alerts).Text, StringComparison.Ordinal);
        // The sites belong to an account, so the former one is opened again to see what was saved
        // there.
        _diver.OpenAccount(account);
        Assert.Equal(("K2", Dahab), (Assert.Single(_diver.DiveSites.GetAllUserDiveSites()).Name, _diver.DiveSites.GetAllUserDiveSites()[0].Position));
    }

    [AvaloniaFact]
    public void A_click_on_the_cross_hair_takes_the_place_that_was_searched()
    {
        var dive = _diver.Store(1)[0];
        // The map starts far from the searched place, so the expected position can only come from
        // the search.
        _diver.OpenMap(new(50, 8));
        _diver.Search("28,5721 34,5372");
        // Five pixels right and seven up still hit the cross hair. The entry gets the searched
        // coordinates exactly, not those under the pointer.
        _diver.ClickMap(5, -7);
        _diver.Click("Set as entry");
        Assert.Equal(Dahab, DiveLogWaypointUtils.GetEntryWaypoint(dive)!.Position);
    }

    [AvaloniaFact]
    public void Menus_fit_into_a_narrow_panel()
    {
        _diver.Store(1);
        _diver.MakeDiveSite("The wall below the old lighthouse, south of the harbour", Dahab.Latitude, Dahab.Longitude);
        _diver.Window.Width = 400;
        _diver.OpenMap(Dahab);
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        _diver.Click("Edit");
        _diver.Type("Country", "Egypt");
        Picture.Save(_diver.Window, "map-narrow");
        var menu = _diver.Window.GetVisualDescendants().OfType<ScrollViewer>().Last(viewer => viewer is { Name: "PART_Scroll", IsEffectivelyVisible: true });
        // Equal widths mean that nothing has to be scrolled sideways, despite the long name and
        // the narrow window.
        Assert.Equal(menu.Viewport.Width, menu.Extent.Width);
        _diver.Click("Save");
        Assert.DoesNotContain("Save", _diver.Texts);
    }

    [AvaloniaFact]
    public void A_click_elsewhere_brings_the_details_back()
    {
        _diver.Store(1);
        _diver.OpenMap(Dahab);
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        Assert.Contains("Set as exit", _diver.Texts);
        // About 55 m north of the first tap, which is outside the menu. This tap closes the menu
        // without opening another at the new place, and the map stays.
        _diver.Tap(Dahab.Latitude + 0.0005, Dahab.Longitude);
        Assert.DoesNotContain("Set as exit", _diver.Texts);
        Assert.True(_diver.SeesMap);

        _diver.Click(_diver.Beside);
        Assert.False(_diver.SeesMap);
        Assert.Contains("Set on the map", _diver.Texts);
    }

    [AvaloniaFact]
    public void A_click_beside_the_form_on_the_map_only_closes_it()
    {
        EditDiveSite();
        // The click lands on the map below the form. It must not count as a tap on a place, whose
        // menu would offer an exit.
        _diver.ClickMap(0, 120);
        Assert.DoesNotContain("Latitude", _diver.Texts);
        Assert.DoesNotContain("Set as exit", _diver.Texts);
    }

    [AvaloniaFact]
    public void A_menu_that_hangs_over_the_edge_of_the_map_works_there()
    {
        var dive = _diver.Store(1)[0];
        _diver.OpenMap(Dahab);
        // Three pixels from the left edge, the menu has to reach beyond the map. ClickLeftEnd
        // asserts that the clicked spot really lies outside it.
        _diver.ClickMap(-_diver.MapWidth / 2 + 3, 0);
        _diver.ClickLeftEnd("Set as exit");
        Assert.NotNull(DiveLogWaypointUtils.GetExitWaypoint(dive));
    }

    [AvaloniaFact]
    public void Fields_for_the_place_hide_only_beside_a_point()
    {
        var dives = _diver.Store(3);
        _diver.Select(dives[0]);
        Assert.True(_diver.CanDescribePlace);
        _diver.OpenMap(Dahab);
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        _diver.Click("Set as entry");
        // The diver may be typing there.
        Assert.True(_diver.CanDescribePlace);

        // The fields stay while the same dive is selected. Going to another dive and back lets
        // them hide, as the dive now has a point.
        _diver.Select(dives[1]);
        _diver.Select(dives[0]);
        Assert.False(_diver.CanDescribePlace);
    }

    /// <summary>A diver with one dive opens the form of the one dive site.</summary>
    private GeolocationSite EditDiveSite()
    {
        // The dive comes first because the map is opened from its summary, and the site lies
        // exactly where the tap goes, so that the menu offers Edit.
        _diver.Store(1);
        var site = _diver.MakeDiveSite("Canyon", Dahab.Latitude, Dahab.Longitude);
        _diver.OpenMap(Dahab);
        _diver.Tap(Dahab.Latitude, Dahab.Longitude);
        _diver.Click("Edit");
        return site;
    }
}
