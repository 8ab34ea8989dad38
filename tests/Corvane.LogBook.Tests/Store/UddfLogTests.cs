/*
 * Writes UDDF files, imports them into a fresh log book and checks which dives are new, which are
 * recognised and whose values win. Most tests overwrite the one file at FilePath and call Import
 * again, so a repeated import meets the dives already stored. The time zone is often changed in
 * between, because a dive must be recognised wherever the file is read. The store's tasks are
 * driven by a main loop that the test pumps itself, through Do. Other tests cover the repair of
 * values from earlier data versions, the keeping of dive sites and the export of dives.
 */
using Corvane.Dives;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Store;
using Corvane.LogBook.Uddf;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.Store;

/// <summary>UDDF files on their way into a log book.</summary>
public sealed class UddfLogTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly DataService _store;

    /// <summary>
    /// Field initialisers run before this, so settings, folder and loop exist when the store opens
    /// its file.
    /// </summary>
    public UddfLogTests() => _store = LogBookFile.Open(_folder.File("dives.db"));

    private string FilePath => _folder.File("trips.uddf");

    /// <summary>
    /// The store closes first, as its database lies in the folder that is removed later.
    /// </summary>
    public void Dispose()
    {
        _store.Dispose();
        _loop.Dispose();
        _folder.Dispose();
        _settings.Dispose();
    }

    [Fact]
    public void An_import_that_is_stopped_goes_on_in_another_time_zone_with_the_dives_that_are_missing()
    {
        Write(new() { HasProfile = false }, 2_500);
        using var stop = new CancellationTokenSource();
        LogImport<string> first;
        using (new LocalTimeZone("Europe/Berlin"))
            first = Do(_store.UpsertLogDataAsync([FilePath], path => ImportDiveUtil.ReadUDDF(path), done => stop.CancelAfter(0), stop.Token));
        Assert.True(first.IsCancelled);
        Assert.InRange(first.NewIds.Count, 1, 2_499);
        // Even a stopped import must report exactly the ids it has stored.
        Assert.Equal(first.Ids.Order(), Do(_store.GetAllIdsAsync()).Order());

        using (new LocalTimeZone("Asia/Tokyo"))
        {
            var second = Import();
            // All 2500 ids are reported again, but only the missing ones as new. A key that
            // depended on the local zone would make the first dives new in Tokyo.
            Assert.Equal((2_500, 2_500 - first.NewIds.Count, false), (second.Ids.Count, second.NewIds.Count, second.IsCancelled));
        }

        var dives = Do(_store.GetDiveLogsAsync(Do(_store.GetAllIdsAsync()))).Dives;
        Assert.Equal(Enumerable.Range(1, 2_500), dives.Select(dive => dive.DiveLogHeader.DiveNumber).Order());
        // Distinct start times rule out that one dive was stored in place of another.
        Assert.Equal(2_500, dives.Select(dive => dive.DiveLogDetails.DiveDate).Distinct().Count());
    }

    [Fact]
    public void What_the_diver_has_corrected_is_newer_than_what_the_file_says()
    {
        // The correction below has to be later than the dive itself, so the clock is moved far
        // ahead first.
        _loop.Advance(TimeSpan.FromDays(1_000));
        Write(new(), 1);
        var id = Assert.Single(Import().Ids);
        var details = Do(_store.GetDiveLogsAsync([id])).Dives[0].DiveLogDetails;
        // A value from a file is stamped with the start of its dive in UTC, not with the time of
        // import. That lets a later correction win however often the file is imported.
        Assert.Equal(DateTime.SpecifyKind(details.DiveDate, DateTimeKind.Local).ToUniversalTime(), details.Site.Timestamp);
        details.Site.Value = "The wreck behind the pier";
        details.Site.UpdateTimestamp();
        Do(_store.AddOrUpdateDiveLogDetailsAsync(details));

        Import();

        Assert.Equal("The wreck behind the pier", Do(_store.GetDiveLogsAsync([id])).Dives[0].DiveLogDetails.Site.Value);
        // A second log book knows only the file's values, so merging the corrected details into it
        // tests the timestamps without help from the first store.
        using var second = LogBookFile.Open(_folder.File("second.db"));
        Do(second.UpsertLogDataAsync([FilePath], path => ImportDiveUtil.ReadUDDF(path)));
        var imported = Do(second.GetDiveLogsAsync([id])).Dives[0].DiveLogDetails;
        XmlNodeClassMergerTool.XmlNodeClassMerger(imported, details, imported);
        Assert.Equal("The wreck behind the pier", imported.Site.Value);
    }

    [Fact]
    public void A_file_that_comes_again_brings_what_was_not_found_in_it_before_but_nothing_that_the_diver_has_cleared()
    {
        _loop.Advance(TimeSpan.FromDays(1_000));
        Write(new(), 1);
        var id = Assert.Single(Import().Ids);
        var details = Do(_store.GetDiveLogsAsync([id])).Dives[0].DiveLogDetails;
        var (site, buddy) = (details.Site.Value, details.Buddy.Value);
        Assert.All([site, buddy], text => Assert.NotEqual("", text));
        // The site is emptied without a new timestamp, like a value never found in the file. The
        // buddy is emptied with one, which makes it the diver's own decision.
        details.Site = new("");
        details.Buddy.Value = "";
        details.Buddy.UpdateTimestamp();
        Do(_store.AddOrUpdateDiveLogDetailsAsync(details));

        Import();

        details = Do(_store.GetDiveLogsAsync([id])).Dives[0].DiveLogDetails;
        // The import fills the site again and leaves the buddy empty.
        Assert.Equal((site, ""), (details.Site.Value, details.Buddy.Value));
    }

    /// <summary>An earlier version has stored wrong figures and tanks with these dives. The diver has put one tank right since.</summary>
    [Fact]
    public void What_an_earlier_version_has_worked_out_wrongly_is_put_right_when_the_log_book_is_opened()
    {
        Write(new(), 2);
        var ids = Import().Ids;
        // The order is two UDDF dives, then one from a native log. The checks below rely on these
        // positions.
        string[] all = [.. ids, Do(_store.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(SampleDives.UnderIce()), "log")))];
        // The right values are read before the loop spoils them. The wrong tank has a gas of 255
        // percent oxygen, which no log could give.
        var (right, wrongTanks) = (Open(), new TankProfileData { GasProfiles = [new() { O2Percent = 255 }] }.ToJson());
        foreach (var dive in Open())
        {
            (dive.DiveLogDetails.TankProfileData.Value, dive.DiveLogDetails.DataVersion) = (wrongTanks, 5);
            // Only the second dive gets a new timestamp, so only its tanks count as edited by the
            // diver.
            if (dive.DiveID == ids[1]) dive.DiveLogDetails.TankProfileData.UpdateTimestamp();
            Do(_store.AddOrUpdateDiveLogDetailsAsync(dive.DiveLogDetails));
        }

        // Written past the store, so that every log has an old version and an average depth of 1
        // without being marked as changed.
        _store.Connection.Execute("UPDATE log_data SET table_version=5, calculated_values_from_samples=?", new DiveLogInterpretedLogData { AverageDepth = 1 }.ToJson());
        var before = KnownToSync();

        Do(_store.BringDivesUpToDateAsync(all));

        var stored = InOrder(Do(_store.GetDiveLogsByIdsAsync(all)));
        // The figures of both UDDF dives are worked out anew. The native dive keeps its 1.
        Assert.Equal([right[0].InterpretedLogData.AverageDepth, right[1].InterpretedLogData.AverageDepth, 1], stored.Select(dive => dive.InterpretedLogData.AverageDepth));
        // Only the first dive gets its tanks back: the second was edited by the diver, and the
        // third is not from UDDF.
        Assert.Equal([right[0].DiveLogDetails.TankProfileData.Value, wrongTanks, wrongTanks], stored.Select(dive => dive.DiveLogDetails.TankProfileData.Value));
        // The repair must leave the sync records as they were, or every repaired dive would look
        // like a change to be sent.
        Assert.Equal(before, KnownToSync());

        DiveLog[] Open() => InOrder(Do(_store.GetDiveLogsAsync(all)).Dives);

        // Sorts by position in the list of ids, so that the checks do not depend on the order in
        // which the store returns dives.
        DiveLog[] InOrder(IEnumerable<DiveLog> dives) => [.. dives.OrderBy(dive => Array.IndexOf(all, dive.DiveID))];

        string KnownToSync()
            => new { Logs = _store.LogDataTablePersistence.GetLogDataSyncInfo(all), Details = _store.Connection.FindAll<SyncV3MetadataDiveDetail>(all) }.ToJson();
    }

    [Fact]
    public void Another_log_book_of_an_earlier_version_brings_no_wrong_tanks()
    {
        Write(new(), 1);
        string? right;
        using (var other = LogBookFile.Open(_folder.File("other.db")))
        {
            var id = Do(other.UpsertLogDataAsync([FilePath], path => ImportDiveUtil.ReadUDDF(path))).Ids[0];
            right = Do(other.GetDiveLogAsync(id))!.DiveLogDetails.TankProfileData.Value;
            // The SQL bypasses the store and leaves the timestamps alone. The tanks are therefore
            // old, unedited data, while the note is something that must come over.
            other.Connection.Execute("UPDATE dive_details SET DataVersion=3, TankProfileData='{}', Notes='Turtles'");
        }

        Do(DiveLogExternalDatabaseUtil.ImportCvcDatabaseAsync(_folder.File("other.db"), _store));

        var details = Assert.Single(Do(_store.GetDiveLogsWithRawAsync())).DiveLogDetails;
        // The tanks match those read from the log before they were emptied, and the note is the
        // one from the other log book.
        Assert.Equal((right, "Turtles"), (details.TankProfileData.Value, details.Notes.Value));
    }

    /// <summary>An earlier version gave the second tank the second gas. The diver has only typed a pressure.</summary>
    [Fact]
    public void Another_log_book_of_an_earlier_version_brings_no_wrong_gases_with_a_typed_pressure()
    {
        using (var other = LogBookFile.Open(_folder.File("other.db")))
        {
            var details = Do(other.GetDiveLogAsync(Do(other.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(SampleDives.SidemountCave()), "log")))))!.DiveLogDetails;
            var profile = TankProfileSerializer.ConvertStringToTankProfileData(details.TankProfileData.Value)!;
            (profile.TankData[1].GasProfile, profile.TankData[1].GasEdited, profile.TankData[1].EndPressurePSI) = (profile.GasProfiles[1], null, "700");
            details.Tank2PressureEnd.Value = "700";
            details.Tank2PressureEnd.UpdateTimestamp();
            (details.TankProfileData.Value, details.DataVersion) = (TankProfileSerializer.ConvertTankProfileToString(profile), 3);
            // The tanks are stored as one value with one timestamp, so the typed pressure makes
            // the wrong gas look just as new. The import has to tell them apart inside the
            // profile.
            details.TankProfileData.UpdateTimestamp();
            Do(other.AddOrUpdateDiveLogDetailsAsync(details));
        }

        Do(DiveLogExternalDatabaseUtil.ImportCvcDatabaseAsync(_folder.File("other.db"), _store));

        var tank = TankProfileSerializer.ConvertStringToTankProfileData(Assert.Single(Do(_store.GetDiveLogsWithRawAsync())).DiveLogDetails.TankProfileData.Value)!.TankData[1];
        // The gas comes from the log again, with 32 percent oxygen, and the typed 700 stays.
        Assert.Equal((32, "700"), (tank.GasProfile!.O2Percent, tank.EndPressurePSI));
    }

    [Fact]
    public void The_sites_of_the_dives_are_kept_before_the_import_ends()
    {
        Write(new(), 3);
        OrrerySyncSetup.InitOrrerySync();
        using var sites = new DiveSiteRepository();
        // The store calls this during the import. Without it the dives would come in and their
        // sites would not be kept.
        _store.KeepDiveSites = sites.KeepArrived;

        Import();

        // A separate reader opens the database as soon as the import returns, so sites still
        // waiting to be written would be missed.
        var stored = Do(new DiveSiteDB(_folder.File("divesites.db")).GetAllDiveSites());
        Assert.Equal(["Blue Hole, Dahab", "Pier, Gozo", "Steinbruch Horka, Sachsen"], stored.Select(GeolocationSiteUtil.GetAssembledNameAndLoc).Order());
    }

    [Fact]
    public void Dives_whose_sites_cannot_be_kept_are_there_and_the_import_says_why_it_ended()
    {
        Write(new(), 3);
        using var sites = new DiveSiteRepository();
        _store.KeepDiveSites = sites.KeepArrived;
        // A folder in the place of the database file makes SQLite fail to open it.
        Directory.CreateDirectory(_folder.File("divesites.db"));

        var import = Import();

        // The error comes back in the result instead of being thrown, and the ids still name the
        // dives that were stored.
        Assert.IsType<SqliteException>(import.StoreError);
        Assert.Equal(Do(_store.GetAllIdsAsync()).Order(), import.Ids.Order());
        Assert.NotEmpty(import.Ids);
    }

    [Fact]
    public void One_bad_dive_costs_no_other()
    {
        Write(new(), 20);
        // Empties the start time of one dive among 20, without which it cannot be imported.
        File.WriteAllText(FilePath, File.ReadAllText(FilePath).Replace("<datetime>2025-10-25T08:58:02</datetime>", "<datetime />"));
        var import = Import();
        Assert.Equal(19, import.NewIds.Count);
        Assert.Equal([(FilePath, "XML_INVALID_DIVE_INFO_MISSING_COMPULSORY_DATA")], import.Failures.Select(failure => (failure.Source, failure.Error.Message)));
    }

    [Theory]
    [InlineData("trips.uddf", "trips.uddf")]
    [InlineData("../Setup.exe", "Setup.uddf")]
    public void A_stored_dive_can_be_had_as_a_file_that_brings_it_again(string name, string fileName)
    {
        Write(new(), 2);
        var id = Import().Ids[1];
        var row = _store.LogDataTablePersistence.GetLogData(id)!;
        row.file_name = name;
        // The suggested name drops the folder and takes the format's own ending, so "../Setup.exe"
        // becomes "Setup.uddf".
        var file = LogDataDiscriminator.GetFormatHandler("UDDF")!.ExtractLogDataForFile(row);
        Assert.Equal(fileName, file.SuggestedFileName);
        // The file of two dives is replaced by the export of one. Importing it must give the id of
        // that dive alone.
        File.WriteAllBytes(FilePath, file.DataFileBytes);
        Assert.Equal([id], Import().Ids);
    }

    [Fact]
    public void A_dive_that_was_exported_is_known_when_its_file_comes_back()
    {
        Write(new(), 1);
        string[] ids = [Import().Ids[0], Do(_store.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(SampleDives.UnderIce()), "log")))];
        foreach (var id in ids)
        {
            var dive = Do(_store.GetDiveLogAsync(id))!;
            (dive.DiveLogDetails.Notes.Value, dive.DiveLogDetails.DiveDate) = ("Cold", dive.DiveLogDetails.DiveDate.AddHours(-5));
            Do(_store.AddOrUpdateDiveLogDetailsAsync(dive.DiveLogDetails));
            // The second file is from somebody who has the dive from the first.
            foreach (var key in new[] { id, $"{id}-{dive.DiveLogHeader.Timestamp}" })
            {
                dive.DiveID = key;
                using (var file = File.Create(FilePath)) UDDFDiveExportCreator.Write(file, dive, dive.DiveLogSamples);

                var import = Import();

                // Both forms of the key, plain and with the timestamp appended, must lead to the
                // stored dive and add none.
                Assert.Equal([id], import.Ids);
                Assert.Empty(import.NewIds);
                Assert.Equal("Cold", Do(_store.GetDiveLogAsync(id))!.DiveLogDetails.Notes.Value);
            }
        }

        // Importing the exported file must not replace the native log by the UDDF text, which
        // would lose the recording.
        Assert.Equal("cv-qnf", _store.LogDataTablePersistence.GetLogData(ids[1])!.format);
    }

    /// <summary>Divers have typed off their paper log books: the key of such a dive ends in few digits, or in 0.</summary>
    [Theory]
    [InlineData("1965-07-03T10:00:00")]
    [InlineData("1972-07-03T10:00:00")]
    public void A_dive_of_long_ago_is_known_when_its_file_comes_back(string start)
    {
        // 1965 lies before 1970, where Unix time begins, and 1972 only shortly after it.
        File.WriteAllText(FilePath, new UddfText { Start = start }.ToString());
        var id = Assert.Single(Import().NewIds);
        var dive = Do(_store.GetDiveLogAsync(id))!;
        using (var file = File.Create(FilePath)) UDDFDiveExportCreator.Write(file, dive, dive.DiveLogSamples);
        using var zone = new LocalTimeZone("Asia/Tokyo");
        Assert.Equal([id], Import().Ids);
    }

    /// <summary>Some programs give every dive another id in each export, and tell its start in UTC.</summary>
    [Theory]
    [InlineData(true, "")]
    [InlineData(true, "Z")]
    [InlineData(false, "Z")]
    public void A_second_export_with_other_ids_brings_only_what_is_new(bool hasProfile, string zoneOfFile)
    {
        using var home = new LocalTimeZone("Europe/Berlin");
        Export("dive", 30);
        var ids = Import().NewIds;
        Export("export2-", 31);
        using var zone = new LocalTimeZone("Asia/Tokyo");
        var import = Import();
        // The second file has the 30 known dives and one more, so 31 ids are reported and one of
        // them is new.
        Assert.Equal((31, 1), (import.Ids.Count, import.NewIds.Count));
        Assert.Equal(ids.Concat(import.NewIds).Order(), Do(_store.GetAllIdsAsync()).Order());

        void Export(string id, int count)
        {
            Write(new() { HasProfile = hasProfile }, count);
            // Only the front of each id is replaced and its number stays. The suffix is added to
            // the same digits, so "Z" turns a local time into one in UTC.
            File.WriteAllText(FilePath, File.ReadAllText(FilePath).Replace("<dive id=\"dive", $"<dive id=\"{id}").Replace("</datetime>", $"{zoneOfFile}</datetime>"));
        }
    }

    /// <summary>Buddies type the same depth and time, for which programs draw the same few waypoints.</summary>
    [Theory]
    [InlineData(20, "Ama", "Ama", 1)]
    [InlineData(20, "Ama", "Jo", 1)]
    [InlineData(19, "Ama", "Ama", 1)]
    [InlineData(19, "Ama", "Jo", 2)]
    [InlineData(0, "Ama", "Ama", 1)]
    [InlineData(0, "Ama", "Jo", 2)]
    public void Dives_of_two_files_are_one_if_nothing_but_the_id_tells_them_apart(int points, string diver, string buddy, int dives)
    {
        // With 20 points the profile alone makes two dives one, even with different buddies. With
        // 19 or none it is too weak, and another buddy means another dive.
        foreach (var (id, name) in new[] { ("a", diver), ("b", buddy) })
        {
            File.WriteAllText(FilePath, Uddf(id, points, name));
            Import();
        }

        Assert.Equal(dives, Do(_store.GetAllIdsAsync()).Length);
    }

    /// <summary>In the second file a dive may come before the one that is known by its id, and not in the same transaction.</summary>
    [Theory]
    [InlineData("ab", "ab", 2)]
    [InlineData("ab", "cd", 2)]
    [InlineData("a", "ba", 2)]
    [InlineData("a", "bca", 3)]
    [InlineData("ab", "cba", 3)]
    public void Dives_of_one_file_stay_as_many_as_they_have_ids(string first, string second, int dives)
    {
        // Each letter is the id of a dive that is otherwise the same. From "a" and then "bca", a
        // is known by its id, so b and c are both new and make three. From "ab" and "cd", the two
        // new ids are matched to the two known dives. The second file comes twice, as a repeat
        // must add nothing.
        foreach (var file in new[] { first, second, second })
        {
            foreach (var isTogether in new[] { true, false })
            {
                var stored = 0;
                var import = Do(_store.UpsertLogDataAsync([file], ids => ids.SelectMany((id, before) =>
                {
                    // When not together, the reader holds back each dive until all before it are
                    // reported as stored, so they cannot share a transaction.
                    Assert.True(isTogether || SpinWait.SpinUntil(() => stored == before, Patience.Longest));
                    return Read(id);
                }), done => stored = done));
                Assert.Empty(import.Failures);
                Assert.Equal(file.Length, import.Ids.Count);
            }
        }

        Assert.Equal(dives, Do(_store.GetAllIdsAsync()).Length);
        // Details left behind by a dive that was merged into another would show here.
        Assert.Equal(dives, _store.Connection.QueryValues<string>("SELECT DiveId FROM dive_details").Count);

        IEnumerable<DeliveredLog> Read(char id)
        {
            File.WriteAllText(FilePath, Uddf($"{id}", 30, "Ama"));
            // Reads to the end at once, because the next id overwrites the same file.
            return [.. ImportDiveUtil.ReadUDDF(FilePath)];
        }
    }

    [Theory]
    [InlineData("Wrist", "Wrist", 1)]
    [InlineData("Wrist", "Console", 2)]
    [InlineData("Wrist", null, 2)]
    public void What_two_dive_computers_have_recorded_are_two_dives(string one, string? other, int dives)
    {
        foreach (var (id, computer) in new[] { ("a", one), ("b", other) })
        {
            // Without a computer the owner is left out altogether. A file that names one and a
            // file that names none then count as two recordings.
            var owner = computer is null ? "" : $"<owner><equipment><divecomputer id=\"c\"><model>{computer}</model></divecomputer></equipment></owner>";
            File.WriteAllText(FilePath, Uddf(id, 30, "Ama").Replace("<diver>", "<diver>" + owner));
            Import();
        }

        Assert.Equal(dives, Do(_store.GetAllIdsAsync()).Length);
    }

    /// <summary>Some programs number the dives of each file from 1, and tell only the minute of their start.</summary>
    [Theory]
    [InlineData("<serialnumber>1</serialnumber>", 1, "<serialnumber>2</serialnumber>", 2, 2)]
    [InlineData("<model>Wrist</model>", 1, "<serialnumber>1</serialnumber><model>Wrist</model>", 1, 1)]
    [InlineData("<model>Wrist</model>", 1, "", 2, 1)]
    public void Dives_with_the_same_id_are_two_if_different_dive_computers_have_recorded_them(string one, int interval, string other, int otherInterval, int dives)
    {
        // The first round brings the dives, and the later ones must add none, the last of them in
        // another zone.
        foreach (var zone in new[] { "Europe/Berlin", "Europe/Berlin", "Asia/Tokyo" })
        {
            using var local = new LocalTimeZone(zone);
            foreach (var (computer, seconds) in new[] { (one, interval), (other, otherInterval) })
            {
                // The interval stretches the profile: 30 points end after 30 or after 60 seconds.
                // In the last case the profiles differ, yet a file that names no computer is no
                // proof of a second one.
                var samples = string.Concat(Enumerable.Range(1, 30).Select(point => $"<waypoint><depth>18</depth><divetime>{point * seconds}</divetime></waypoint>"));
                File.WriteAllText(FilePath, new UddfText
                {
                    Shared = $"<diver><owner><equipment><divecomputer id=\"c\">{computer}</divecomputer></equipment></owner></diver>",
                    Samples = samples,
                }.ToString());
                Import();
            }

            Assert.Equal(dives, Do(_store.GetAllIdsAsync()).Length);
        }
    }

    /// <summary>Which may look like the key of a dive, or like one within another.</summary>
    [Theory]
    [InlineData("dive_202405010900")]
    [InlineData("202405010900")]
    [InlineData("12345678901234567890123")]
    [InlineData("-202405010900")]
    [InlineData("a-202405010900-202405010900")]
    [InlineData("")]
    public void A_dive_with_any_id_comes_in_once(string id)
    {
        File.WriteAllText(FilePath, new UddfText().ToString().Replace("id=\"dive\"", $"id=\"{id}\""));
        var ids = Import().NewIds;
        Assert.Single(ids);
        using var zone = new LocalTimeZone("Asia/Tokyo");
        // The key made from such an id must be found again, even if the id is empty or ends like a
        // timestamp.
        Assert.Equal(ids, Import().Ids);
    }

    /// <summary>
    /// Depth, duration and start are the same in each file, so only the id, the number of points
    /// and the buddy can tell two dives apart. With 0 points there are no samples, but depth and
    /// duration remain.
    /// </summary>
    private static string Uddf(string id, int points, string buddy) => new UddfText
    {
        Before = "<link ref=\"b\" />",
        Shared = $"<diver><buddy id=\"b\"><personal><firstname>{buddy}</firstname></personal></buddy></diver>",
        Samples = string.Concat(Enumerable.Range(1, points).Select(point => $"<waypoint><depth>18</depth><divetime>{point * 60}</divetime></waypoint>")),
        After = "<greatestdepth>18</greatestdepth><diveduration>2700</diveduration>",
    }.ToString().Replace("<dive id=\"dive\"", $"<dive id=\"{id}\"");

    /// <summary>
    /// Replaces the file. A larger count holds the dives of a smaller one too, which the tests of
    /// repeated imports rely on.
    /// </summary>
    private void Write(ForeignUddf file, int count)
    {
        using var stream = File.Create(FilePath);
        file.Write(SampleDives.Daily(count), stream);
    }

    private LogImport<string> Import() => Do(_store.UpsertLogDataAsync([FilePath], path => ImportDiveUtil.ReadUDDF(path)));

    /// <summary>
    /// Work posted to the main loop runs only while the test pumps it, so blocking on the task
    /// instead could wait forever.
    /// </summary>
    private T Do<T>(Task<T> task) => _loop.PumpUntil(task);

    private void Do(Task task) => _loop.PumpUntil(task);
}
