using System.Globalization;
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>
/// Connects one older dive computer and does with it what the application's lines ask for. What comes of it are numbered lines:
/// "[Info #106] Loopbus connection to dive computer.", "[receive] 512/4096", "[Error #255] Download from dive computer failed."
/// </summary>
public sealed class LegacyConversation : IConversation
{
    private static readonly TimeSpan TimeToLeave = TimeSpan.FromMilliseconds(500);

    private readonly IBluetooth _bluetooth;
    private readonly string? _deviceId;
    private readonly IReadOnlyCollection<string> _knownIds;
    private readonly BtleHardwareInterface _hardware;
    private readonly BluetoothConnection _connection;
    private readonly MobileConnector _connector;
    private readonly ApplicationPipe _application;

    /// <summary>Completed when the link ends, or when none has come about.</summary>
    private readonly TaskCompletionSource _ended = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private string _name = "Dive computer";
    private bool _isConnected;

    /// <param name="kind">Classic or Low Energy, as <see cref="ConnectionKinds"/> has them.</param>
    /// <param name="deviceId">None for the first older dive computer that is heard.</param>
    /// <param name="knownIds">Those that are passed over then.</param>
    /// <param name="lines">To the application.</param>
    public LegacyConversation(IBluetooth bluetooth, int kind, string? deviceId, IReadOnlyCollection<string> knownIds, Stream lines)
    {
        (_bluetooth, _deviceId, _knownIds) = (bluetooth, deviceId, knownIds);
        _hardware = new(bluetooth, kind);
        _connection = new(_hardware);
        _connector = new(new DeviceProtocol.Mobile.LegacyTransport(_connection), _connection);
        _application = new(lines);

        _connector.Info += status =>
        {
            if (status.Code == LinkStatusCode.FOUND_DEVICE) Tell("Info", LinkStatusCode.CONNECT_DETAILS, $"Details [{_name}] [{_connection.FoundDeviceAddress}]");
            Tell("Info", status.Code, status.Text);
        };
        _connector.Error += error => Fail(error.Code, error.Text);
        _connector.TransferProgress += progress => _application.WriteLine(string.Create(
            CultureInfo.InvariantCulture, $"[{(progress.Direction == TransferDirection.Receive ? "receive" : "send")}] {progress.Complete}/{progress.Total}"));
        _connector.OnBluetoothFailedInitialization += () => Fail(LinkStatusCode.NO_BLUETOOTH_RADIO, "Bluetooth is switched off or missing.");
        _connector.DeviceDiscovered += Choose;
        _connector.DeviceConnected += () => _isConnected = true;
        _connector.DeviceDisconnected += End;
    }

    public void Run(TextReader commands)
    {
        EventProcessor.instance.QueueEvent(() => _connection.Initialize(_deviceId is null ? null : new DiveComputer { BluetoothID = _deviceId }));
        var reading = Task.Factory.StartNew(() => Read(commands), CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default);
        Task.WaitAny(reading, _ended.Task);
    }

    /// <summary>Bids the dive computer farewell and lets go of it.</summary>
    public async ValueTask DisposeAsync()
    {
        await EventProcessor.instance.Run(async () =>
        {
            if (_isConnected)
            {
                _connector.SendCommand(ConnectorCommand.GracefulExit(ConnectorCommand.GATEWAY_DEVICE_ID));
                await Task.WhenAny(_ended.Task, Task.Delay(TimeToLeave, MachinePorts.Clock));
            }

            var isFree = new TaskCompletionSource();
            _connection.Disconnect(isFree.SetResult);
            await isFree.Task;
        });
        _hardware.Dispose();
        await _bluetooth.DisposeAsync();
    }

    /// <summary>Newer dive computers, which all have one name, speak otherwise.</summary>
    private static bool IsOlderDiveComputer(DeviceDiscoveredEvent device)
        => DiveComputerModels.Get(device.Name) is not null && device.Name != DiveComputersConstId.Lorrin && device.Service != DiveComputerService.Dccp2.UUID;

    private void Read(TextReader commands)
    {
        while (commands.ReadLine() is { } line) EventProcessor.instance.QueueEvent(() => Obey(line));
    }

    private void Choose(DeviceDiscoveredEvent device)
    {
        if (_connection.BluetoothState != ConnectionState.Discovering || !IsOlderDiveComputer(device) || _knownIds.Contains(device.Address, StringComparer.OrdinalIgnoreCase)) return;
        _name = device.Name;
        _connection.ConnectTo(device.Address);
    }

    private void Obey(string line)
    {
        try
        {
            _connector.SendCommand(ConnectorCommand.Parse(line));
        }
        catch (Exception ex) when (ex is FormatException or OverflowException)
        {
            Fail(LinkStatusCode.COMMAND_FORMAT_ERROR, "Command format not recognized.");
        }
    }

    private void Fail(int code, string text)
    {
        if (_isConnected)
        {
            Tell("Error", code, text);
            return;
        }

        // With other numbers than these the application would wait on.
        Tell("Error", code is LinkStatusCode.SCAN_FOUND_NO_DEVICES_ERROR or LinkStatusCode.NO_BLUETOOTH_RADIO ? code : LinkStatusCode.CONNECT_ERROR, text);
        _ended.TrySetResult();
    }

    private void End()
    {
        Tell("Info", LinkStatusCode.DIVE_COMPUTER_DISCONNECTED, "The dive computer has disconnected.");
        _isConnected = false;
        _ended.TrySetResult();
    }

    /// <param name="text">What a device says may have line breaks.</param>
    private void Tell(string kind, int code, string text)
        => _application.WriteLine(string.Create(CultureInfo.InvariantCulture, $"[{kind} #{code}] {text.ReplaceLineEndings(" ")}"));
}
