/*
 * Opens an account in a separate process on a prepared folder, cuts it short by a kill or a disk
 * that is too small, and then checks the log book. Prepare builds the state for a named case,
 * DoomedProcess does the opening, and AssertWhole looks at the result once a last run has got
 * through. Each run starts from what the one before has left, so damage adds up instead of being
 * hidden by a fresh copy.
 */
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.LogBook.Tests.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Accounts;

/// <summary>The application is killed, or runs out of disk, while it opens an account. The next start has every dive and note.</summary>
public sealed class AccountFaultTests : IDisposable
{
    private static readonly DiveLog[] Dives = [.. SampleDives.Daily(80)];

    private readonly TemporaryFolder _folder = new();
    private readonly FreshSettings _settings = new();
    private readonly CapturedLog _log = new();

    private string LogBook => _folder.File("users", "ines", "dive_data.db");

    public void Dispose()
    {
        _log.Dispose();
        _settings.Dispose();
        _folder.Dispose();
    }

    [Theory]
    [InlineData("a backup that is due")]
    [InlineData("old dives")]
    [InlineData("an old profile")]
    [InlineData("a damaged file")]
    [InlineData("a missing file")]
    [InlineData("an interrupted migration")]
    [InlineData("an interrupted repair")]
    public async Task Whoever_kills_the_application_loses_nothing(string what)
    {
        Prepare(what);
        // Each run lives for a random time below this limit, which grows by a third, 300, 400, 533
        // ms, so that kills fall at many moments and a run reaches its end at last.
        var life = 300;
        while (!await DoomedProcess.Run(DoomedProcess.OpenAccount, _folder.Path, TimeSpan.FromMilliseconds(Random.Shared.Next(life)))) life = life * 4 / 3;

        AssertWhole();
    }

    [Theory]
    [InlineData("a backup that is due")]
    [InlineData("old dives")]
    [InlineData("an old profile")]
    [InlineData("a damaged file")]
    [InlineData("a missing file")]
    public async Task A_full_disk_costs_nothing_and_the_diver_is_told(string what)
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Only Linux makes a small disk for a single process.");
        // Run by sh with the mount point as $0. The small disk exists only in the mount namespace
        // of this process, so the folder is copied in, the application run on it, and what it left
        // copied back, even when the run failed.
        const string onSmallDisk = """
            size=$1; data=$2; shift 2
            mount -t tmpfs -o size=$size none "$0" && cp -a "$data/." "$0" && "$@"
            rm -r "$data"/* && cp -a "$0/." "$data"
            """;
        Prepare(what);
        using var disk = new TemporaryFolder();
        var hasRead = false;
        foreach (var room in new[] { 40, 700 })
        {
            // Counted in KB, with each file rounded up to blocks of 4: 5000 bytes count as 8.
            // Measured anew each time, as the run before may have changed the files.
            var size = Directory.GetFiles(_folder.Path, "*", SearchOption.AllDirectories).Sum(file => (new FileInfo(file).Length + 4095) / 4096 * 4) + 60 + room;
            var output = await DoomedProcess.Run(DoomedProcess.OpenAccount, disk.Path, "unshare", "--user", "--map-root-user", "--mount", "sh", "-c", onSmallDisk, disk.Path, $"{size}k", _folder.Path);
            Assert.SkipWhen(output == "", "This machine allows no disk of one's own.");
            hasRead |= output.Contains("The disk is full") || output.Contains("could not be copied");
        }

        // One of the two sizes may be enough for the work, so a single message from either run
        // will do.
        Assert.True(hasRead);
        await DoomedProcess.Run(DoomedProcess.OpenAccount, _folder.Path);
        AssertWhole();
    }

    private void Prepare(string what)
    {
        // An old profile lies directly in the folder, under another file name and without a user
        // file; nothing more is prepared for it.
        var folder = what == "an old profile" ? _folder.File("ines") : _folder.File("users", "ines");
        Directory.CreateDirectory(folder);
        var path = Path.Combine(folder, what == "an old profile" ? "CorvaneDesktop.db" : "dive_data.db");
        OldLogBook.Create(path, what is "old dives" or "an old profile" ? 7 : 11, Dives);
        if (what == "an old profile") return;
        File.WriteAllText(_folder.File("users", "user_ines.json"), """{"AccountName":"ines","DisplayName":"Ines"}""");
        // The start begins to read the log book before there is a window.
        File.WriteAllText(_folder.File("users", "active_account"), "ines");
        if (what == "old dives") return;
        // Any migration happens here, before the backup is copied and the file is harmed, so these
        // cases test their own fault alone.
        using (LogBookFile.Open(path)) { }
        File.Copy(path, _folder.File("users", "ines", "dive_data_5days.db"));
        // A backup dated ten years back is what makes a new one due.
        File.SetLastWriteTimeUtc(_folder.File("users", "ines", "dive_data_5days.db"), DateTime.UtcNow.AddYears(-10));
        if (what == "a missing file") File.Delete(path);
        // The full log book lies aside as .orig, and a new one without its dives has taken its
        // place.
        if (what == "an interrupted migration")
        {
            File.Move(path, path + ".orig");
            LogBookFile.Open(path).Dispose();
        }

        if (what == "an interrupted repair")
        {
            // Without the backup, the dives are only in dive_data_next.db and have to be brought
            // back from there.
            File.Delete(_folder.File("users", "ines", "dive_data_5days.db"));
            File.Move(path, _folder.File("users", "ines", "dive_data_next.db"));
        }

        // Zeros over the first 5000 bytes wipe out the SQLite header, which takes up the first
        // 100, and leave the length as it was.
        if (what == "a damaged file") File.WriteAllBytes(path, [.. new byte[5000], .. File.ReadAllBytes(path)[5000..]]);
    }

    /// <summary>
    /// Opens the log book itself, so the last process must have ended. Both lists of notes are
    /// sorted the same way, so the order of the rows does not matter.
    /// </summary>
    private void AssertWhole()
    {
        using var store = LogBookFile.Open(LogBook);
        Assert.Equal("ok", store.Connection.IntegrityCheck().Info);
        Assert.Equal(Dives.Length, store.Connection.QueryValues<int>("SELECT count(*) FROM log_data")[0]);
        Assert.Equal(Enumerable.Range(0, Dives.Length).Select(i => $"Note {i}").Order(), store.Connection.QueryValues<string>("SELECT Notes FROM dive_details").Order());
        Assert.Equal(0, store.Connection.QueryValues<int>("SELECT count(*) FROM dive_logs")[0]);
        Assert.Empty(Directory.GetFiles(_folder.File("users", "ines"), "*.new"));
    }
}
