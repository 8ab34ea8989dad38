/*
 * Exports stored dives through the diver's menu into a temporary folder, then checks the files,
 * the alert and, by importing into a fresh account, whether the dives come back unchanged. Store
 * leaves its dives selected, and the menu exports the selection to the path waiting in
 * ChosenPaths. Export pumps the loop until the menu's task has ended, so a test can look at the
 * results at once. Small formats at the end, registered in the place of PDF, fail, change a
 * setting or wait at a known moment.
 */
using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using Corvane.Dives;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Newtonsoft.Json;

namespace Corvane.LogBook.Tests.Exchange;

public sealed class ExportTests : IDisposable
{
    private readonly DiverWithLogBook _diver = new();
    private readonly string _target;

    public ExportTests()
    {
        _target = _diver.Folder.File("my.exports");
        Directory.CreateDirectory(_target);
        // The answer to the question for a path has to be ready before an export starts. Tests
        // that want a single file replace it.
        _diver.Ports.ChosenPaths = [_target];
    }

    /// <summary>All that make files, but for paper, which has tests of its own.</summary>
    public static TheoryData<ExportFormat> FileFormats => [.. Enum.GetValues<ExportFormat>().Except([ExportFormat.PDF, ExportFormat.Avelo, ExportFormat.DiveCorvane])];

    /// <summary>
    /// Sorted by character code, because Directory.GetFiles promises no order.
    /// </summary>
    private string[] Files => [.. Directory.GetFiles(_target).Select(file => Path.GetFileName(file)).Order(StringComparer.Ordinal)];

    public void Dispose() => _diver.Dispose();

    [Fact]
    public void Every_dive_has_its_file_in_the_folder_whatever_the_diver_calls_it()
    {
        var dives = _diver.Store(SampleDives.Daily(4).Select(LogFile.Of));
        // With one date for all, the two dives numbered 7 would get the same file name.
        foreach (var dive in dives) dive.DiveLogDetails.DiveDate = new(2026, 5, 3);
        // A slash kept in the name would point to another folder, and "../x" even out of the
        // chosen one.
        foreach (var (dive, number) in dives.Zip(["12/3", "../x", "7", "7"])) dive.DiveLogDetails.DiveNumber = new(number);

        Export(ExportFormat.ZXU);

        // Slashes become underscores, and the second 7 gets " (2)". It sorts before its twin
        // because a space comes before a dot.
        Assert.Equal(["Talvin[31F4A82C]#.._x_2026-05-03.zxu", "Talvin[31F4A82C]#12_3_2026-05-03.zxu", "Talvin[31F4A82C]#7_2026-05-03 (2).zxu", "Talvin[31F4A82C]#7_2026-05-03.zxu"], Files);
        Assert.Equal([("file/export_complete", $"Dives saved: 4 of 4\n{_target}")], _diver.Alerts);
        Assert.Equal(_target, Preferences.GetText("ExportLastSavedPath"));
    }

    [Theory]
    [MemberData(nameof(FileFormats))]
    public void Several_dives_leave_in_every_format(ExportFormat format)
    {
        _diver.Store(LogFile.Of(SampleDives.PartnerReef()), LogFile.Of(SampleDives.UnderIce()));

        Export(format);

        // Only one of the two dives was made with Avelo, so that format must leave the other out
        // and say so.
        Assert.Equal(format == ExportFormat.CSV_Avelo ? "file/export_incomplete" : "file/export_complete", Assert.Single(_diver.Alerts).Title);
        // A single dive's file has the same. That of tables with the partner's data only begins so.
        var extensions = new ExportFormatGetter().GetExporterForFileType(format)!.Extensions;
        Assert.All(Files, file => Assert.Contains(extensions, extension => Path.GetExtension(file).StartsWith($".{extension}", StringComparison.Ordinal)));
    }

