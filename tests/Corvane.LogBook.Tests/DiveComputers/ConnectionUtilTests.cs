/*
 * Checks what is asked of a dive computer and set on it while it connects. Each test first lays
 * down the answers of a played computer, then connects it through DiverWithComputers and looks at
 * the agent or at the commands received. Answers must be in place before Connect, because the
 * questions are asked during it.
 */
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class ConnectionUtilTests : IDisposable
{
    private readonly DiverWithComputers _diver = new();
    private readonly PlayedCommunicator _computer = PlayedCommunicator.Create();

    public void Dispose() => _diver.Dispose();

    /// <summary>
    /// Only a clear "it is on" makes the offer go away. A refused question counts like "off", so
    /// the diver can still turn it on.
    /// </summary>
    [Theory]
    [InlineData(true, true, false)]
    [InlineData(true, false, true)]
    [InlineData(false, false, true)]
    public void Air_integration_can_be_turned_on_unless_it_is_known_to_be(bool isAnswered, bool isOn, bool isAvailable)
    {
        _computer.Answer("SendEnableAiAsync", true);
        if (isAnswered) _computer.Answer("GetAIEnabledAsync", isOn);
        else _computer.Refuse<bool>("GetAIEnabledAsync", 10);
        Assert.Equal(isAvailable, _diver.Connect(_computer).EnableAiAvailable);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_clock_is_set_when_the_diver_wants_that(bool isWanted)
    {
        Settings.AutoUpdateTimeEnabled = isWanted;
        _computer.Answer("SendSetTimeAsync", true);
        _computer.Answer("SendSpeedBoostAsync", true);
        _diver.Connect(_computer);
        Assert.Equal(isWanted, _computer.Received.Contains("SendSetTimeAsync"));
        // The speed boost is the last command whether or not the clock is set.
        Assert.Equal("SendSpeedBoostAsync", _computer.Received[^1]);
    }

    [Fact]
    public void The_way_to_fetch_dives_is_the_one_that_the_computer_tells_or_told()
    {
        _computer.Answer("GetLogFormatTypeAsync", LogSupportedFormat.Brennic);
        var agent = _diver.Connect(_computer, name: "Varrow");
        // The name matters: the same answer stays Brennic for the computer in the next test, which
        // has the default name.
        Assert.Equal(LogSupportedFormat.BrennicLike, agent.SupportedLogFormat);
        _computer.HangUp();
        // With the question refused, the format learned at the first connection has to be kept.
        _computer.Refuse<LogSupportedFormat>("GetLogFormatTypeAsync", 10);
        Assert.Equal(LogSupportedFormat.BrennicLike, _diver.Connect(_computer, name: "Varrow").SupportedLogFormat);
    }

    [Fact]
    public void The_way_to_fetch_dives_is_asked_for_again_when_the_answer_is_lost()
    {
        // The first call replaces its own answer and then times out, so only a second question
        // within the same connection gets the format.
        _computer.Answers["GetLogFormatTypeAsync"] = () =>
        {
            _computer.Answer("GetLogFormatTypeAsync", LogSupportedFormat.Brennic);
            return Task.FromResult(new DeviceResponse<LogSupportedFormat> { ErrorCode = DeviceResponseCodes.TIMED_OUT });
        };
        Assert.Equal(LogSupportedFormat.Brennic, _diver.Connect(_computer).SupportedLogFormat);
    }
}
