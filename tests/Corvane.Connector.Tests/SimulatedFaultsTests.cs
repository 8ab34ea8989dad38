/*
 * Reads one dive from a simulated dive computer while its folder tells it to misbehave, and checks
 * what the reader gets. The constructor picks the computer once; a test then writes faults into
 * the folder and calls Fetch, which opens a new link to that same computer. Folder and computer
 * outlast the links, so a second fetch shows whether the first one used the fault up.
 */
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

public sealed class SimulatedFaultsTests : IDisposable
{
    private const uint Talvin = 0x31F4A82C;
    private const uint FirstDive = 0x1000;

    private readonly PumpedMainLoop _loop = new();
    private readonly SimulatedFolder _folder = SimulatedFolder.OfSamples();
    private readonly SimulatedDiveComputer _computer;

    public SimulatedFaultsTests()
    {
        _computer = new SimulatedComputers(_folder.Path).All.Single(computer => computer.SerialNumber == Talvin);
    }

    private static byte[] Log => SimulatedFolder.Samples.Single(file => file.Name.StartsWith("Talvin[", StringComparison.Ordinal)).Content;

    public void Dispose()
    {
        _folder.Dispose();
        _loop.Dispose();
    }

    [Theory]
    [InlineData(nameof(SimulatedFaults.IsSilent), true, 10)]
    [InlineData(nameof(SimulatedFaults.LostReply), 2, 10)]
    [InlineData(nameof(SimulatedFaults.LateReply), 12_000, 10)]
    [InlineData(nameof(SimulatedFaults.WrongIdentifier), true, 10)]
    [InlineData(nameof(SimulatedFaults.DropsAfterBlocks), 3, 10)]
    [InlineData(nameof(SimulatedFaults.RefusedDive), 305, DeviceResponseCodes.OUT_OF_RANGE)]
    public void A_fault_strikes_once_and_the_next_try_works(string fault, object value, int code)
    {
        _folder.SetFaults(Talvin, new Dictionary<string, object> { [fault] = value });
        // Code 10 is what a read gives when no fitting reply came; only the refused dive comes
        // back with the computer's own answer.
        Assert.Equal((false, code), Outcome(Fetch()));
        Assert.Equal(Log, Received(Fetch()));

        // Writing the same value again arms the fault anew, though the first one has been used up.
        _folder.SetFaults(Talvin, new Dictionary<string, object> { [fault] = value });
        Assert.Equal((false, code), Outcome(Fetch()));
    }

    [Fact]
    public void A_dive_that_is_cut_short_ends_like_a_whole_one()
    {
        _folder.SetFaults(Talvin, new { CutDive = 305 });
        // Even the cut log ends in 0, which closes a compressed stream, so the read succeeds with
        // half the bytes.
        Assert.Equal([.. Log[..(Log.Length / 2)], 0], Received(Fetch()));
        Assert.Equal(Log, Received(Fetch()));
    }

    [Fact]
    public void A_computer_can_give_its_logs_uncompressed()
    {
        _folder.SetFaults(Talvin, new { LogSupport = nameof(LogSupportKind.Uncompressed) });
        var plain = ByteCompressionUtil.Decompress(Log, 32);
        // Read twice, because this setting lasts while a fault is gone after one fetch.
        Assert.Equal(plain, Received(Fetch())[..plain.Length]);
        Assert.Equal(plain, Received(Fetch())[..plain.Length]);
    }

    private static (bool Success, int Code) Outcome(DeviceResponse<byte[]> log) => (log.Success, log.ErrorCode);

    private static byte[] Received(DeviceResponse<byte[]> log) => log.Data![..log.ReceivedLength];

    /// <summary>Connects the computer and reads its only dive.</summary>
    private DeviceResponse<byte[]> Fetch()
    {
        var link = new SimulatedLink(_computer);
        using var communicator = new LoopbusCommunicator(link, null, SetTimeStyle.NoTimezone, targetAddress: 1);
        var log = communicator.GetSelectiveQnfLogAsync(FirstDive, 100_000);
        // The condition moves the clock itself, one second for each look at an unfinished read, so
        // a wait of 10 seconds runs out without real time passing.
        _loop.PumpUntil(() =>
        {
            if (!log.IsCompleted) _loop.Advance(TimeSpan.FromSeconds(1));
            return log.IsCompleted;
        });
        link.Disconnect();
        return log.Result;
    }
}