    [Fact]
    public void All_dives_of_an_export_have_the_same_units()
    {
        _diver.Store(SampleDives.Daily(2).Select(LogFile.Of));
        // Takes the place of the PDF export for this test, so that the menu runs the small format
        // below.
        _diver.Menu.AddFormat(ExportFormat.PDF, new FormatWithUnits());
        Export(ExportFormat.PDF);
        // The unit becomes 1 while the first dive is written. Reading the live setting would give
        // "1" for the second, so the export has to keep the unit it began with. The next line
        // proves that the change did take place.
        Assert.Equal(["0", "0"], Directory.GetFiles(_target).Select(File.ReadAllText));
        Assert.Equal(1, Settings.WeightUnit);
    }

    /// <summary>
    /// The cultures would show in any text written without a fixed one: German puts a comma into
    /// decimals, and the Thai calendar calls 2026 the year 2569. The zones would show in times that
    /// are read as local when they are not.
    /// </summary>
    [Theory]
    [InlineData("UTC", "en-US")]
    [InlineData("Australia/Sydney", "de-DE")]
    [InlineData("Asia/Bangkok", "th-TH")]
    public void Dives_come_back_from_JSON_and_from_a_log_book_of_their_own_as_they_were(string zone, string culture)
    {
        using var place = new LocalTimeZone(zone);
        var former = CultureInfo.CurrentCulture;
        CultureInfo.CurrentCulture = new(culture);
        try
        {
            var dives = _diver.Store(SampleDives.Files());
            // The first dive gets the first field, the second dive the second, until either list
            // ends. The text has quotes, a line break, a tab and letters beyond ASCII, which must
            // survive both JSON and the database.
            foreach (var (dive, field) in dives.Zip(DetailsField.All)) field.Set(dive.DiveLogDetails, new("12,5 \"süß\"\r\n\t€") { Timestamp = new(2026, 1, 2, 3, 4, 5, DateTimeKind.Utc) });
            // Describe rebuilds the cache, so the edits have to be saved before it is called.
            foreach (var dive in dives) dive.DiveLogDetails.SaveDiveLogDetails!();
            var before = Describe();

            Export(ExportFormat.JSON);
            // Listed before the database goes into the same folder, so these are the JSON files
            // alone.
            var files = Directory.GetFiles(_target);
            _diver.Ports.ChosenPaths = [Path.Combine(_target, "dives.db")];
            _diver.Loop.PumpUntil(_diver.Menu.ExportSelectedDivesAsDB());

            // Each way back gets an empty account. In a shared one, dives from the database could
            // hide what the JSON files lack.
            _diver.OpenAccount("copy");
            _diver.Loop.PumpUntil(_diver.Menu.ImportDropped([Path.Combine(_target, "dives.db")]));
            Assert.Equal(before, Describe());

            _diver.OpenAccount("second copy");
            // Whoever wrote the file may have none where there is no text.
            File.WriteAllText(files[0], Regex.Replace(File.ReadAllText(files[0]), "\"(Other3|Symptoms)\":\\s*\\{[^}]*\\}", "\"$1\": null"));
            _diver.Loop.PumpUntil(_diver.Menu.ImportDropped(files));
            Assert.Equal(before, Describe());
        }
        finally
        {
            CultureInfo.CurrentCulture = former;
        }
    }

