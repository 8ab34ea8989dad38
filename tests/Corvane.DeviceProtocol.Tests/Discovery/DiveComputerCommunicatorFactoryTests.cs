using System.Text;
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public sealed class DiveComputerCommunicatorFactoryTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly ScriptedLink _link = new();
    private readonly FirmwareProductSupportData _formerData = new(FirmwareDataSupport.FirmwareData);

    public void Dispose()
    {
        FirmwareDataSupport.Startup(_formerData);
        _loop.Dispose();
    }

    [Theory]
    [InlineData("Hessik", "V58", SetTimeStyle.HessikV7, 14)]
    [InlineData("Hessik", "V6", SetTimeStyle.HessikV6, 14)]
    [InlineData("Varrow 3", "V5", SetTimeStyle.NoTimezone, 18)]
    [InlineData("Quillet", "V58", SetTimeStyle.NoTimezone, 14)]
    [InlineData("Something new", "V58", SetTimeStyle.NotSupported, 20)]
    public void The_name_tells_the_model_and_the_firmware_how_its_clock_is_set(string name, string firmware, SetTimeStyle style, int commands)
    {
        Answer(firmware);
        var communicator = Construct(name);
        Assert.Equal((style, commands), (communicator.SetTimeStyle, KnownCommands(communicator)));
        Assert.DoesNotContain(_link.Requests, request => request is [0x22, 0x80, 0x50]);
    }

    [Theory]
    [InlineData("Varrow")]
    [InlineData("")]
    [InlineData(null)]
    public void A_name_that_says_too_little_is_left_for_the_firmware_id(string? name)
    {
        Answer("V58");
        Assert.False(Construct(name).SupportsCommand(nameof(IDeviceCommunicator.GetBrennicLogsAsync)));
    }

    [Fact]
    public void A_dive_computer_without_a_firmware_id_is_one_of_the_oldest()
    {
        _link.Answer = _ => [[0x7F, 0x22, 0x31]];
        Assert.Equal(6, KnownCommands(Construct("")));
        Assert.Equal(4, _link.Requests.Count(request => request is [0x22, 0x80, 0x50]));
    }

    [Fact]
    public void A_dive_computer_that_is_silent_is_given_up()
    {
        _link.Disconnect();
        Assert.Throws<TimeoutException>(() => Construct(""));
    }

    [Theory]
    [InlineData("V9", true)]
    [InlineData("V10", false)]
    public void Firmware_below_the_models_gate_is_kept_alive(string firmware, bool isKeptAlive)
    {
        FirmwareDataSupport.Startup(new([new("Quillet", new() { FWVerSupportsKeepAliveLT = 10 })]));
        Answer(firmware);
        using var communicator = Construct("Quillet");
        _loop.PumpUntil(communicator.SendGracefulDisconnectAsync());
        var requests = _link.Requests.Count;
        _loop.Advance(TimeSpan.FromSeconds(4));
        Assert.Equal(isKeptAlive ? 1 : 0, _link.Requests.Count - requests);
    }

    private static int KnownCommands(IDeviceCommunicator communicator)
        => SupportedCommandsByDC.FullCommandList.Append(nameof(IDeviceCommunicator.GetModelNumberAsciiAsync)).Count(communicator.SupportsCommand);

    private void Answer(string firmware) => _link.Answer = request => request switch
    {
        [0x22, 0x80, 0x11] => [[0x62, 0x80, 0x11, .. Encoding.ASCII.GetBytes(firmware + " Full")]],
        [0x22, .. var identifier] => [[0x62, .. identifier, 0x13, 0x10]],
        _ => [],
    };

    private LoopbusCommunicator Construct(string? name)
    {
        var construction = DiveComputerCommunicatorFactory.Construct(name, _link);
        for (var i = 0; i < 10 && !construction.IsCompleted; i++) _loop.Advance(TimeSpan.FromSeconds(1));
        return (LoopbusCommunicator)_loop.PumpUntil(construction);
    }
}
