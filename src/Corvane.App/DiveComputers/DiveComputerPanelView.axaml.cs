using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Corvane.App.Shell;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>One dive computer: whether it is connected, and what it says of itself.</summary>
public sealed partial class DiveComputerPanelView : UserControl
{
    private DiveComputerModule? _module;
    private ConnectedDiveComputer? _computer;

    public DiveComputerPanelView() => InitializeComponent();

    public void Init(DiveComputerModule module)
    {
        _module = module;
        module.Connections.onDisconnected += FollowEnd;
        Connection.Click += (_, _) => _ = _computer!.IsGone ? Reconnect() : Disconnect();
    }

    public void SetDiveComputer(ConnectedDiveComputer computer)
    {
        _computer = computer;
        var name = computer.Device.BroadcastName ?? "";
        SidePanel.SetTitle(this, name);
        Picture.Source = CVDiveComputerImageHelper.GetImageData(name);
        Facts.Children.Clear();
        if (computer.SerialNumber != 0) AddFact("dc_bt/f_serial_0", DiveLogSerialNumberUtil.SerialNumberToHex(computer.SerialNumber));
        AddFact("dc_bt/f_fwid_code_0", computer.FirmwareId);
        AddFact("dc_bt/f_bluetooth_id_0", computer.Device.DeviceId);
        ShowConnection();
        _ = AddFirmware(computer);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        if (_module is not null) _module.Connections.onDisconnected -= FollowEnd;
    }

    /// <summary>It takes a moment more than the rest, which is known from the connecting.</summary>
    private async Task AddFirmware(ConnectedDiveComputer computer)
    {
        var version = await computer.GetFirmwareVersion();
        if (version is not null && computer == _computer) AddFact("dc_bt/f_dc_fw_0", version, place: Math.Min(1, Facts.Children.Count));
    }

    private void AddFact(string term, string value, int? place = null) => Facts.Children.Insert(place ?? Facts.Children.Count, new SelectableTextBlock
    {
        Classes = { "quiet" },
        [!RichText.TextProperty] = Term.Binding(term, $"<color=white>{DisplayText.Escape(value)}</color>"),
        [KeyboardNavigation.IsTabStopProperty] = false,
    });

    private void FollowEnd(ConnectedOneTimeDevice device, DisconnectResult reason)
    {
        if (device == _computer?.Device) ShowConnection();
    }

    private void ShowConnection()
    {
        var isGone = _computer!.IsGone;
        State[!TextBlock.TextProperty] = Term.Binding(isGone ? "common/disconnected" : "dc_bt/connected");
        Connection[!ContentProperty] = Term.Binding(isGone ? "dc_bt/connect" : "dc_bt/disconnect");
        Connection.Classes.Set("accent", isGone);
        Connection.IsEnabled = true;
    }

    private async Task Disconnect()
    {
        Connection.IsEnabled = false;
        State[!TextBlock.TextProperty] = Term.Binding("common/disconnecting");
        await _module!.Connections.Disconnect(_computer!);
    }

    private async Task Reconnect()
    {
        var device = _computer!.Device;
        var row = new DiscoveredDeviceModel(device.DeviceId, device.BroadcastName ?? "", device.ConnectionType, 0, IsConnected: false);
        if (await _module!.Search.Connect(row) is { } computer) SetDiveComputer(computer);
    }
}
