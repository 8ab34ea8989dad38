using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Corvane.App.Shell;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;
using Material.Icons;

namespace Corvane.App.DiveComputers;

/// <summary>One dive computer: whether it is connected, and what it says of itself.</summary>
public sealed partial class DiveComputerPanelView : UserControl
{
    private DiveComputerModule? _module;
    private ConnectedDiveComputer? _computer;
    private bool _isDisconnecting;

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
        if (computer.Agent is { CachedLinkedDevice: var known }) AddFact("dc_bt/f_dc_fw_0", $"{known.FirmwareVersion} {known.FirmwareType}");
        AddFact("dc_bt/f_fwid_code_0", computer.FirmwareId);
        AddFact("dc_bt/f_bluetooth_id_0", computer.Device.DeviceId);
        ShowConnection();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        if (_module is not null) _module.Connections.onDisconnected -= FollowEnd;
    }

    private void AddFact(string term, string value) => Facts.Children.Add(new SelectableTextBlock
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
        Symbol.Kind = isGone ? MaterialIconKind.BluetoothOff : MaterialIconKind.BluetoothConnect;
        Symbol[!ForegroundProperty] = this.GetResourceObservable(isGone ? "QuietTextBrush" : "AccentBrush").ToBinding();
        Connection[!ContentProperty] = Term.Binding(isGone ? "dc_bt/connect" : "dc_bt/disconnect");
        Connection.Classes.Set("accent", isGone);
    }

    /// <summary>The button stays: a disabled one would lose the keyboard.</summary>
    private async Task Disconnect()
    {
        if (_isDisconnecting) return;
        _isDisconnecting = true;
        State[!TextBlock.TextProperty] = Term.Binding("common/disconnecting");
        await _module!.Connections.Disconnect(_computer!);
        _isDisconnecting = false;
    }

    private async Task Reconnect()
    {
        var device = _computer!.Device;
        var row = new DiscoveredDeviceModel(device.DeviceId, device.BroadcastName ?? "", device.ConnectionType, 0, IsConnected: false);
        if (await _module!.Search.Connect(row) is { } computer) SetDiveComputer(computer);
    }
}