    [Fact]
    public void A_dive_of_another_program_keeps_its_key_in_JSON_and_its_file_counts_more()
    {
        File.WriteAllBytes(_diver.Folder.File("dives.uddf"), new ForeignUddf { HasUnevenIntervals = true }.Write([SampleDives.KelpForest()]));
        _diver.Loop.PumpUntil(_diver.Menu.ImportDropped([_diver.Folder.File("dives.uddf")]));
        var dive = Assert.Single(_diver.Cache.GetDiveLogList());
        var samples = _diver.Cache.GetRawDiveLogRecords(dive.DiveID);
        var json = Path.Combine(_target, "dive.json");
        _diver.Ports.ChosenPaths = [json];
        Export(ExportFormat.JSON);

        // The dive is still in this log book. Importing its JSON must not replace the stored UDDF,
        // which is the fuller source.
        _diver.Loop.PumpUntil(_diver.Menu.ImportDropped([json]));
        Assert.Equal("uddf", _diver.LogBook.Find<log_data>(dive.DiveID)!.format);

        _diver.OpenAccount("copy");
        _diver.Loop.PumpUntil(_diver.Menu.ImportDropped([json]));
        var copy = Assert.Single(_diver.Cache.GetDiveLogList());
        Assert.Equal((dive.DiveID, -1, dive.InterpretedLogData.AverageDepth), (copy.DiveID, copy.DiveLogHeader.SampleRateMs, copy.InterpretedLogData.AverageDepth));
        var copied = _diver.Cache.GetRawDiveLogRecords(dive.DiveID);
        // Time is set to 0 in the copies, so it alone may differ here. The next line compares the
        // seconds since the start instead.
        Assert.Equal(samples.ToJson(), copied.Select(sample => sample with { Time = 0 }).ToJson());
        Assert.Equal(samples.Select(sample => sample.TimeSinceStartInSeconds), copied.Select(sample => sample.TimeSinceStartInSeconds));
    }

    /// <summary>Its first sample stands behind a record that the table lacks, so the position is no time.</summary>
    [Fact]
    public void A_dive_from_an_older_table_keeps_its_times_in_JSON()
    {
        var dive = SampleDives.KelpForest();
        // Without the records that have raw bytes, the remaining samples get the times 10,000,
        // 20,000, 30,000 and so on.
        dive.DiveLogSamples = [.. dive.DiveLogSamples.Where(sample => sample.RawBytes is null).Select((sample, index) => sample with { Time = (index + 1) * 10_000 })];
        var id = Assert.Single(_diver.Loop.PumpUntil(_diver.Cache.UpsertLogDataAsync([dive], log => [ImportDiveUtil.ReadDiveLog(log)], DiveOrigin.File)).Ids);
        // The dive came through the cache and not through Store, so it has to be selected by hand.
        _diver.Selection.SelectOnly(id);
        var json = Path.Combine(_target, "dive.json");
        _diver.Ports.ChosenPaths = [json];
        Export(ExportFormat.JSON);

        _diver.OpenAccount("copy");
        _diver.Loop.PumpUntil(_diver.Menu.ImportDropped([json]));

        // Seconds count from the first sample: 10,000, 20,000 and 30,000 less 10,000 each, divided
        // by 1,000, give 0, 10 and 20.
        Assert.Equal([0, 10, 20], _diver.Cache.GetRawDiveLogRecords(id).Take(3).Select(sample => sample.TimeSinceStartInSeconds));
    }

    [Fact]
    public void Logs_of_dive_computers_leave_byte_for_byte()
    {
        var log = SampleDives.UnderIce();
        var dive = Assert.Single(_diver.Store(LogFile.Of(log)));
        // Only the folder of this path matters: the logs are named after the dive's id and its
        // source file, and no "ice" file appears.
        _diver.Ports.ChosenPaths = [Path.Combine(_target, "ice.cvlogzp")];
        var name = $"sf_{dive.DiveID}_{Path.GetFileNameWithoutExtension(LogFile.Of(log).Name)}";

        Export(ExportFormat.SOURCE);
        Export(ExportFormat.SOURCE);
        // The first file is held open without sharing during this third export, which therefore
        // cannot write there and reports the name with "_0".
        using (File.Open(Path.Combine(_target, name + ".cvlogdata"), FileMode.Open, FileAccess.ReadWrite, FileShare.None)) Export(ExportFormat.SOURCE);

        Assert.Equal([name + ".cvlogdata", name + "_0.cvlogdata"], Files);
        Assert.All(Files, file => Assert.Equal(NativeLogWriter.Write(log), File.ReadAllBytes(Path.Combine(_target, file))));
        Assert.Equal(("file/export_complete", $"Saved: {Path.Combine(_target, name)}_0.cvlogdata"), _diver.Alerts[^1]);
    }

