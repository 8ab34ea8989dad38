/*
 * Checks which dives the download list shows, in which group and with which words, and which of
 * them can be chosen. Records go into the agent's manifest cache through Add, and dives go into
 * the log book through Store. The list doesn't follow these by itself, so Reload has to come after
 * each change; Record and Store call it, Add doesn't. Most tests compare the whole list as one
 * line of text, in which a group's header shows its count and a folded group shows no dives.
 */
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

/// <summary>The list from which a diver chooses the dives to download.</summary>
public sealed class ManifestListTests : IDisposable
{
    private readonly DiverWithComputers _diver = new();
    private readonly DCDeviceAgent _agent;
    private readonly ManifestList _list;

    public ManifestListTests()
    {
        _agent = _diver.Connect(PlayedCommunicator.Create());
        _list = new ManifestList(_agent);
    }

    /// <summary>Groups as they read, dives by their numbers and with what is said of them.</summary>
    private string Lines => Describe(_list.Entries);

    public void Dispose() => _diver.Dispose();

    [Fact]
    public void New_dives_stand_above_those_in_the_log_book_which_are_folded()
    {
        // Stored before the manifest is recorded, so dives 2 and 1 are already known when the list
        // is built.
        Store(2, 1);
        Record(4, 3, 2, 1);
        Assert.Equal("Not downloaded (2), 4, 3, Downloaded (2)", Lines);
        // The second group is folded, so its header is the last entry, and picking it opens the
        // group. Picking the first header folds the other.
        _list.Pick(_list.Entries[^1]);
        _list.Pick(_list.Entries[0]);
        Assert.Equal("Not downloaded (2), Downloaded (2), 2, 1", Lines);
    }

    /// <summary>A dive computer writes round and round: the newest dive lies over the oldest.</summary>
    [Fact]
    public void Overwritten_dives_and_tests_are_listed_only_on_request()
    {
        // The record with number 0 is left out of the count here, and also below, where bad dives
        // are shown.
        Record(4, 3, 2, 0);
        // These addresses run over 4000 to 4090, where the first record, dive 4, lies. The older
        // dive 1 is the one that counts as overwritten.
        Add(1, opening: 4000, closing: 4100);
        _list.Reload();
        Assert.Equal("Not downloaded (3), 4, 3, 2, Downloaded (0)", Lines);
        _list.ShowsBadDives = true;
        Assert.Equal("Not downloaded (4), 4, 3, 2, 1 Overwritten, Downloaded (0)", Lines);
    }

    /// <summary>
    /// A number filter also finds longer numbers that begin with it, so #12 gives 120 too. The
    /// limits are strict: 45 minutes is not above 45. A limit that is no number filters nothing.
    /// The header keeps the full count of 3 in each case.
    /// </summary>
    [Theory]
    [InlineData("#12", "120, 12")]
    [InlineData(">45", "120")]
    [InlineData("<10", "3")]
    [InlineData(">many", "120, 12, 3")]
    [InlineData("2026-01-12", "12")]
    [InlineData("", "120, 12, 3")]
    public void The_filter_finds_dives_and_leaves_the_groups(string filter, string dives)
    {
        Add(120, minutes: 46);
        Add(12, minutes: 45);
        Add(3, minutes: 9);
        _list.Reload();
        Assert.Equal($"Not downloaded (3), {dives}, Downloaded (0)", Describe(_list.Filter(filter)));
    }

    [Fact]
    public void A_long_list_has_a_filter()
    {
        // The bound lies between 18 and 19 records.
        Record([.. Enumerable.Range(1, 18).Reverse()]);
        Assert.False(_list.HasFilter);
        Add(19);
        _list.Reload();
        Assert.True(_list.HasFilter);
    }

    [Fact]
    public void The_diver_sees_what_becomes_of_each_dive()
    {
        Record(3, 2, 1);
        _agent.DownloadsManagement.AddDiveLogListObserver((_, e) => _list.FollowQueue(e));
        foreach (var number in new[] { 3, 2 }) _agent.DownloadsManagement.Add(Id(number), isDiagnostic: false);
        var read = new TaskCompletionSource();
        // Holds a download command open, so that the first dive in the queue counts as downloading
        // and the next one as waiting.
        _ = _agent.DCCommandQ.AddToQueue(CommandEvent.DOWNLOAD_LOG, () => read.Task);
        _list.Reload();
        Assert.Equal("Not downloaded (3), 3 Downloading, 2 Waiting, 1, Downloaded (0)", Lines);
        // The progress is scaled before it is shown: 0.67 already reads as 100%, and just above it
        // the words change.
        _list.ShowProgress(0.67f);
        Assert.Contains("3 Downloading 100%,", Lines);
        _list.ShowProgress(0.68f);
        Assert.Contains("3 Almost done", Lines);
        read.SetResult();
        _diver.Loop.PumpAll();

        // Dive 3 leaves the queue and is in the log book, so it has arrived. Dive 2 leaves the
        // queue without being stored and goes back to having no state.
        _agent.DownloadsManagement.Remove(Id(3), isDiagnostic: false);
        Store(3);
        _agent.DownloadsManagement.Remove(Id(2), isDiagnostic: false);
        _list.Reload();
        // What the pointer is on stays there.
        Assert.Equal("Not downloaded (2), 3 Downloaded, 2, 1, Downloaded (0)", Lines);
        // Picking a header lets the rows move: dive 3 now goes to its group, which opens. Until
        // then it kept its place, although the counts no longer included it.
        _list.Pick(_list.Entries[^1]);
        Assert.Equal("Not downloaded (2), 2, 1, Downloaded (1), 3 Downloaded", Lines);
        Assert.Equal(
            [DiveProgress.None, DiveProgress.None, DiveProgress.Arrived],
            _list.Entries.Select(entry => entry.Row).OfType<ManifestDiveRow>().Select(row => row.Progress));
    }

