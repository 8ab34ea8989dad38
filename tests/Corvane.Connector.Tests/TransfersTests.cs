/*
 * Checks whole transfers against simulated dive computers whose contents come from a folder of log
 * files. Most tests run once for each road, a named way to reach a computer, and get a
 * communicator from it by folder path and serial number. Dives are fetched in two steps: the
 * manifest lists records, and a record's address and size then select the log to read. What
 * arrives is compared with the file's bytes, and what is sent is read back from the folder. Tests
 * that need a clock of their own or a restarted computer build a SimulatedLink directly.
 */
using System.Security.Cryptography;
using System.Text;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>Everything that is fetched from simulated dive computers or sent to them, over every road.</summary>
public class TransfersTests
{
    public static TheoryData<string> Roads => Road.All;

    [Theory, MemberData(nameof(Roads))]
    public async Task Every_dive_arrives_byte_for_byte(string name)
    {
        using var folder = SimulatedFolder.OfSamples();
        await using var road = Road.Named(name);
        // Files with the same serial number belong to one computer, so each group is one
        // connection.
        foreach (var files in SimulatedFolder.Samples.GroupBy(file => DiveLogFileNameUtils.GetSerialNumberFromFileName(file.Name)))
        {
            using var computer = await road.Connect(folder.Path, files.Key);
            // This format has no list of dives: the whole memory comes as one log, and Single
            // makes sure that it is one file.
            if ((await computer.GetLogFormatTypeAsync()).Data == LogSupportedFormat.Brennic)
            {
                AssertArrived(files.Single().Content, await computer.GetBrennicLogsAsync(compressed: true));
                continue;
            }

            var records = await ListDives(computer);
            Assert.Equal(files.Count(), records.Count);
            foreach (var record in records)
            {
                // The manifest does not name files, so a record finds its file by the start time
                // in the file name.
                var file = files.Single(file => DiveLogFileNameUtils.GetDiveUnixTimestampFromFilename(file.Name) == record.StartTime);
                AssertArrived(file.Content, await computer.GetSelectiveQnfLogAsync(record.OpeningRecordAddress, record.MemorySize));
            }
        }
    }

    [Theory, MemberData(nameof(Roads))]
    public async Task Sixty_dives_are_listed_in_two_pages_newest_first(string name)
    {
        // A page holds 48 records. Of 60 dives the first page gives 60 down to 13 and the second
        // 12 down to 1.
        using var folder = new SimulatedFolder(SampleDives.Daily(60).Select(LogFile.Of));
        await using var road = Road.Named(name);
        using var computer = await road.Connect(folder.Path, 0x31F4A82C);

        // After its last page the list starts over.
        Assert.Equal(Enumerable.Range(13, 48).Reverse(), await ReadPage());
        Assert.Equal(Enumerable.Range(1, 12).Reverse(), await ReadPage());
        Assert.Equal(48, (await ReadPage()).Count());
        // The read before this gave the first page, so the second would be next. Another command
        // in between makes the list start over, and dive 60 comes first again.
        await computer.GetSerialNumberAsync();
        Assert.Equal(60, (await ReadPage()).First());

        // The data is cut to one manifest, because the array that a read returns can be longer
        // than what was received.
        async Task<IEnumerable<int>> ReadPage() => ManifestParser.GetManifestRecords((await computer.GetManifestAsync()).Data![..ManifestParser.MANIFEST_SIZE])
            .ManifestRecords.Select(record => (int)record.DiveNumber);
    }