    [Theory]
    [InlineData(ExportFormat.CSV)]
    [InlineData(ExportFormat.CSV_SUMMARY)]
    public void A_dive_that_cannot_be_read_is_named_and_the_others_go_on(ExportFormat format)
    {
        var dives = _diver.Store(SampleDives.Daily(4).Select(LogFile.Of));
        // Cut to 500 bytes, the second dive's log is there but unreadable; the third loses its row
        // altogether. The two have to be reported with different reasons.
        _diver.LogBook.Execute("UPDATE log_data SET data_bytes_1=substr(data_bytes_1,1,500) WHERE log_id=?", dives[1].DiveID);
        _diver.LogBook.Execute("DELETE FROM log_data WHERE log_id=?", dives[2].DiveID);

        Export(format);

        var (title, text) = Assert.Single(_diver.Alerts);
        Assert.Equal("file/export_incomplete", title);
        Assert.StartsWith("Dives saved: 2 of 4", text);
        Assert.EndsWith($"Not saved:\n{NameOf(dives[1])}: it is damaged\n{NameOf(dives[2])}: its log is missing", text);
        // CSV makes a file for each dive that was saved. The summary puts them into one, with one
        // line more than the two dives.
        if (format == ExportFormat.CSV) Assert.Equal([$"{NameOf(dives[0])}.csv", $"{NameOf(dives[3])}.csv"], Files);
        else Assert.Equal(3, File.ReadAllLines(Path.Combine(_target, Assert.Single(Files))).Length);
    }

    [Fact]
    public void What_was_written_of_a_dive_that_fails_is_in_no_other_dive_s_file()
    {
        var dives = _diver.Store(SampleDives.Daily(3).Select(LogFile.Of));
        // The second dive fails after its id is written. If the export used its buffer again
        // without emptying it, that id would turn up in the third dive's file.
        _diver.Menu.AddFormat(ExportFormat.PDF, new FragileFormat(dives[1]));
        Export(ExportFormat.PDF);
        // Compared as sets, since the files come in no certain order.
        Assert.Equal(new[] { dives[0].DiveID, dives[2].DiveID }.ToHashSet(), Directory.GetFiles(_target).Select(File.ReadAllText).ToHashSet());
    }

    [Fact]
    public void Of_many_missing_dives_the_first_are_named()
    {
        var dives = _diver.Store(SampleDives.Daily(13).Select(LogFile.Of));
        // Twelve of thirteen dives lose their logs. The alert names ten, dives[1] to dives[10],
        // and counts the other two.
        _diver.LogBook.Execute("DELETE FROM log_data WHERE log_id<>?", dives[0].DiveID);
        Export(ExportFormat.UDDF);
        Assert.EndsWith($"{NameOf(dives[10])}: its log is missing\nand 2 more", Assert.Single(_diver.Alerts).Text);
    }

    /// <summary>
    /// With a file for each dive, the two finished before the cancelling stay. The summary is one
    /// table for all five, so half of it must not be left behind.
    /// </summary>
    [Theory]
    [InlineData(ExportFormat.CSV, 2)]
    [InlineData(ExportFormat.CSV_SUMMARY, 0)]
    public void A_cancelled_export_leaves_whole_files_only(ExportFormat format, int files)
    {
        var dives = _diver.Store(SampleDives.Daily(5).Select(LogFile.Of));
        using var cancel = new CancellationTokenSource();
        var exporter = new ExportFormatGetter().GetExporterForFileType(format)!;

        // Called without the menu, because the test needs its own token and the report. The
        // callback cancels when the progress reaches 2.
        var report = new DiveFileExporter(format, exporter, dives, new(_target, isFolder: true), (number, _) => CancelAt(number), cancel.Token).Export(_diver.LogBook.DatabasePath);

        Assert.Equal((true, files, files), (report.IsCancelled, report.Written.Count, report.Files.Count));
        Assert.Equal(report.Files.Order(StringComparer.Ordinal), Files.Select(file => Path.Combine(_target, file)));

        void CancelAt(int number)
        {
            if (number == 2) cancel.Cancel();
        }
    }

