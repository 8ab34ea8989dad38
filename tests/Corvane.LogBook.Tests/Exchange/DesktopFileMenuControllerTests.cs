using System.Text;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Exchange;

public sealed class DesktopFileMenuControllerTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly TemporaryFolder _folder = new();
    private readonly CapturedLog _log = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly ScriptedPorts _ports = new();
    private readonly SQLiteConnectionReference _connection = new();
    private readonly SelectionState _selection = new();
    private readonly LocalCache _cache;
    private readonly ProfileController _profile;
    private readonly DesktopFileMenuController _menu;

    public DesktopFileMenuControllerTests()
    {
        PersistentData.Folder = _folder.File("data");
        _cache = new(new DataService(_connection));
        _profile = new(_cache, _connection);
        _loop.PumpUntil(_profile.SwitchProfileToActive(UserAccounts.CreateNewUserAccount("diver", "Diver", email: null)));
        _menu = new(_profile, _cache, _selection);
    }

    private IEnumerable<(string Title, string Text)> Alerts => _ports.Alerts.Select(alert => (alert.Title, DisplayText.Plain(alert.Text)));

    public void Dispose()
    {
        _loop.PumpUntil(_profile.CloseAsync());
        PersistentData.Folder = null;
        _ports.Dispose();
        _loop.Dispose();
        _log.Dispose();
        _folder.Dispose();
        _settings.Dispose();
    }

    [Fact]
    public void Files_of_every_kind_become_dives_and_the_newest_is_selected()
    {
        var (wreck, lake) = (SampleDives.TrimixWreck(), SampleDives.LakeWeekend());
        _ports.ChosenPaths = [Save(LogFile.Of(SampleDives.RebreatherWall())), Save(LogFile.Of(wreck)), Save(LogFile.OfMemory(lake))];

        _loop.PumpUntil(_menu.BrowseForFiles());

        Assert.Equal(2 + lake.Count, _cache.GetDiveLogList().Count);
        var newest = _cache.GetDiveLogList().MaxBy(dive => dive.DiveLogHeader.Timestamp)!;
        Assert.Equal([DiveLogSerialNumberUtil.GetDiveID(newest)], _selection.SelectedDives);
        Assert.Equal(_selection.SelectedDives[0], _selection.LastSelectedUid);
        Assert.Equal([("file/import_complete", $"New dives: {2 + lake.Count}")], Alerts);
        Assert.Equal(_folder.Path, FileUtil.LastSavedPath);
    }

    [Fact]
    public void Each_bad_file_is_named_once_with_the_reason_and_the_others_go_on()
    {
        var good = Save(LogFile.Of(SampleDives.KelpForest()));
        var bad = Save(new("<color=red>bad.cvlogzp", [1, 2, 3]));
        var empty = Save(new("empty.cvlogdata", new byte[256]));
        var cut = Save(new("cut.cvlogdata", NativeLogWriter.Write(SampleDives.UnderIce())[..^128]));
        var unknown = Save(new("memory.cvlogdata", MemoryImageWriter.WriteImage(SampleDives.LakeWeekend())[..^128]));

        _loop.PumpUntil(_menu.ImportDropped([bad, empty, good, cut, unknown]));

        Assert.Equal(2, _cache.GetDiveLogList().Count);
        var (title, text) = Assert.Single(Alerts);
        Assert.Equal("file/import_complete", title);
        Assert.Equal(
            $"""
            New dives: 2

            Not imported:
            {bad}: it is damaged
            {empty}: there are no dives in it
            {unknown}: its end is missing, which names the dive computer

            These logs end before the dive does. Where your log book has more of a dive, that stays:
            cut.cvlogdata

            More info
            """.ReplaceLineEndings("\n"),
            text);
        Assert.Single(_ports.Alerts[0].Links!);
    }

    [Fact]
    public void Uddf_files_come_in_the_same_way_and_say_what_is_wrong_with_them()
    {
        var dives = new ForeignUddf().Write(SampleDives.Daily(20));
        var good = Save(new("good.UDDF", dives));
        var some = Save(new("some.uddf", Replace(dives, "<datetime>2025-10-25T08:58:02</datetime>", "")));
        var cut = Save(new("cut.uddf", dives[..^300]));
        var old = Save(new("old.uddf", Replace(dives, "version=\"3.2.0\"", "version=\"2.2.0\"")));
        _ports.ChosenPaths = [good, cut, old, some];

        _loop.PumpUntil(_menu.BrowseForFiles());

        Assert.Equal(20, _cache.GetDiveLogList().Count);
        Assert.Contains("uddf", Assert.Single(_ports.Choosers));
        var (title, text) = Assert.Single(Alerts);
        Assert.Equal("file/import_complete", title);
        Assert.Equal(
            $"""
            New dives: 20

            Not imported:
            {cut}: This file is not valid UDDF, or has no dives. Nothing was imported from it.
            {old}: This file is written in UDDF 2.2.0, which Corvane cannot read. Nothing was imported from it.
            {some}: dives without a date or an end: 1

            More info
            """.ReplaceLineEndings("\n"),
            text);

        static byte[] Replace(byte[] file, string part, string by) => Encoding.UTF8.GetBytes(Encoding.UTF8.GetString(file).Replace(part, by));
    }

    [Fact]
    public void The_same_file_twice_makes_one_dive()
    {
        var file = Save(LogFile.Of(SampleDives.UnderIce()));
        _loop.PumpUntil(_menu.ImportDropped([file, file]));
        _ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _loop.PumpUntil(_menu.ImportDropped([file]));

        Assert.Single(_cache.GetDiveLogList());
        Assert.Equal(
            [("file/import_complete", "New dives: 1"), ("file/data_overwrite", "file/overwrite_dives"), ("file/no_new_dives", "Already in your log book: 1")],
            Alerts);
    }

    [Fact]
    public void A_full_disk_is_told_once_as_what_it_is()
    {
        var files = SampleDives.Daily(60).Select(dive => Save(LogFile.Of(dive))).ToArray();
        var database = _connection.Connection!;
        database.Execute($"pragma max_page_count={database.QueryValues<int>("pragma page_count")[0] + 2}");

        _loop.PumpUntil(_menu.ImportDropped(files));

        Assert.Empty(_cache.GetDiveLogList());
        var (title, text) = Assert.Single(Alerts);
        Assert.Equal("common/stopped", title);
        Assert.StartsWith("The disk is full. What came in before is kept.", text);
        Assert.DoesNotContain(_folder.Path, text);
    }

    [Fact]
    public void A_dropped_folder_brings_the_log_files_in_it()
    {
        Directory.CreateDirectory(_folder.File("trip", "day 2"));
        Save(LogFile.Of(SampleDives.KelpForest()), "trip");
        var file = Save(LogFile.Of(SampleDives.UnderIce()), "trip", "day 2");
        File.Move(file, Path.ChangeExtension(file, "CVLOGZP"));
        Save(new("readme.txt", []), "trip");
        Directory.CreateSymbolicLink(_folder.File("trip", "day 2", "whole trip"), _folder.File("trip"));

        _loop.PumpUntil(_menu.ImportDropped([_folder.File("trip")]));

        Assert.Equal(2, _cache.GetDiveLogList().Count);
        Assert.Equal([("file/import_complete", "New dives: 2")], Alerts);
    }

    [Fact]
    public void A_folder_without_log_files_says_so()
    {
        Directory.CreateDirectory(_folder.File("trip"));
        _loop.PumpUntil(_menu.ImportDropped([_folder.File("trip")]));
        Assert.Equal([("file/nothing_imported", "file/no_log_files")], Alerts);
    }

    [Theory]
    [InlineData(AlertAnswer.Dismissed)]
    [InlineData(AlertAnswer.Closed)]
    public void Without_a_yes_nothing_is_imported(AlertAnswer answer)
    {
        _loop.PumpUntil(_menu.ImportDropped([Save(LogFile.Of(SampleDives.KelpForest()))]));
        _ports.Answers.Enqueue(answer);
        _loop.PumpUntil(_menu.ImportDropped([Save(LogFile.Of(SampleDives.UnderIce()))]));
        Assert.Single(_cache.GetDiveLogList());
        Assert.Equal(2, _ports.Alerts.Count);
    }

    [Fact]
    public void Another_log_book_brings_its_dives_with_what_was_written_about_them()
    {
        var path = _folder.File("other.db");
        using (var other = new DataService(path))
        {
            _loop.PumpUntil(other.UpdateDbToMinVersionAsync());
            var details = new DiveLogDetails("") { Notes = new("Cold") };
            _loop.PumpUntil(other.UpsertLogDataAsync(new DeliveredLog("cv-qnf", NativeLogWriter.Write(SampleDives.UnderIce()), "log", Details: details)));
        }

        _ports.ChosenPaths = [path];
        _loop.PumpUntil(_menu.BrowseForCorvaneDatabase());

        var dive = Assert.Single(_cache.GetDiveLogList());
        Assert.Equal("Cold", dive.DiveLogDetails.Notes.Value);
        Assert.Equal([dive.DiveID], _selection.SelectedDives);
        Assert.Equal(["other.db"], Directory.GetFiles(_folder.Path).Select(Path.GetFileName));
        Assert.Equal([("file/import_complete", "New dives: 1")], Alerts);
    }

    [Fact]
    public void A_log_book_without_dives_says_so()
    {
        LogBookFile.Open(_folder.File("other.db")).Dispose();
        _loop.PumpUntil(_menu.ImportDropped([_folder.File("other.db")]));
        Assert.Equal([("file/nothing_imported", $"Not imported:\n{_folder.File("other.db")}: there are no dives in it")], Alerts);
    }

    [Fact]
    public void A_file_that_is_no_log_book_is_refused()
    {
        File.WriteAllText(_folder.File("notes.db"), "Buy a new mask.");
        _loop.PumpUntil(_menu.ImportDropped([_folder.File("notes.db")]));
        Assert.Equal("file/info_not_compatible_database", Assert.Single(_ports.Alerts).Text);
    }

    [Fact]
    public void A_cancelled_import_keeps_what_it_has()
    {
        using var stop = new CancellationTokenSource();
        var log = NativeLogWriter.Write(SampleDives.UnderIce());

        var report = _loop.PumpUntil(FileImporterUtil.ImportFilesAsync(_cache, [.. Enumerable.Range(0, 1000).Select(i => $"{i}")], Read, stop.Token));

        Assert.True(report.IsCancelled);
        Assert.Equal(_cache.GetDiveLogList().Select(dive => dive.DiveID), report.DiveIds);
        Assert.Single(report.DiveIds);

        IEnumerable<DeliveredLog> Read(string path, CancellationToken cancellation)
        {
            stop.Cancel();
            return [new("cv-qnf", log, path)];
        }
    }

    private string Save(LogFile file, params string[] folders)
    {
        var path = _folder.File([.. folders, file.Name]);
        File.WriteAllBytes(path, file.Content);
        return path;
    }
}