    [Theory, MemberData(nameof(Roads))]
    public async Task A_file_that_is_added_is_a_dive_made_since(string name)
    {
        var logs = SampleDives.Daily(2).Select(LogFile.Of).ToArray();
        using var folder = new SimulatedFolder(logs[0]);
        await using var road = Road.Named(name);
        using var first = await road.Connect(folder.Path, 0x31F4A82C);
        var known = Assert.Single(await ListDives(first));
        // The handler is attached before the farewell is sent, or the end of the link could pass
        // unnoticed. The file is added only after that end, so the second connection is the one
        // that finds it.
        var ended = new TaskCompletionSource();
        first.OnDisconnected += (_, _) => ended.TrySetResult();
        await first.SendGracefulDisconnectAsync();
        await ended.Task.WaitAsync(Patience.Longest);

        folder.Add(logs[1]);
        using var second = await road.Connect(folder.Path, 0x31F4A82C);
        var records = await ListDives(second);
        Assert.Equal([2u, 1u], records.Select(record => record.DiveNumber));
        // A newer dive moves the old one to the second place but must leave its record unchanged
        // to the byte, or a dive fetched earlier would look like another one.
        Assert.Equal(known.RawBytes, records[1].RawBytes);
        AssertArrived(logs[1].Content, await second.GetSelectiveQnfLogAsync(records[0].OpeningRecordAddress, records[0].MemorySize));
    }

    [Fact]
    public void A_list_of_dives_that_is_left_alone_starts_over()
    {
        using var loop = new PumpedMainLoop();
        // With 49 dives the second page holds a single one, so the two pages cannot be equal.
        using var folder = new SimulatedFolder(SampleDives.Daily(49).Select(LogFile.Of));
        using var computer = new LoopbusCommunicator(new SimulatedLink(Assert.Single(new SimulatedComputers(folder.Path).All)), null, SetTimeStyle.NoTimezone, targetAddress: 1);
        var first = loop.PumpUntil(computer.GetManifestAsync()).Data;
        // Four idle seconds bring the first page again, while the two seconds further down let the
        // second page follow. The limit lies between them.
        loop.Advance(TimeSpan.FromSeconds(4));
        Assert.Equal(first, loop.PumpUntil(computer.GetManifestAsync()).Data);
        loop.Advance(TimeSpan.FromSeconds(2));
        Assert.NotEqual(first, loop.PumpUntil(computer.GetManifestAsync()).Data);
    }

    [Theory, MemberData(nameof(Roads))]
    public async Task Older_computers_give_single_dives_or_their_whole_memory(string name)
    {
        var lake = SampleDives.LakeWeekend()[^1];
        // The sample dive is turned into one of an older product before it is written, so that the
        // simulated computer offers the older log format.
        lake.FinalLog.Product = FinalLog.VARROW_PRODUCT;
        var plain = MemoryImageWriter.WriteDive(lake);
        var dive = new LogFile(DiveLogFileNameUtils.GetDiveLogFileName(lake), LogCompressor.Compress(plain, 32));
        var memory = SimulatedFolder.Samples.Single(file => file.Name.StartsWith(DiveComputersConstId.Brennic, StringComparison.Ordinal));
        using var single = new SimulatedFolder(dive);
        using var whole = new SimulatedFolder(memory);
        await using var road = Road.Named(name);

        using var varrow = await road.Connect(single.Path, 0x12C7D);
        Assert.Equal(LogSupportedFormat.BrennicLike, (await varrow.GetLogFormatTypeAsync()).Data);
        var record = Assert.Single(await ListDives(varrow));
        Assert.Equal(408u, record.DiveNumber);
        AssertArrived(dive.Content, await varrow.GetSelectiveBrennicLogAsync(record.OpeningRecordAddress, record.MemorySize));
        // Both commands have to give the same compressed bytes for this computer.
        AssertArrived(dive.Content, await varrow.GetSelectiveDiagnosticLogAsync(record.OpeningRecordAddress, record.MemorySize));

        using var brennic = await road.Connect(whole.Path, 0x12C7D);
        // Asked for uncompressed memory, the computer has to send what the file holds once
        // unpacked. The second argument is 16 here, while the single dive above was packed with
        // 32.
        AssertArrived(ByteCompressionUtil.Decompress(memory.Content, 16), await brennic.GetBrennicLogsAsync(compressed: false));
    }