    [Fact]
    public void Whoever_opens_another_account_meanwhile_reads_how_far_the_export_came()
    {
        _diver.Store(SampleDives.Daily(3).Select(LogFile.Of));
        // Has to be built before the export starts. Cancellation callbacks run in reverse order,
        // so those the export registers later are told before the first dive is let go.
        var slow = new SlowFormat(_diver.Profile.Session!.Cancellation);
        _diver.Menu.AddFormat(ExportFormat.PDF, slow);
        var export = _diver.Menu.ExportAs(ExportFormat.PDF);
        // Without this wait the account could change before the first dive is begun, and the count
        // below would not be certain.
        _diver.Loop.PumpUntil(slow.Begun);
        _diver.OpenAccount("other");
        _diver.Loop.PumpUntil(export);
        var (title, text) = Assert.Single(_diver.Alerts);
        Assert.Equal("common/stopped", title);
        Assert.StartsWith("Dives saved: 1 of 3", text);
    }

    [Fact]
    public void Only_the_partners_dives_have_the_partners_data()
    {
        var dives = _diver.Store(LogFile.Of(SampleDives.PartnerReef()), LogFile.Of(SampleDives.UnderIce()));
        // One dive with the partner's data is enough for this to be true; below, with only the
        // other dive selected, it is false.
        Assert.True(_diver.Menu.HasSelectedAveloDive);
        Export(ExportFormat.CSV_Avelo);
        Assert.Equal([$"{NameOf(dives[0])}.csv_avelo"], Files);
        Assert.EndsWith($"Not saved:\n{NameOf(dives[1])}: it was not made with Avelo", Assert.Single(_diver.Alerts).Text);
        _diver.Selection.SelectOnly(dives[1].DiveID);
        Assert.False(_diver.Menu.HasSelectedAveloDive);
    }

    [Fact]
    public void A_folder_that_cannot_be_written_ends_the_export()
    {
        _diver.Store(SampleDives.Daily(2).Select(LogFile.Of));
        // The folder is gone, but ChosenPaths still names it, as if it had vanished after the
        // diver chose it.
        Directory.Delete(_target);
        Export(ExportFormat.XML);
        // A missing folder concerns all dives alike, so there is one reason and no list of single
        // dives.
        Assert.Equal([("file/export_unsuccessful", "The folder is not there any more.\n\nDives saved: 0 of 2")], _diver.Alerts);
    }

    [Theory]
    [InlineData(ExportFormat.CSV)]
    [InlineData(null)]
    public void The_open_log_book_is_never_written_over(ExportFormat? format)
    {
        _diver.Store(LogFile.Of(SampleDives.UnderIce()));
        // The link has another name but leads to the log book, so comparing the two paths as text
        // would not be enough. Without a format, the database export gets the log book's own path.
        var link = _diver.Folder.File("dives.csv");
        TemporaryFolder.Link(link, _diver.LogBook.DatabasePath);
        _diver.Ports.ChosenPaths = [format is null ? _diver.LogBook.DatabasePath : link];
        var before = File.ReadAllBytes(_diver.LogBook.DatabasePath);

        if (format is { } file) Export(file);
        else _diver.Loop.PumpUntil(_diver.Menu.ExportAsDB());

        Assert.Equal(before, File.ReadAllBytes(_diver.LogBook.DatabasePath));
        Assert.Contains("open log book", Assert.Single(_diver.Alerts).Text);
    }

