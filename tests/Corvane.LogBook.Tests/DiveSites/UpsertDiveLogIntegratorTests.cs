using Corvane.Dives;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.DiveSites;

public sealed class UpsertDiveLogIntegratorTests : IDisposable, IWantAGeolocation
{
    // Dive computers record no more digits than these.
    private static readonly GPSCoordinates Reef = new(27.7311f, 34.2573f);
    private static readonly GPSCoordinates Wreck = new(20.6352f, -156.4964f);

    private readonly DiverWithLogBook _diver;

    /// <summary>What the place search is asked for; it answers when the test does.</summary>
    private readonly List<(GPSCoordinates Position, TaskCompletionSource<IReadOnlyList<GeolocationSite>> Answer)> _questions = [];

    private CancellationToken _requests;

    public UpsertDiveLogIntegratorTests()
    {
        _diver = new(requests =>
        {
            _requests = requests;
            return this;
        });
    }

    private UpsertDiveLogIntegrator Integrator => _diver.Rooms.DiveSites.Points;

    private IReadOnlyList<GeolocationSite> Sites => _diver.DiveSites.GetAllUserDiveSites();

    public void Dispose() => _diver.Dispose();

    [Fact]
    public void Fifty_dives_at_a_new_place_get_one_dive_site()
    {
        var dives = _diver.Store(DivesAt(Reef, 50));
        Answer("Shark Reef");
        _diver.Loop.PumpUntil(() => dives.All(dive => SiteOf(dive) is not null));

        var site = Assert.Single(Sites);
        Assert.Equal(("Shark Reef", 27.7313, 34.257501), (site.Name, site.Latitude, site.Longitude));
        Assert.All(dives, dive => Assert.Equal((site.UniqueId, Reef), (Entry(dive)!.LinkRefID, Entry(dive)!.Position)));
        Assert.Single(_questions);
        // The diver has said nothing about it yet: what they say on another installation is newer.
        Assert.All(dives, dive => Assert.Equal(DateTimeExtensions.FromUnixTime(dive.DiveLogHeader.Timestamp), dive.DiveLogDetails.GnssEntryLocation.Timestamp));
        Assert.All(dives, dive => Assert.Equal("", DiveLogWaypointUtils.GetExitWaypoint(dive)?.LinkRefID));
    }

    [Fact]
    public void A_dive_that_comes_again_and_now_has_a_place_gets_its_dive_site()
    {
        var file = DivesAt(Reef, 1, status: 1)[0];
        var id = DiveLogSerialNumberUtil.GetDiveID(_diver.Store(file)[0]);
        var place = new DiveLogDetails(id) { GnssEntryLocation = new(MapWaypointSerializer.ConvertMapWaypointToString(new MapWaypoint(Reef))) };
        _diver.Loop.PumpUntil(_diver.Cache.UpsertLogDataAsync(
            [_diver.Save(file)], path => ImportDiveUtil.ReadCvLogFile(path).Select(log => log with { Details = place }), DiveOrigin.File));
        Answer("Shark Reef");
        _diver.Loop.PumpUntil(() => SiteOf(_diver.Cache.GetDiveLog(id)!) == "Shark Reef");
    }

    [Fact]
    public void A_dive_that_the_cloud_brings_gets_its_dive_site()
    {
        var row = ImportDiveUtil.ReadCvLogFile(_diver.Save(DivesAt(Reef, 1)[0])).Single().Open(now: 1).Row;
        _diver.Loop.PumpUntil(((ILocalCache)_diver.Cache).TakeInAsync(new() { Dives = [CloudDive.Decode(row)] }));
        Answer("Shark Reef");
        _diver.Loop.PumpUntil(() => SiteOf(_diver.Cache.GetDiveLog(row.log_id)!) == "Shark Reef");
    }

    [Fact]
    public void Sites_that_were_made_for_dives_stay_while_these_are_read_anew()
    {
        var dives = _diver.Store(DivesAt(Reef, 1));
        Answer("Shark Reef");
        _diver.Loop.PumpUntil(() => SiteOf(dives[0]) is not null);
        var loading = _diver.Cache.RebuildCacheAsync();
        Integrator.Show(dives);
        _diver.Loop.PumpUntil(loading);
        var next = _diver.Store(DivesAt(Reef, 1, firstDay: 1))[0];
        _diver.Loop.PumpUntil(() => SiteOf(next) is not null || _questions.Count > 1);
        Assert.Equal(("Shark Reef", 1), (SiteOf(next), Sites.Count));
    }

