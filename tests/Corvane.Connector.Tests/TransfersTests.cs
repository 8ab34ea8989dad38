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
        var arrived = new Dictionary<string, byte[]>();
        foreach (var device in new SimulatedComputers(folder.Path).All)
        {
            using var computer = await road.Connect(folder.Path, device.SerialNumber);
            if (device.Name == DiveComputersConstId.Brennic)
            {
                Add(Files(device.SerialNumber).Single(), await computer.GetBrennicLogsAsync(compressed: true));
                continue;
            }

            foreach (var record in await ListDives(computer))
            {
                var file = Files(device.SerialNumber).Single(file => DiveLogFileNameUtils.GetDiveUnixTimestampFromFilename(file) == record.StartTime);
                Add(file, await computer.GetSelectiveQnfLogAsync(record.OpeningRecordAddress, record.MemorySize));
            }
        }

        Assert.Equal(SimulatedFolder.Samples.Select(file => file.Name).Order(), arrived.Keys.Order());
        Assert.All(SimulatedFolder.Samples, file => Assert.Equal(file.Content, arrived[file.Name]));

        void Add(string file, DeviceResponse<byte[]> log)
        {
            Assert.True(log.Success, $"{file}: {log.ErrorCode} {log.ErrorMessage}");
            arrived.Add(file, log.Data![..log.ReceivedLength]);
        }

        static IEnumerable<string> Files(uint serialNumber)
            => SimulatedFolder.Samples.Select(file => file.Name).Where(file => DiveLogFileNameUtils.GetSerialNumberFromFileName(file) == serialNumber);
    }

    [Theory, MemberData(nameof(Roads))]
    public async Task Sixty_dives_are_listed_in_two_pages_newest_first(string name)
    {
        using var folder = new SimulatedFolder(SampleDives.Daily(60).Select(LogFile.Of));
        await using var road = Road.Named(name);
        using var computer = await road.Connect(folder.Path, 0x31F4A82C);

        // After its last page the list starts over.
        Assert.Equal(Enumerable.Range(13, 48).Reverse(), await ReadPage());
        Assert.Equal(Enumerable.Range(1, 12).Reverse(), await ReadPage());
        Assert.Equal(48, (await ReadPage()).Count());
        await computer.GetSerialNumberAsync();
        Assert.Equal(60, (await ReadPage()).First());

        async Task<IEnumerable<int>> ReadPage() => ManifestParser.GetManifestRecords((await computer.GetManifestAsync()).Data![..ManifestParser.MANIFEST_SIZE])
            .ManifestRecords.Select(record => (int)record.DiveNumber);
    }

    [Theory, MemberData(nameof(Roads))]
    public async Task Firmware_and_pictures_arrive_whole_and_end_the_link(string name)
    {
        using var folder = SimulatedFolder.OfSamples();
        await using var road = Road.Named(name);
        foreach (var serialNumber in new uint[] { 0x1C8E5D04, 0x5A21C36F })
        {
            var firmware = new byte[200_000];
            new Random(7).NextBytes(firmware);
            using (var computer = await road.Connect(folder.Path, serialNumber))
            {
                var end = End(computer);
                var sent = await computer.SendFirmwareUpdateAsync(firmware);
                Assert.True(sent.Success && sent.Data, sent.ErrorMessage);
                await end;
            }

            Assert.Equal(firmware, folder.Received(serialNumber, "firmware"));
        }

        using (var computer = await road.Connect(folder.Path, 0x1C8E5D04))
        {
            var end = End(computer);
            Assert.True((await computer.SendStartupImageAsync(new byte[153_620])).Success);
            await end;
        }

        Assert.Equal(153_620, folder.Received(0x1C8E5D04, "picture").Length);

        static Task End(LoopbusCommunicator computer)
        {
            var end = new TaskCompletionSource();
            computer.OnDisconnected += (_, _) => end.SetResult();
            return end.Task.WaitAsync(TimeSpan.FromSeconds(10));
        }
    }

    private static async Task<IReadOnlyList<ManifestRecord>> ListDives(LoopbusCommunicator computer)
    {
        var page = await computer.GetManifestAsync();
        Assert.True(page.Success, $"{page.ErrorCode} {page.ErrorMessage}");
        return ManifestParser.GetManifestRecords(page.Data![..page.ReceivedLength]).ManifestRecords;
    }
}