    [Fact]
    public void Without_a_selection_there_is_nothing_to_export()
    {
        _diver.Store(LogFile.Of(SampleDives.UnderIce()));
        _diver.Selection.ClearSelectedDives();
        Export(ExportFormat.CSV);
        _diver.Loop.PumpUntil(_diver.Menu.ExportSelectedDivesAsDB());
        Assert.Equal(2, _diver.Alerts.Count(alert => alert.Title == "file/no_dives_selected"));
        // The selection is checked before the diver is asked for a path, by both kinds of export.
        Assert.Empty(_diver.Ports.Choosers);
    }

    private static string NameOf(DiveLog dive) => DiveLogFileNameUtils.GetExportName(dive);

    /// <summary>All that the log book knows after it was opened anew, a line for each member.</summary>
    private string[] Describe()
    {
        // Flushing comes first, since the rebuild reads the log book anew and would miss what is
        // still waiting to be stored.
        do
        {
            _diver.Loop.PumpUntil(_diver.Cache.FlushAsync());
            _diver.Loop.PumpUntil(_diver.Cache.RebuildCacheAsync());
        }
        // A dive that has found its site meanwhile is still to be stored. What comes from the file names no zone.
        while (_diver.Cache.GetDiveLogList().Any(dive => dive.DiveLogDetails.Timestamp is { Kind: DateTimeKind.Utc }));
        // Ordered by id, because an import may bring the dives in another order. Splitting the
        // indented JSON lets a failed comparison point to the member that differs.
        return [..
            from dive in _diver.Cache.GetDiveLogList().OrderBy(dive => dive.DiveID)
            let samples = _diver.Cache.GetRawDiveLogRecords(dive.DiveID)
            from line in new { dive, dive.InterpretedLogData, times = samples.Select(sample => sample.TimeSinceStartInSeconds), samples }.ToJson(Formatting.Indented).Split('\n')
            select line];
    }

    private void Export(ExportFormat format) => _diver.Loop.PumpUntil(_diver.Menu.ExportAs(format));

    /// <summary>Writes the id of a dive, and fails with one of them after that.</summary>
    private sealed class FragileFormat(DiveLog failing) : IDiveExport
    {
        IReadOnlyList<string> IDiveExport.Extensions => ["txt"];

        void IDiveExport.ExportDive(ExportedDive dive, Stream file)
        {
            file.Write(Encoding.UTF8.GetBytes(dive.Cached.DiveID));
            if (dive.Cached.DiveID == failing.DiveID) throw new InvalidDataException();
        }
    }

    /// <summary>Writes the diver's unit of weight. The diver chooses another one while the first dive is written.</summary>
    private sealed class FormatWithUnits : IDiveExport
    {
        IReadOnlyList<string> IDiveExport.Extensions => ["txt"];

        void IDiveExport.ExportDive(ExportedDive dive, Stream file)
        {
            file.Write(Encoding.UTF8.GetBytes($"{Settings.WeightUnit}"));
            // Comes after the writing, so the first dive still shows the old unit.
            Settings.SetWeightUnits(1);
        }
    }

    /// <summary>The first dive takes until the account is closed.</summary>
    private sealed class SlowFormat : IDiveExport
    {
        private readonly TaskCompletionSource _begun = new();
        /// <summary>
        /// Stays set once it is set, so a further dive would not wait again.
        /// </summary>
        private readonly ManualResetEventSlim _end = new();

        // Who listens first hears of it last, after the export.
        public SlowFormat(CancellationToken accountEnd) => accountEnd.Register(_end.Set);

        public Task Begun => _begun.Task;

        IReadOnlyList<string> IDiveExport.Extensions => ["txt"];

        void IDiveExport.ExportDive(ExportedDive dive, Stream file)
        {
            // TrySetResult, because a second dive would come here too and SetResult would then
            // throw.
            _begun.TrySetResult();
            // Blocks the thread that exports, so the export must not run on the thread that pumps
            // the loop.
            _end.Wait();
        }
    }
}