    [Fact]
    public void A_point_that_the_diver_moves_or_deletes_during_the_search_stays_so()
    {
        var dives = _diver.Store(DivesAt(Reef, 3));
        _diver.Loop.PumpUntil(() => _questions.Count == 1);
        Save(Integrator.Show([dives[0]]), new MapWaypoint(Wreck));
        _diver.Loop.PumpUntil(Integrator.Show([dives[1]]).DeleteWaypoint(Entry(dives[1])!));
        Answer("Shark Reef");
        Answer("Shark Reef");
        Answer("Molokini");
        _diver.Loop.PumpUntil(() => SiteOf(dives[0]) is not null && SiteOf(dives[2]) is not null);

        Assert.Equal((Wreck, "Molokini"), (Entry(dives[0])!.Position, SiteOf(dives[0])));
        Assert.Equal((Reef, "Shark Reef"), (Entry(dives[2])!.Position, SiteOf(dives[2])));
        Integrator.Show(dives);
        _diver.Loop.PumpUntil(_diver.Cache.FlushAsync());
        Assert.Null(Entry(dives[1]));
        Assert.Equal(2, Sites.Count);
    }

    [Fact]
    public void Another_account_gets_none_of_the_former_ones_sites()
    {
        var account = _diver.Profile.Session!.Account;
        var dives = _diver.Store(DivesAt(Reef, 2));
        _diver.Loop.PumpUntil(() => _questions.Count == 1);
        _requests.Register(() => _questions[0].Answer.TrySetResult([new() { Name = "Too late" }]));
        _diver.OpenAccount("another diver");
        _diver.Loop.PumpUntil(_diver.DiveSites.WhenLoaded(default));
        _diver.Loop.PumpAll();
        Assert.Empty(Sites);

        // Back home the dives are looked at again.
        _diver.Loop.PumpUntil(_diver.Profile.SwitchProfileToActive(account));
        Answer("Shark Reef", question: 1);
        _diver.Loop.PumpUntil(() => dives.All(dive => SiteOf(_diver.Cache.GetDiveLog(DiveLogSerialNumberUtil.GetDiveID(dive))!) is not null));
        Assert.Equal("Shark Reef", Assert.Single(Sites).Name);
    }

