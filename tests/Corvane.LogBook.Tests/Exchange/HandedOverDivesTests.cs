/*
 * Plays the Android side of handing over dives: the test class installs itself as
 * MachinePorts.Intents, gives out Starting as the intent that started the app, serves _archive for
 * whatever address is opened, and collects broadcasts. Tests fill these fields, let the import run
 * and look at the cache, the alerts and the folder for unpacked files. The port is static, so
 * Dispose has to put the former one back.
 */
using System.IO.Compression;
using Corvane.LogBook.Exchange;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Exchange;

public sealed class HandedOverDivesTests : IIntents, IDisposable
{
    private readonly DiverWithLogBook _diver = new();
    /// <summary>
    /// Field initialisers run before the constructor's body, so this still gets the port that was
    /// there before.
    /// </summary>
    private readonly IIntents _former = MachinePorts.Intents;
    private readonly List<Intent> _sent = [];
    private byte[] _archive = [];

    public HandedOverDivesTests() => MachinePorts.Intents = this;

    public Intent? Starting { get; private set; }

    void IIntents.Broadcast(Intent intent) => _sent.Add(intent);

    Stream IIntents.Open(Uri data) => new MemoryStream(_archive);

    public void Dispose()
    {
        MachinePorts.Intents = _former;
        _diver.Dispose();
    }

    [Fact]
    public void The_logs_of_an_archive_go_into_the_log_book_that_is_open_first()
    {
        Import();
        Assert.Empty(_diver.Alerts);

        var dives = SampleDives.ReefDives().Select(LogFile.Of).ToArray();
        // The text file is no dive log and must neither be counted nor stop the two dives.
        _archive = Zip([.. dives, new("read me.txt", [1, 2, 3])]);
        Starting = new("view") { Data = new("content://dives/1") };
        // Nobody calls the import here: rebuilding the cache sets it off in the background, hence
        // the wait for the alert.
        _diver.Loop.PumpUntil(_diver.Cache.RebuildCacheAsync());
        _diver.Loop.PumpUntil(() => _diver.Alerts.Count > 0);
        Assert.Equal([("dc_bt/imported_in_background_title", "Imported 2 dive logs from the background")], _diver.Alerts);
        Assert.Equal(2, _diver.Cache.GetDiveLogList().Count);

        _diver.OpenAccount("another");
        // Starting is still the same intent, but its dives were taken already and must not reach a
        // second log book.
        Import();
        Assert.Empty(_diver.Cache.GetDiveLogList());
        Assert.False(Directory.Exists(Path.Combine(PersistentData.Folder, "imports")));
    }

    [Fact]
    public void A_damaged_archive_leaves_nothing()
    {
        _archive = Zip([LogFile.Of(SampleDives.TrimixWreck())]);
        // Flips a byte of the packed content and leaves the directory at the archive's end whole,
        // so the damage shows only on unpacking.
        _archive[_archive.Length / 2] ^= 0xFF;
        Starting = new("view") { Data = new("content://dives/1") };
        Import();
        Assert.Empty(_diver.Alerts);
        Assert.Empty(_diver.Cache.GetDiveLogList());
        Assert.False(Directory.Exists(Path.Combine(PersistentData.Folder, "imports")));
    }

    [Fact]
    public void A_request_goes_to_one_receiver_and_what_came_with_one_is_read_by_its_type()
    {
        AndroidIntentSender.SendIntent("a.b.Receiver", "a.b", "data", "start");
        var sent = Assert.Single(_sent);
        Assert.Equal(("a.b.Receiver.ACTION_SEND", ("a.b", "a.b.Receiver"), true), (sent.Action, sent.Component!.Value, sent.IsNewTask));

        Assert.Null(AndroidIntentReciever.GetIntent());
        Starting = sent;
        var read = AndroidIntentReciever.GetIntent()!;
        // "data" holds text, so asking for a number gives the fallback 7; "other" is absent and
        // gives null or the fallback 8.
        Assert.Equal(("start", null, 7, 8L), (read.GetStringExtra("data"), read.GetStringExtra("other"), read.GetIntExtra("data", 7), read.GetLongExtra("other", 8)));
    }

    private static byte[] Zip(IEnumerable<LogFile> files)
    {
        using var archive = new MemoryStream();
        // Has to be closed before ToArray, since the directory of the archive is written on
        // closing.
        using (var zip = new ZipArchive(archive, ZipArchiveMode.Create))
        {
            foreach (var file in files)
            {
                using var entry = zip.CreateEntry("from phone/" + file.Name).Open();
                entry.Write(file.Content);
            }
        }

        return archive.ToArray();
    }

    private void Import() => _diver.Loop.PumpUntil(_diver.Rooms.Exchange.HandedOver.ImportDives(_diver.Cache));
}