    [Fact]
    public void Ticked_dives_are_chosen_in_the_order_of_the_list_or_taken_off_it_unless_they_wait()
    {
        Record(3, 2, 1);
        // Ticked from the bottom up, to show that the choice follows the list and not the order of
        // ticking. The copy is needed because picking may change the entries while they are gone
        // through.
        foreach (var entry in _list.Entries.Skip(1).Take(3).Reverse().ToList()) _list.Pick(entry);
        _agent.DownloadsManagement.Add(Id(2), isDiagnostic: false);
        // Dive 2 waits in the ordinary queue and is left out there, but it can still be chosen for
        // a diagnostic download.
        Assert.Equal([3u, 1u], _list.GetChosenDives(isDiagnostic: false).Select(record => record.DiveNumber));
        Assert.Equal([3u, 2u, 1u], _list.GetChosenDives(isDiagnostic: true).Select(record => record.DiveNumber));

        _diver.Loop.PumpUntil(_list.DeleteChosenDives());
        Assert.Equal(("Not downloaded (1), 2 Waiting, Downloaded (0)", 0), (Lines, _list.ChosenCount));
        // Loads the records from the store again, so the deletion is shown to last beyond the list
        // in memory.
        DiveManifestDownloadUtil.LoadManifestRecordsToAgent(_agent);
        Assert.Equal(2u, Assert.Single(_agent.ManifestCache).DiveNumber);
        // Unlike deleting the chosen dives, this also takes away the one that waits.
        _diver.Loop.PumpUntil(_list.Clear());
        Assert.Equal("Not downloaded (0), Downloaded (0)", Lines);
    }

    [Fact]
    public void All_dives_that_can_be_wanted_are_ticked_at_once()
    {
        Record(4, 3, 2);
        Add(1, opening: 4000, closing: 4100);
        _list.ShowsBadDives = true;
        _agent.DownloadsManagement.Add(Id(4), isDiagnostic: false);
        _list.Reload();
        // Only what the filter shows gets ticked, which is dive 3 alone.
        _list.PickAll(_list.Filter("#3"));
        Assert.Equal(1, _list.ChosenCount);
        _list.PickAll(_list.Entries);
        // Dive 4 waits already and dive 1 is overwritten, so neither is ticked. Asking for the
        // diagnostic choice proves it for dive 4, since that choice would not hide a waiting dive.
        Assert.Equal([3u, 2u], _list.GetChosenDives(isDiagnostic: true).Select(record => record.DiveNumber));
        // With all that can be ticked already ticked, the same call takes the ticks off.
        _list.PickAll(_list.Entries);
        Assert.Equal(0, _list.ChosenCount);
    }

    /// <summary>
    /// A dive's id in the download queues is its start time in seconds, written as a decimal
    /// number.
    /// </summary>
    private static string Id(int number) => $"{Start(number)}";

    /// <summary>
    /// Dive 1 starts at midnight UTC on 1 January 2026, and each further number a day later, so
    /// dive 12 falls on 12 January, as the filter test expects. For 0 the unsigned arithmetic wraps
    /// around and gives the day before dive 1.
    /// </summary>
    private static uint Start(int number) => 1_767_225_600 + (uint)(number - 1) * 86_400;

    /// <summary>
    /// A dive without a state leaves a blank after its number, which is trimmed. Entries of another
    /// kind give an empty text but still take their place between the commas.
    /// </summary>
    private static string Describe(IEnumerable<ManifestEntry> entries) => string.Join(", ", entries.Select(entry => entry.Row switch
    {
        ManifestDiveRow row => $"{row.Number} {row.State}".TrimEnd(),
        ManifestGroupRow group => group.Text,
        _ => "",
    }));

    private void Record(params int[] numbers)
    {
        foreach (var number in numbers) Add(number);
        _list.Reload();
    }

    /// <summary>An older dive than those before.</summary>
    private void Add(int number, int minutes = 30, uint? opening = null, uint? closing = null)
    {
        // Each record lies 100 below the one before and is 90 long, so they don't overlap unless a
        // test gives addresses: 4000 to 4090, then 3900 to 3990. The unsigned address would wrap
        // after 41 records.
        var address = 4000 - 100 * (uint)_agent.ManifestCache.Count;
        _agent.ManifestCache.Add(new ManifestRecord
        {
            DiveNumber = (uint)number,
            StartTime = Start(number),
            DiveTimeInSeconds = (uint)minutes * 60,
            OpeningRecordAddress = opening ?? address,
            ClosingRecordAddress = closing ?? address + 90,
            RawBytes = RawBytes((uint)number),
        });
    }

    /// <summary>
    /// The number goes into one byte, so that the raw records of different dives differ. It would
    /// repeat beyond 255.
    /// </summary>
    private static byte[] RawBytes(uint number)
    {
        var bytes = new byte[ManifestRecord.MANIFEST_RECORD_SIZE_BYTES];
        (bytes[0], bytes[1], bytes[3]) = (0xA5, 0xC4, (byte)number);
        return bytes;
    }

    private void Store(params int[] numbers)
    {
        foreach (var number in numbers)
        {
            var dive = SampleDives.KelpForest();
            (dive.DiveLogHeader.Timestamp, dive.DiveLogHeader.ComputerSerialNumber) = (Start(number), (int)_agent.SerialNumber);
            dive.FinalLog.ComputerSerialNum = _agent.SerialNumber;
            _diver.Loop.PumpUntil(_diver.Cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(dive), "log", DiveOrigin.DiveComputer));
        }

        _diver.Loop.PumpAll();
        _list.Reload();
    }
}
