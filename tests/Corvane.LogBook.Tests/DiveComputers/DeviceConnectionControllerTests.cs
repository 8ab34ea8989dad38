using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class DeviceConnectionControllerTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly PlayedBluetooth _bluetooth = new();
    private readonly PlayedCommunicator _computer = PlayedCommunicator.Create();
    private readonly DeviceConnectionController _connections;

    /// <summary>Callbacks and events, in their order.</summary>
    private readonly List<string> _told = [];

    private ConnectToDiveComputerResult? _result;

    public DeviceConnectionControllerTests()
    {
        _connections = new DeviceConnectionController(_bluetooth, _bluetooth.DropLink);
        _connections.onStartConnection += (id, kind) => _told.Add($"start {id} {kind}");
        _connections.onConnected += result => _told.Add($"connected {result.DeviceId}");
        _connections.onFailedConnection += result => _told.Add($"failed {result.ErrorCode}");
        _connections.onDisconnected += (device, _) => _told.Add($"disconnected {device.DeviceId}");
        _bluetooth.OnConnect = id => _bluetooth.Connect(id, _computer);
    }

    public void Dispose()
    {
        _connections.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void A_dive_computer_is_identified_and_stays_listed_until_it_hangs_up()
    {
        Connect();
        Assert.Equal(["start AA 2", "connected AA", "success"], _told);
        var computer = Assert.Single(_connections.ConnectedDevices);
        Assert.Equal((0x1A2B3C4Du, "02-0A", false), (computer.SerialNumber, computer.FirmwareId, _connections.IsAttemptingConnection));

        _computer.HangUp();
        _loop.PumpAll();
        Assert.Equal((false, "disconnected AA"), (_connections.IsADeviceConnected, _told[^1]));
    }

    [Theory]
    [InlineData("0000002A", 42, 1)]
    [InlineData("none", 0, 1)]
    [InlineData(null, 0, 5)]
    public void An_unknown_serial_number_keeps_nobody_from_connecting(string? answer, uint serialNumber, int reads)
    {
        if (answer is null) _computer.Refuse("GetSerialNumberAsync", 10);
        else _computer.Answer("GetSerialNumberAsync", answer);
        Connect();
        Assert.Equal(serialNumber, Assert.Single(_connections.ConnectedDevices).SerialNumber);
        Assert.Equal(reads, _computer.Received.Count(command => command == "GetSerialNumberAsync"));
    }

    [Theory]
    [InlineData("Lorrin", false, "02-02")]
    [InlineData("my BRENNIC 2", true, "02-02")]
    [InlineData("Lorrin", true, null)]
    public void Only_the_oldest_need_not_tell_their_firmware(string name, bool isSupported, string? firmwareId)
    {
        if (isSupported) _computer.Refuse("GetFWIDCodeAsync", 34);
        else _computer.Answers.Remove("GetFWIDCodeAsync");
        _bluetooth.OnConnect = id => _bluetooth.Connect(id, _computer, name);
        Connect();
        Assert.Equal(firmwareId, _connections.ConnectedDevices.SingleOrDefault()?.FirmwareId);
        if (firmwareId is not null) return;
        // It is not left connected behind everybody's back.
        Assert.Contains("SendGracefulDisconnectAsync", _computer.Received);
        Assert.Equal(["start AA 2", "fail", "failed 34"], _told);
    }

    [Fact]
    public void A_link_that_drops_while_the_computer_is_asked_is_a_failure()
    {
        _computer.Answers["GetFWIDCodeAsync"] = () =>
        {
            _computer.HangUp();
            return Later(new DeviceResponse<string> { Success = true, Data = "02-0A" });
        };
        Connect();
        Assert.Equal(["start AA 2", "fail", "failed 99"], _told);
        Assert.Equal((false, false), (_connections.IsADeviceConnected, _connections.IsAttemptingConnection));
    }

    [Fact]
    public void Whatever_goes_wrong_ends_the_attempt_once_and_the_next_one_works()
    {
        using var log = new CapturedLog();
        _computer.Answers["GetSerialNumberAsync"] = () => throw new InvalidDataException();
        Connect();
        _bluetooth.OnConnect = id => _bluetooth.Report(new ConnectToDiveComputerResult { DeviceId = id, Success = true });
        Connect();
        Assert.False(_result!.Success);
        Assert.Equal(["start AA 2", "fail", "failed 160", "start AA 2", "fail", "failed 160"], _told);

        _computer.Answer("GetSerialNumberAsync", "1");
        _bluetooth.OnConnect = id => _bluetooth.Connect(id, _computer);
        Connect();
        Assert.Equal("success", _told[^1]);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void After_a_cancelled_attempt_nothing_stays_connected(bool comesAboutAllTheSame)
    {
        var answer = new TaskCompletionSource<DeviceResponse<string>>();
        _computer.Answers["GetFWIDCodeAsync"] = () => answer.Task;
        if (!comesAboutAllTheSame) _bluetooth.OnConnect = _ => { };
        Connect();
        var ended = _connections.AttemptEnded;
        if (comesAboutAllTheSame) _computer.Answers["SendGracefulDisconnectAsync"] = () => Task.FromResult(new DeviceResponse<bool>());

        _connections.CancelConnection();
        answer.SetResult(new() { Success = true, Data = "02-0A" });
        _loop.Advance(TimeSpan.FromSeconds(3));

        Assert.True(ended.IsCancellationRequested);
        Assert.IsType<OperationCanceledException>(_result!.Exception);
        Assert.Equal((false, false), (_connections.IsADeviceConnected, _connections.IsAttemptingConnection));
        Assert.Contains("drop AA", _bluetooth.Requests);
        Assert.Equal(1, _told.Count(told => told == "fail"));
    }

    [Fact]
    public void A_computer_that_does_not_hang_up_on_a_farewell_loses_its_link()
    {
        Connect();
        _computer.Answers["SendGracefulDisconnectAsync"] = () => Task.FromResult(new DeviceResponse<bool> { Success = true });
        var disconnected = _connections.DisconnectAllKnownDevicesAsync();
        _loop.Advance(TimeSpan.FromSeconds(1.9));
        Assert.DoesNotContain("drop AA", _bluetooth.Requests);
        _loop.Advance(TimeSpan.FromSeconds(0.2));
        Assert.Contains("drop AA", _bluetooth.Requests);
        Assert.True(disconnected.IsCompleted);
    }

    [Theory]
    [InlineData(221, "Varrow", 192)]
    [InlineData(221, "varrow", 221)]
    [InlineData(221, "Talvin", 221)]
    [InlineData(128, "Varrow", 128)]
    public void Some_models_keep_their_dives_otherwise_than_they_say(uint told, string model, uint meant)
        => Assert.Equal(meant, BluetoothBrennicFWSupportFunctions.ReturnValidUploadType(told, model));

    private static async Task<T> Later<T>(T answer)
    {
        await MachinePorts.MainLoop.NextFrame();
        return answer;
    }

    private void Connect()
    {
        _connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy, result => Note("success", result), result => Note("fail", result));
        _loop.PumpAll();

        void Note(string told, ConnectToDiveComputerResult result)
        {
            _told.Add(told);
            _result = result;
        }
    }
}
