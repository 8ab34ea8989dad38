using System.Buffers.Binary;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class DiveManifestDownloadUtilTests : IDisposable
{
    private readonly DiverWithComputers _diver = new();
    private readonly PlayedCommunicator _computer = PlayedCommunicator.Create("2A");
    private readonly Queue<DeviceResponse<byte[]>> _pages = new();

    private string ListFile => Path.Combine(_diver.Session.Account.Config.DataPath, "Lorrin[2A].cvman");

    public void Dispose() => _diver.Dispose();

    /// <summary>Numbers stand for the starts of dives, "x" for a deleted one, a blank for an empty slot.</summary>
    [Theory]
    [InlineData("", "30-1", 1, "30-1")]
    [InlineData("", "58-11|10-1", 2, "58-1")]
    [InlineData("", "48-1|", 2, "48-1")]
    [InlineData("9-1", "13-1", 1, "13-1")]
    [InlineData("9-1", "60-13|12-1", 2, "60-1")]
    [InlineData("", "57-31x30-11|10-1", 2, "57-1")]
    [InlineData("", "48-1|48-1|48-1", 2, "48-1")]
    [InlineData("48-1", "47-1x|", 1, "48-1")]
    [InlineData("9-1", "60-13|error", 2, "9-1")]
    [InlineData("9-1", "60-13|unknown", 2, "9-1")]
    public void A_list_is_read_as_far_as_it_is_new(string known, string pages, int reads, string expected)
    {
        using var log = new CapturedLog();
        var agent = Connect(known);
        foreach (var page in pages.Split('|')) _pages.Enqueue(Page(page));
        _computer.Received.Clear();
        _diver.Loop.PumpUntil(DiveLogDownloadUtil.QueueManifest(agent));

        Assert.Equal(reads, _computer.Received.Count);
        Assert.Equal(Starts(expected), agent.ManifestCache.Select(record => record.StartTime));
        Assert.Equal(!pages.EndsWith('r') && !pages.EndsWith("unknown", StringComparison.Ordinal), agent.HasReadList);
        Assert.Equal(Starts(expected).Length * 32, new FileInfo(ListFile).Length);
    }

    [Fact]
    public void A_list_without_an_end_cannot_be_read_and_the_diver_sees_why_until_it_can()
    {
        var agent = Connect("");
        var next = 100u;
        _computer.Answers["GetManifestAsync"] = () => Task.FromResult(Page($"{next += 48}-{next - 47}"));
        _diver.Loop.PumpUntil(DiveLogDownloadUtil.QueueManifest(agent));
        Assert.Empty(agent.ManifestCache);
        Assert.Equal(LocalizeHelper.Get("dc_bt/list_of_dives_unknown"), agent.ConnectionRelay.LastFailure?.ErrorMessage);

        _computer.Answers["GetManifestAsync"] = () => Task.FromResult(Page("3-1"));
        _diver.Loop.PumpUntil(DiveLogDownloadUtil.QueueManifest(agent));
        Assert.Equal((3, null), (agent.ManifestCache.Count, agent.ConnectionRelay.LastFailure));
    }

    [Fact]
    public void The_list_is_there_without_the_dive_computer()
    {
        Connect("30-1");
        _computer.HangUp();
        _diver.OpenAccount("tomasz");
        Assert.Empty(_diver.Module.Agents.GetAgentList());
        _diver.OpenAccount("ines");
        Assert.Equal(30, Assert.Single(_diver.Module.Agents.GetAgentList()).ManifestCache.Count);

        File.WriteAllBytes(ListFile, File.ReadAllBytes(ListFile)[..100]);
        _diver.OpenAccount("tomasz");
        _diver.OpenAccount("ines");
        Assert.Equal(3, Assert.Single(_diver.Module.Agents.GetAgentList()).ManifestCache.Count);
    }

    [Theory]
    [InlineData("9000-9800 8000-8F00 8F80-9100 1000-1100", 2)]
    [InlineData("F000-0800 0400-0700", 1)]
    [InlineData("F000-0800 8000-8800 0900-7000", 3)]
    [InlineData("9000-9800 8000-9F00", 1)]
    [InlineData("9000-9800 F000-9900", 1)]
    [InlineData("9000-9800 F000-0100 0050-0200", 2)]
    [InlineData("9000-9800", 1)]
    [InlineData("", 0)]
    public void Dives_that_others_were_written_over_are_lost_with_all_before_them(string addresses, int left)
    {
        ManifestRecord[] records =
        [
            .. addresses.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(range => range.Split('-')).Select(range => new ManifestRecord
            {
                OpeningRecordAddress = Convert.ToUInt32(range[0], 16),
                ClosingRecordAddress = Convert.ToUInt32(range[1], 16),
            }),
        ];
        Assert.Equal(records[..left], DiveManifestDownloadUtil.FilterOutOverlappedDives(records, out var overlapped));
        Assert.Equal(records[left..], overlapped);
    }

    [Fact]
    public void Dives_are_new_when_the_log_book_lacks_their_start_and_none_while_it_is_read()
    {
        ManifestRecord[] records = [new() { StartTime = 30, DiveNumber = 2 }, new() { StartTime = 20 }, new() { StartTime = 10, DiveNumber = 1 }];
        DiveLog[] dives = [new() { DiveLogHeader = new() { Timestamp = 10 } }];
        Assert.Equal(records[..2], DiveManifestDownloadUtil.FilterOutDownloadedDivesFromList(records, dives));
        Assert.Equal(records[2..], DiveManifestDownloadUtil.GetAlreadyDownloadedDivesFromList(records, dives));
        Assert.Empty(DiveManifestDownloadUtil.FilterOutDownloadedDivesFromList(records, null));
        Assert.Empty(DiveManifestDownloadUtil.GetAlreadyDownloadedDivesFromList(records, null));
        Assert.Equal([records[0], records[2]], DiveManifestDownloadUtil.FilterOutTestDivesForAutoDownload(records));
    }

    /// <summary>"3-1" stands for 3, 2, 1.</summary>
    private static uint[] Starts(string range)
    {
        if (range.Length == 0) return [];
        var ends = range.Split('-');
        var (first, last) = (int.Parse(ends[0], null), int.Parse(ends[1], null));
        return [.. Enumerable.Range(last, first - last + 1).Reverse().Select(start => (uint)start)];
    }

    private static DeviceResponse<byte[]> Page(string dives)
    {
        if (dives == "error") return new() { ErrorCode = 10, ErrorMessage = "No." };
        var page = new byte[ManifestParser.MANIFEST_SIZE];
        page.AsSpan().Fill(0xFF);
        var slots = dives == "unknown"
            ? [Slot(ManifestRecord.VALID_DIVE, 5, version: 9)]
            : dives.Split('x').SelectMany((range, i) => Starts(range).Select(start => Slot(ManifestRecord.VALID_DIVE, start)).Prepend(Slot(ManifestRecord.DELETED_DIVE, 0)).Skip(i == 0 ? 1 : 0));
        slots.SelectMany(slot => slot).ToArray().CopyTo(page, 0);
        return new() { Success = true, Data = page, ReceivedLength = page.Length };
    }

    private static byte[] Slot(uint mark, uint start, byte version = 2)
    {
        var slot = new byte[ManifestRecord.MANIFEST_RECORD_SIZE_BYTES];
        BinaryPrimitives.WriteUInt16BigEndian(slot, (ushort)mark);
        BinaryPrimitives.WriteUInt32BigEndian(slot.AsSpan(4), start);
        slot[31] = version;
        return slot;
    }

    /// <summary>Reads its list as it is connected.</summary>
    private DCDeviceAgent Connect(string dives)
    {
        _computer.Answers["GetManifestAsync"] = () => Task.FromResult(_pages.Dequeue());
        _pages.Enqueue(Page(dives));
        if (Starts(dives).Length >= ManifestParser.MAXIMUM_MANIFEST_ITEMS) _pages.Enqueue(Page(""));
        return _diver.Connect(_computer);
    }
}
