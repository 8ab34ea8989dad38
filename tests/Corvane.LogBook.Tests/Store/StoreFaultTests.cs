/*
 * Sets a log book against a second process that is killed, fills its disk or writes at the same
 * time, and against a page of random bytes, then reads back what is left. DoomedProcess runs the
 * named job on the file, with a time limit where it is to be killed. The tests then mostly open
 * the same file themselves and compare ids, detail rows and sync rows, so a half-written change
 * shows as a mismatch between tables.
 */
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Store;

/// <summary>What a log book goes through: other processes are killed, run out of disk and write at the same time.</summary>
public sealed class StoreFaultTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly FreshSettings _settings = new();
    private readonly CapturedLog _log = new();
    /// <summary>
    /// The fixed seed repeats the same delays and bytes in each run, though where a kill lands
    /// still depends on the speed of the machine.
    /// </summary>
    private readonly Random _random = new(7);

    private string LogBook => _folder.File("dives.db");

    public void Dispose()
    {
        _log.Dispose();
        _settings.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public async Task An_import_that_is_killed_leaves_whole_dives()
    {
        var stored = 0;
        for (var i = 0; i < 4; i++)
        {
            // The rounds share one file, so each import starts from what the killed one before it
            // has left.
            await DoomedProcess.Run("import", LogBook, TimeSpan.FromMilliseconds(_random.Next(1500)));

            using var store = LogBookFile.Open(LogBook);
            AssertSound(store);
            var ids = await store.GetAllIdsAsync();
            // A kill may lose none of the dives counted in the last round, and one import adds at
            // most 1000.
            Assert.InRange(ids.Length, stored, stored + 1000);
            stored = ids.Length;
            // Each id needs its detail row and its sync row. A kill between two separate writes
            // would leave one without the other.
            Assert.Equal(ids.Order(), store.Connection.QueryValues<string>("SELECT DiveId FROM dive_details ORDER BY DiveId"));
            Assert.Equal(ids.Order(), store.Connection.QueryValues<string>("SELECT Id FROM SyncV3MetadataDiveDetail ORDER BY Id"));
        }
    }

    [Fact]
    public async Task A_deletion_that_is_killed_is_done_whole_or_not_at_all()
    {
        await DoomedProcess.Run("import", LogBook);
        for (var i = 0; i < 4; i++)
        {
            var path = _folder.File($"{i}.db");
            // Each round deletes from a fresh copy, since a finished deletion would leave the next
            // round nothing to do.
            File.Copy(LogBook, path);
            await DoomedProcess.Run("delete", path, TimeSpan.FromMilliseconds(_random.Next(250)));

            using var store = LogBookFile.Open(path);
            AssertSound(store);
            var left = (await store.GetAllIdsAsync()).Length;
            var deleted = (await store.GetDeleteSyncMetadataSinceAsync(default)).Count;
            // Only two outcomes pass: no dives and 1000 records of deletion, or 1000 dives and no
            // record.
            Assert.Equal(left == 0 ? 1000 : 0, deleted);
            Assert.Equal(1000, left + deleted);
        }
    }

    [Fact]
    public async Task On_a_full_disk_what_was_stored_stays_and_can_be_read()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Only Linux makes a small disk for a single process.");
        // The folder's path becomes $0, and what follows it becomes the command in "$@". The mount
        // hides the folder from this process, so the result can only be read from the output.
        const string onSmallDisk = """mount -t tmpfs -o size=3m none "$0" && exec "$@" """;
        var output = await DoomedProcess.Run("fill disk", LogBook, "unshare", "--user", "--map-root-user", "--mount", "sh", "-c", onSmallDisk, _folder.Path);
        Assert.SkipWhen(output == "", "This machine allows no disk of one's own.");

        // SQLite's code 13 means a full disk. The back-reference demands that as many dives are
        // read as were stored.
        Assert.Matches(@"error 13, (?<dives>[1-9]\d+) dives stored, \k<dives> in the log book", output);
    }

    [Fact]
    public async Task Two_processes_write_to_one_log_book()
    {
        // This connection stays open while the other process writes, so both must wait for each
        // other's locks.
        using var store = LogBookFile.Open(LogBook);
        var other = DoomedProcess.Run("import a few", LogBook);
        var import = await store.UpsertLogDataAsync([.. SampleDives.Daily(200, firstDay: 5000)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]);

        await other;
        Assert.Empty(import.Failures);
        Assert.Equal(400, (await store.GetAllIdsAsync()).Length);
    }

    [Fact]
    public async Task A_damaged_page_costs_the_dives_on_it_and_no_others()
    {
        using (var store = LogBookFile.Open(LogBook))
            await store.UpsertLogDataAsync([.. SampleDives.Daily(200)], dive => [new("cv-qnf", NativeLogWriter.Write(dive), $"log {dive.DiveLogHeader.DiveNumber}.")]);
        var bytes = File.ReadAllBytes(LogBook);
        // The name of the format stands nowhere but in the rows of the logs.
        var middle = bytes.Length / 2;
        // The division rounds down to a whole page: a match at byte 10000 is on page 2, bytes 8192
        // to 12287.
        var page = (middle + bytes.AsSpan(middle).IndexOf("cv-qnf"u8)) / 4096;
        _random.NextBytes(bytes.AsSpan(page * 4096, 4096));
        File.WriteAllBytes(LogBook, bytes);

        using var damaged = LogBookFile.Open(LogBook);
        var ids = await damaged.GetAllIdsAsync();
        var (dives, report) = await damaged.GetDiveLogsAsync(ids);
        // All 200 dives still come back. Those with an unreadable log are only counted as failed.
        Assert.Equal((200, 200), (ids.Length, dives.Count));
        Assert.InRange(report.FailedCount, 1, 20);
    }

    private static void AssertSound(DataService store) => Assert.Equal(["ok"], store.Connection.QueryValues<string>("PRAGMA integrity_check"));
}
