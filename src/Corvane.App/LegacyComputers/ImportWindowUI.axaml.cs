/*
 * Mirrors the state of the given window and passes the diver's actions back to it. Changed redraws
 * the page, with either the scanning or the connected panel, while Found.Changed refreshes only
 * the device list. Init has to come first and only once, since it stores the window and adds the
 * handlers.
 */
using Avalonia.Controls;
using Corvane.App.Keyboard;
using Corvane.DeviceProtocol;
using Corvane.LogBook.LegacyComputers;

namespace Corvane.App.LegacyComputers;

/// <summary>
/// The page for older dive computers on a phone. It lists those in reach, and offers what can be done with the one that is connected.
/// </summary>
public sealed partial class ImportWindowUI : UserControl
{
    private ImportWindow? _window;

    public ImportWindowUI() => InitializeComponent();

    public void Init(ImportWindow window)
    {
        _window = window;
        window.Changed += Refresh;
        window.Found.Changed += ShowFound;
        ScanSwitch.OnValueChanged += window.ToggleScan;
        BTDeviceList.Picked += device => window.ConnectTo(device.DeviceId);
        DiveComputer.Init(window.Operations);
        UpdateFirmwareButton.Click += (_, _) => _ = window.Operations.UpdateFirmware();
        EnableAiButton.Click += (_, _) => _ = window.EnableAi();
        DiagnosticsButton.Click += (_, _) => _ = window.Operations.DownloadDiagnostics();
        // The events only tell of later changes, so the present state is drawn here.
        Refresh();
        ShowFound();
    }

    private void Refresh()
    {
        // Comes before the panels are switched, because it looks at once whether the focus is on
        // this page.
        this.KeepKeyboard();
        ScanSwitch.IsChecked = Busy.IsVisible = _window!.IsScanning;
        StatusText.Text = LocalizeHelper.Get(_window.IsScanning ? "dc_bt/searching_for_dc" : "common/stopped");
        (ConnectorText.Text, ConnectorText.IsVisible) = (_window.Status, _window.Status.Length > 0);
        (ScanningPanel.IsVisible, ConnectedPanel.IsVisible) = (_window.Connected is null, _window.Connected is not null);
        // Without a connection, the buttons below keep their last state until the next one.
        if (_window.Connected is not { } computer) return;
        DiveComputer.Show(computer);
        EnableAiButton.IsVisible = computer.AINeedsToBeEnabled;
        DiagnosticsButton.IsVisible = computer.IsSelectiveDiveLogSupported();
    }

    private void ShowFound() => BTDeviceList.Show(_window!.Found.Items);
}