    /// <summary>
    /// An image that begins with a version and a language changes both. One without them leaves the
    /// computer at v36 and English, so an unreadable image still counts as taken.
    /// </summary>
    [Theory]
    [InlineData("v99 French, and what only the computer can read", "v99 Loopbus", DiveLogHeader.LANG_FRENCH)]
    [InlineData("what only the computer can read", "v36 Loopbus", DiveLogHeader.LANG_ENGLISH)]
    public async Task A_computer_comes_back_with_the_firmware_that_it_took(string image, string version, int language)
    {
        using var folder = SimulatedFolder.OfSamples();
        // Disposed before the next connection is made. Each Connect builds the computers anew from
        // the folder, so the new firmware can reach the second one only through what the folder
        // keeps.
        using (var computer = Connect()) await computer.SendFirmwareUpdateAsync(Encoding.ASCII.GetBytes(image));

        using var restarted = Connect();
        Assert.Equal(version, (await restarted.GetCurrentFirmwareVersionStringAsync()).Data);
        Assert.Equal(language, (await restarted.GetCurrentFirmwareLanguageAsync()).Data);

        // As another start of the application finds it.
        LoopbusCommunicator Connect() => new(
            new SimulatedLink(new SimulatedComputers(folder.Path).All.Single(computer => computer.SerialNumber == 0x5A21C36F)), null, SetTimeStyle.NoTimezone, targetAddress: 1);
    }

    [Theory, MemberData(nameof(Roads))]
    public async Task Firmware_and_pictures_arrive_whole_and_end_the_link(string name)
    {
        using var folder = SimulatedFolder.OfSamples();
        await using var road = Road.Named(name);
        foreach (var serialNumber in new uint[] { 0x1C8E5D04, 0x5A21C36F })
        {
            var firmware = RandomNumberGenerator.GetBytes(200_000);
            using (var computer = await road.Connect(folder.Path, serialNumber))
            {
                // Taken before the sending starts, because the computer ends the link by itself
                // once it has the firmware, and the event could otherwise be missed.
                var end = End(computer);
                var sent = await computer.SendFirmwareUpdateAsync(firmware);
                Assert.True(sent.Success && sent.Data, sent.ErrorMessage);
                await end.WaitAsync(Patience.Longest);
            }

            // Compared after the communicator is disposed; random bytes make a lost, doubled or
            // swapped block show up.
            Assert.Equal(firmware, folder.Received(serialNumber, "firmware"));
        }

        var picture = RandomNumberGenerator.GetBytes(153_620);
        using (var computer = await road.Connect(folder.Path, 0x1C8E5D04))
        {
            var end = End(computer);
            Assert.True((await computer.SendStartupImageAsync(picture)).Success);
            await end.WaitAsync(Patience.Longest);
        }

        Assert.Equal(picture, folder.Received(0x1C8E5D04, "picture"));

        static Task End(LoopbusCommunicator computer)
        {
            var end = new TaskCompletionSource();
            // SetResult throws if the event is raised a second time, unlike TrySetResult.
            computer.OnDisconnected += (_, _) => end.SetResult();
            return end.Task;
        }
    }

    private static void AssertArrived(byte[] expected, DeviceResponse<byte[]> log)
    {
        Assert.True(log.Success, $"{log.ErrorCode} {log.ErrorMessage}");
        // Only the first ReceivedLength bytes are the log; the rest of the array is padding.
        Assert.Equal(expected, log.Data![..log.ReceivedLength]);
    }

    /// <summary>
    /// Reads a single page, newest dive first, so it lists 48 dives at most.
    /// </summary>
    private static async Task<IReadOnlyList<ManifestRecord>> ListDives(LoopbusCommunicator computer)
    {
        var page = await computer.GetManifestAsync();
        Assert.True(page.Success, $"{page.ErrorCode} {page.ErrorMessage}");
        return ManifestParser.GetManifestRecords(page.Data![..page.ReceivedLength]).ManifestRecords;
    }
}
