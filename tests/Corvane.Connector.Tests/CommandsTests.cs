/*
 * Sends commands to simulated dive computers and checks the answers and, through folder.Received,
 * what arrived there. Each theory runs once for each name in Road.All: Road.Named opens the road,
 * and its Connect gives the object that takes the commands. Data unwraps an answer that has to be
 * a success; refusals are read from the response itself.
 */
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>Every command, spoken to simulated dive computers over every road.</summary>
public class CommandsTests
{
    private const uint LorrinTx = 0x5A21C36F;
    private const uint Varrow2 = 0x1C8E5D04;
    private const uint Brennic = 0x12C7D;

    public static TheoryData<string> Roads => Road.All;

    [Theory, MemberData(nameof(Roads))]
    public async Task A_dive_computer_tells_what_it_is(string name)
    {
        // What is declared with using is disposed in reverse order: first the computers, then the
        // road, and last the folder that they work on.
        using var folder = SimulatedFolder.OfSamples();
        await using var road = Road.Named(name);

        using var lorrin = await road.Connect(folder.Path, LorrinTx);
        Assert.Equal("5A21C36F", Data(await lorrin.GetSerialNumberAsync()));
        Assert.Equal("22-1C", Data(await lorrin.GetFWIDCodeAsync()));
        Assert.Equal("v35 Loopbus", Data(await lorrin.GetCurrentFirmwareVersionStringAsync()));
        // The same 35 as in the version text above, here as a number.
        Assert.Equal(35, Data(await lorrin.GetCurrentFirmwareVersionAsync()));
        Assert.Equal(DiveLogHeader.LANG_ENGLISH, Data(await lorrin.GetCurrentFirmwareLanguageAsync()));
        Assert.Equal("15302-01", Data(await lorrin.GetModelNumberAsciiAsync()));
        Assert.Equal(LogSupportedFormat.QuilletNativeFormat, Data(await lorrin.GetLogFormatTypeAsync()));
        Assert.Equal(new(LogSupportKind.Compressed, 0x80000000), Data(await lorrin.QueryLogUploadSupport()));
        Assert.True(Data(await lorrin.GetAIEnabledAsync()));

        using var quillet = await road.Connect(folder.Path, 0x2B90F7A1);
        Assert.Equal(DiveLogHeader.OEM_IQSUB, Data(await quillet.GetOemAsync()));
        using var brennic = await road.Connect(folder.Path, Brennic);
        Assert.Equal(LogSupportedFormat.Brennic, Data(await brennic.GetLogFormatTypeAsync()));
    }

    [Theory, MemberData(nameof(Roads))]
    public async Task A_dive_computer_does_as_it_is_told(string name)
    {
        using var folder = SimulatedFolder.OfSamples();
        await using var road = Road.Named(name);
        using var zone = new LocalTimeZone("Europe/Paris");

        using var computer = await road.Connect(folder.Path, Varrow2);
        Assert.True(Data(await computer.SendDisableAiAsync()));
        // The state is read back after each switch, so a bare success is not enough.
        Assert.False(Data(await computer.GetAIEnabledAsync()));
        Assert.True(Data(await computer.SendEnableAiAsync()));
        Assert.True(Data(await computer.GetAIEnabledAsync()));
        // Each line is sent as 22 bytes. The name takes 12, with ë as the single byte EB, and is
        // filled up with zeros. The second text has 25 characters, so its last three, a space and
        // 12, are cut off.
        Assert.True(Data(await computer.SendUpdateStartupTextAsync("Zoë Marchand", "+33 6 12 34 56 78 / 90 12")));
        Assert.True(Data(await computer.SendRevertStartupImageAsync()));
        Assert.True(Data(await computer.SendSpeedBoostAsync()));
        // This model gets the local time counted as if it were UTC: 6A45084D is 12:30:05 on that
        // day, with no trace of the zone.
        Assert.True(Data(await computer.SendSetTimeAsync(new(2026, 7, 1, 12, 30, 5))));
        var end = new TaskCompletionSource();
        // The handler is in place before the farewell, as the link may end before the answer has
        // been looked at.
        computer.OnDisconnected += (_, _) => end.SetResult();
        Assert.True(Data(await computer.SendGracefulDisconnectAsync()));
        await end.Task.WaitAsync(Patience.Longest);

        // Seven commands that change something leave seven entries, in the order sent. The two
        // reads of the air integration leave none.
        Assert.Equal(
            [
                "9076 5A air integration: off",
                "9076 00 air integration: on",
                "9010 5A6FEB204D61726368616E6400000000000000000000" + "2B33332036203132203334203536203738202F203930 start-up text: Zoë Marchand / +33 6 12 34 56 78 / 90",
                "9012 00 own start-up picture again",
                "9100 01 faster transfers",
                "9030 6A45084D clock: 2026-07-01 12:30:05",
                "9020 01 farewell",
            ],
            folder.Received(Varrow2));
    }

    [Theory, MemberData(nameof(Roads))]
    public async Task A_newer_dive_computer_gets_the_time_with_its_zone(string name)
    {
        using var folder = SimulatedFolder.OfSamples();
        await using var road = Road.Named(name);
        using var zone = new LocalTimeZone("Europe/Paris");
        // The style given here makes one SendSetTimeAsync into three writes. Paris is two hours
        // ahead in July, sent as a zone of 60 minutes (3C) plus daylight saving, so 12:30:05
        // becomes 10:30:05 UTC. 6A44EC2D is 7200 seconds less than the value for the local time.
        using var computer = await road.Connect(folder.Path, LorrinTx, SetTimeStyle.HessikV7);
        Assert.True(Data(await computer.SendSetTimeAsync(new(2026, 7, 1, 12, 30, 5))));
        Assert.Equal(
            ["9031 6A44EC2D clock: 2026-07-01 10:30:05 UTC", "9032 0000003C zone: 60 minutes", "9033 00000001 daylight saving: yes"],
            folder.Received(LorrinTx));
    }

    [Theory, MemberData(nameof(Roads))]
    public async Task A_dive_computer_refuses_what_its_model_does_not_know(string name)
    {
        using var folder = SimulatedFolder.OfSamples();
        await using var road = Road.Named(name);
        using var lorrin = await road.Connect(folder.Path, LorrinTx);
        // A refusal comes back as a response without success and does not throw, so its message or
        // code can be compared directly.
        Assert.Equal((false, "Negative Response from dive computer. 2E:31"), Outcome(await lorrin.SendUpdateStartupTextAsync("Ann", "")));
        Assert.Equal((false, "RDBI not supported"), Outcome(await lorrin.GetOemAsync()));
        Assert.Equal(DeviceResponseCodes.OUT_OF_RANGE, (await lorrin.SendStartupImageAsync([1, 2, 3])).ErrorCode);
        using var brennic = await road.Connect(folder.Path, Brennic);
        Assert.Equal((false, "RDBI not supported"), Outcome(await brennic.GetFWIDCodeAsync()));
        Assert.Equal(DeviceResponseCodes.OUT_OF_RANGE, (await brennic.GetManifestAsync()).ErrorCode);

        static (bool, string?) Outcome(IDeviceResponse response) => (response.Success, response.ErrorMessage);
    }

    private static T Data<T>(DeviceResponse<T> response)
    {
        // Checked before the value is used, so that a failed command shows its code and message
        // and not just a wrong value.
        Assert.True(response.Success, $"{response.ErrorCode} {response.ErrorMessage}");
        return response.Data!;
    }
}