    [Fact]
    public void Without_an_answer_known_sites_are_still_linked_and_the_others_wait_five_minutes()
    {
        _diver.Loop.PumpUntil(_diver.DiveSites.InsertOrUpdateDiveSite(new() { UniqueId = "molokini", Name = "Molokini", Latitude = Wreck.Latitude, Longitude = Wreck.Longitude }));
        var atReef = _diver.Store(DivesAt(Reef, 2));
        _diver.Loop.PumpUntil(() => _questions.Count == 1);
        _questions[0].Answer.SetException(new HttpRequestException("At sea."));
        var atWreck = _diver.Store(DivesAt(Wreck, 2, firstDay: 10));
        _diver.Loop.PumpUntil(() => atWreck.All(dive => SiteOf(dive) == "Molokini"));

        _diver.Loop.Advance(TimeSpan.FromMinutes(4.9));
        Assert.Single(_questions);
        _diver.Loop.Advance(TimeSpan.FromMinutes(0.2));
        Answer("Shark Reef", question: 1);
        _diver.Loop.PumpUntil(() => atReef.All(dive => SiteOf(dive) == "Shark Reef"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Where_there_is_no_place_the_search_is_asked_once_for_all_dives(bool isNameless)
    {
        var dives = _diver.Store([.. DivesAt(Reef, 3), .. DivesAt(Wreck, 1, firstDay: 10)]);
        _diver.Loop.PumpUntil(() => _questions.Count == 1);
        _questions[0].Answer.SetResult(isNameless ? [new() { Country = "Egypt", Latitude = Reef.Latitude, Longitude = Reef.Longitude }] : []);
        Answer("Molokini", question: 1);
        _diver.Loop.PumpUntil(() => SiteOf(dives[3]) is not null);
        Integrator.Show(dives);
        _diver.Loop.PumpAll();
        Assert.Equal((2, "Molokini"), (_questions.Count, Assert.Single(Sites).Name));
    }

    [Fact]
    public void A_dive_without_a_position_finds_no_site()
    {
        var dives = _diver.Store([.. DivesAt(default, 1), .. DivesAt(Wreck, 1, firstDay: 1, status: 1), .. DivesAt(Reef, 1, firstDay: 2)]);
        Answer("Shark Reef");
        _diver.Loop.PumpUntil(() => SiteOf(dives[2]) is not null);
        Assert.All(dives.Take(2), dive => Assert.Equal("", dive.DiveLogDetails.GnssEntryLocation.Value ?? ""));
        Assert.Single(_questions);
    }

    [Fact]
    public void A_site_that_stayed_on_another_installation_gets_a_name_here_and_the_dive_stays_as_it_is()
    {
        var dive = TakeInFromElsewhere(Reef, "elsewhere");
        var point = (dive.DiveLogDetails.GnssEntryLocation.Value, dive.DiveLogDetails.GnssEntryLocation.Timestamp);
        Answer("Shark Reef");
        _diver.Loop.PumpUntil(() => DivePlace.InList(dive) == "Shark Reef");
        _diver.Loop.PumpUntil(_diver.Cache.FlushAsync());
        Assert.Equal("elsewhere", Assert.Single(Sites).UniqueId);
        Assert.Equal(point, (dive.DiveLogDetails.GnssEntryLocation.Value, dive.DiveLogDetails.GnssEntryLocation.Timestamp));

        // It goes with its dive, and may come back with it.
        _diver.Store(DivesAt(default, 1, firstDay: 1));
        _diver.Loop.PumpUntil(_diver.Cache.DeleteAsync([DiveLogSerialNumberUtil.GetDiveID(dive)]));
        _diver.Loop.PumpUntil(() => Sites.Count == 0);
        Assert.False(_diver.DiveSites.WasDeleted("elsewhere"));
    }

    [Fact]
    public void A_site_that_the_diver_has_deleted_here_stays_deleted()
    {
        TakeInFromElsewhere(Reef, "elsewhere");
        Answer("Shark Reef");
        _diver.Loop.PumpUntil(() => Sites.Count == 1);
        _diver.Loop.PumpUntil(_diver.DiveSites.RemoveDiveSite(Sites[0]));
        Integrator.Show(_diver.Cache.GetDiveLogList());
        var account = _diver.Profile.Session!.Account;
        _diver.OpenAccount("another diver");
        _diver.Loop.PumpUntil(_diver.Profile.SwitchProfileToActive(account));
        var next = _diver.Store(DivesAt(Wreck, 1, firstDay: 1))[0];
        Answer("Molokini");
        _diver.Loop.PumpUntil(() => SiteOf(next) is not null);
        Assert.Equal((2, "Molokini"), (_questions.Count, Assert.Single(Sites).Name));
    }

    [Theory]
    [InlineData(null, "Dahab")]
    [InlineData("Lighthouse", "Lighthouse")]
    public void A_site_that_the_diver_makes_is_there_at_once_and_gets_a_name_when_it_has_none(string? typed, string name)
    {
        var site = _diver.Loop.PumpUntil(Integrator.CreateDiveSite(Reef))!;
        Assert.Equal((null, Reef, site), (site.Name, site.Position, _diver.DiveSites.GetDiveSiteWithID(site.UniqueId)));
        if (typed is not null) _diver.Loop.PumpUntil(_diver.DiveSites.InsertOrUpdateDiveSite(site with { Name = typed, IsNamedByDiver = true }));
        Answer("Dahab", country: "Egypt");
        _diver.Loop.PumpUntil(() => Assert.Single(Sites).Country == "Egypt");
        Assert.Equal(site with { Name = name, IsNamedByDiver = typed is not null, Country = "Egypt" }, Sites[0]);
    }

    [Fact]
    public void A_site_that_was_made_for_a_dive_goes_with_its_last_dive_unless_the_diver_has_edited_it()
    {
        var dives = _diver.Store([.. DivesAt(Reef, 2), .. DivesAt(Wreck, 1, firstDay: 5)]);
        Answer("Shark Reef");
        Answer("Molokini");
        _diver.Loop.PumpUntil(() => dives.All(dive => SiteOf(dive) is not null));
        _diver.Loop.PumpUntil(_diver.DiveSites.InsertOrUpdateDiveSite(Sites.Single(site => site.Name == "Molokini") with { Country = "Hawaii" }));

        _diver.Loop.PumpUntil(Integrator.Show([dives[0], dives[2]]).DeleteWaypoint(Entry(dives[0])!));
        _diver.Loop.PumpUntil(Integrator.Show([dives[2]]).DeleteWaypoint(Entry(dives[2])!));
        _diver.Loop.PumpAll();
        Assert.Equal(["Molokini", "Shark Reef"], Sites.Select(site => site.Name).Order());
        _diver.Loop.PumpUntil(Integrator.Show([dives[1]]).DeleteWaypoint(Entry(dives[1])!));
        _diver.Loop.PumpUntil(() => Sites.Count == 1);
        Assert.Equal("Molokini", Sites[0].Name);
    }

    [Fact]
    public void A_dive_that_comes_while_the_site_there_is_being_removed_gets_a_new_one()
    {
        var dive = _diver.Store(DivesAt(Reef, 1))[0];
        Answer("Shark Reef");
        _diver.Loop.PumpUntil(() => SiteOf(dive) is not null);
        DiveLog next;
        using (var program = new SqliteConnection($"Data Source={DiveSiteDBFactory.GetUserDiveSiteDBPath(_diver.LogBook.DatabasePath)};Pooling=False"))
        {
            program.Open();
            using var command = program.CreateCommand();
            command.CommandText = "BEGIN IMMEDIATE";
            command.ExecuteNonQuery();
            // Another dive elsewhere stays, so that the log book is not empty.
            _diver.Store(DivesAt(default, 1, firstDay: 1));
            _diver.Loop.PumpUntil(_diver.Cache.DeleteAsync([DiveLogSerialNumberUtil.GetDiveID(dive)]));
            next = _diver.Store(DivesAt(Reef, 1, firstDay: 2))[0];
        }

        Answer("Yolanda Reef");
        _diver.Loop.PumpUntil(() => SiteOf(next) == "Yolanda Reef");
    }

    [Fact]
    public void A_recorded_position_that_nobody_has_looked_at_is_looked_up_at_the_next_start()
    {
        Integrator.UpdateSession(null);
        var dive = _diver.Store(DivesAt(Reef, 1))[0];
        Assert.Null(Entry(dive));
        Integrator.UpdateSession(_diver.Profile.Session);
        Answer("Shark Reef");
        _diver.Loop.PumpUntil(() => SiteOf(dive) == "Shark Reef");
    }

    public Task<IReadOnlyList<GeolocationSite>> GetLocationsWithName(string targetName, string languageCode) => throw new NotSupportedException();

    public Task<IReadOnlyList<GeolocationSite>> GetLocationsForCoordinates(GPSCoordinates coordinates, string languageCode)
    {
        var answer = new TaskCompletionSource<IReadOnlyList<GeolocationSite>>();
        _questions.Add((coordinates, answer));
        return answer.Task;
    }

    private static LogFile[] DivesAt(GPSCoordinates position, int count, int firstDay = 0, int status = 3) =>
    [
        .. SampleDives.Daily(count, firstDay).Select(dive =>
        {
            // Older ones record no position.
            dive.DiveLogHeader.LogVersion = dive.FinalLog.LogVersion = 17;
            foreach (var state in new RecordedState[] { dive.DiveLogHeader, dive.DiveLogFooter })
                (state.GnssStatus, state.GnssLatitude, state.GnssLongitude) = (status, (float)position.Latitude, (float)position.Longitude);
            return LogFile.Of(dive);
        }),
    ];

    /// <summary>A dive of which the cloud has only the id of its site.</summary>
    private DiveLog TakeInFromElsewhere(GPSCoordinates position, string siteId)
    {
        var row = ImportDiveUtil.ReadCvLogFile(_diver.Save(DivesAt(position, 1)[0])).Single().Open(now: 1).Row;
        var details = new DiveLogDetails(row.log_id) { GnssEntryLocation = new(MapWaypointSerializer.ConvertMapWaypointToString(new MapWaypoint(position, siteId))) };
        details.GnssEntryLocation.UpdateTimestamp();
        var record = new SyncV3Metadata { Id = row.log_id, LastModifiedServerTime = RemoteDateTime.UtcNow };
        _diver.Loop.PumpUntil(((ILocalCache)_diver.Cache).TakeInAsync(new() { Dives = [CloudDive.Decode(row)], Details = [(details, record)] }));
        return _diver.Cache.GetDiveLog(row.log_id)!;
    }

    private static MapWaypoint? Entry(DiveLog dive) => DiveLogWaypointUtils.GetEntryWaypoint(dive);

    /// <summary>Answers the next question, once it has been asked.</summary>
    private void Answer(string name, int? question = null, string? country = null)
    {
        var number = question ?? _questions.Count(asked => asked.Answer.Task.IsCompleted);
        _diver.Loop.PumpUntil(() => _questions.Count > number);
        var (position, answer) = _questions[number];
        answer.SetResult([new() { Name = "Far away" }, new() { Name = name, Country = country, Latitude = position.Latitude, Longitude = position.Longitude }]);
    }

    private string? SiteOf(DiveLog dive) => Entry(dive)?.LinkRefID is { Length: > 0 } id ? _diver.DiveSites.GetDiveSiteWithID(id)?.Name : null;

    private void Save(DiveLogWaypointContainer shown, MapWaypoint entry) => Assert.True(_diver.Loop.PumpUntil(
        shown.SaveWaypoint(entry with { MapWaypointInfo = new() { MapWaypointType = MapWaypointType.DiveEntry } })));
}
