/*
 * Turns clicks into calls on the window and its operations, and redraws itself from the window's
 * state. Init stores the window, subscribes to its events and draws once; after that, Changed runs
 * Refresh, which updates the tabs and shows the panel that matches the window's Panel. Status
 * texts come separately, through StatusChanged. The other methods rely on the stored window, so
 * Init has to come first, and only once, as a second call would add the handlers again.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Corvane.App.DiveComputers;
using Corvane.App.Keyboard;
using Corvane.DeviceProtocol;
using Corvane.LogBook.LegacyComputers;

namespace Corvane.App.LegacyComputers;

/// <summary>
/// The page for older dive computers on a desktop. It has a tab for each known one and one to add another, and offers all that can be
/// done with the one that is connected.
/// </summary>
public sealed partial class ImportDesktopWindowUI : UserControl
{
    private ImportDesktopWindow? _window;
    /// <summary>
    /// The start-up text entered last, its two lines joined by a line break. It is handed to the
    /// next dialog and lives only as long as this page.
    /// </summary>
    private string _startupText = "";

    public ImportDesktopWindowUI()
    {
        InitializeComponent();
        StatusLine.FifoCopyPrefix = $"SystemInfo:\n{EmailUtil.GetSystemInfoPropertiesJson()}\n";
        AdvancedOptionsButton.Click += (_, _) => AdvancedOptionsPanel.IsVisible = !AdvancedOptionsPanel.IsVisible;
    }

    /// <param name="openStartUpImage">Opens the page for the start-up picture.</param>
    public void Init(ImportDesktopWindow window, Action openStartUpImage)
    {
        _window = window;
        window.Changed += Refresh;
        window.StatusChanged += text => StatusLine.Tweet(text);
        AddNewDiveComputerButton.Click += (_, _) => window.AddNewDiveComputer();
        ScanButton.Click += (_, _) => Connect();
        SelectedComputerConnectWindow.Init(window, Connect);
        StopButton.Click += (_, _) => _ = window.StopScan();
        DiveComputer.Init(window.Operations);
        DownloadDiagnosticsButton.Click += (_, _) => _ = window.Operations.DownloadDiagnostics();
        UpdateFirmwareButton.Click += (_, _) => _ = window.Operations.UpdateFirmware();
        CustomFirmwareButton.Click += (_, _) => _ = ApplicationDialogues.Guard(window.Operations.InstallFirmwareFromFile);
        UpdateTimeButton.Click += (_, _) => _ = window.Operations.SetClock();
        UpdateStartupTextButton.Click += (_, _) => _ = SetStartupText();
        UpdateStartupImageButton.Click += (_, _) => openStartUpImage();
        EnableAiButton.Click += (_, _) => _ = window.EnableAi();
        Refresh();
        // Init runs before the frame is opened, so taking the focus waits until the controls are
        // loaded.
        Loaded += TakeKeyboard;
    }

    /// <summary>Takes the keyboard when the page first opens. A diver who comes back to it goes on where they were.</summary>
    private void TakeKeyboard(object? sender, RoutedEventArgs e)
    {
        Loaded -= TakeKeyboard;
        (Tabs.IsVisible ? Tabs.Children[0] : ScanButton).Focus(NavigationMethod.Tab);
    }

    private void Refresh()
    {
        // Has to stay first: it looks at once whether the focus is on this page, before panels are
        // hidden or tabs replaced. Its check for a lost focus is posted, and so runs after this
        // method.
        this.KeepKeyboard();
        ShowTabs();
        var (panel, computer) = (_window!.Panel, _window.Selected);
        InitalizeScanPanel.IsVisible = panel == ImportPanel.Add;
        SelectedComputerConnectWindow.IsVisible = panel == ImportPanel.Selected;
        ScanningPanel.IsVisible = panel == ImportPanel.Scanning;
        ConnectedPanel.IsVisible = panel == ImportPanel.Connected;
        if (panel == ImportPanel.Selected) SelectedComputerConnectWindow.Show(computer!);
        else if (panel == ImportPanel.Connected) ShowConnected(computer!);
    }

    /// <summary>Brings the tabs up to date. A tab that stays keeps its button, since the diver may be about to press it.</summary>
    private void ShowTabs()
    {
        var (known, buttons) = (_window!.Known, Tabs.Children.OfType<DCConnectButton>().ToList());
        // Serial numbers are compared in order, so a dive computer that is added, removed or moved
        // rebuilds the buttons, while a new name only reaches the existing ones through the loop
        // below.
        if (!known.Select(computer => computer.SerialNumber).SequenceEqual(buttons.Select(button => button.DiveComputer!.SerialNumber)))
        {
            Tabs.Children.RemoveAll(buttons);
            buttons = [.. known.Select(_ => new DCConnectButton())];
            // The handler reads the button's DiveComputer when clicked, so it selects the object
            // that the latest refresh put there.
            foreach (var button in buttons) button.Click += (_, _) => _window.Select(button.DiveComputer!);
            // Inserted at the front, so that the first child is a known dive computer, which
            // TakeKeyboard focuses.
            Tabs.Children.InsertRange(0, buttons);
        }

        foreach (var (button, computer) in buttons.Zip(known))
        {
            button.DiveComputer = computer;
            // Set from the window's selection, because a click doesn't toggle a DCConnectButton by
            // itself.
            button.IsChecked = computer.SerialNumber == _window.Selected?.SerialNumber;
        }

        AddNewDiveComputerButton.IsChecked = _window.Selected is null;
        Tabs.IsEnabled = _window.CanChoose;
        Tabs.IsVisible = known.Count > 0;
    }

    /// <summary>
    /// Runs again at each refresh, so a button comes or goes with what the dive computer reports at
    /// that time.
    /// </summary>
    private void ShowConnected(DeviceProtocol.DiveComputer computer)
    {
        DiveComputer.Show(computer);
        UpdateStartupImageButton.IsVisible = computer.IsUpdateStartupImageSupported();
        UpdateStartupTextButton.IsVisible = computer.IsUpdateStartupTextSupported();
        DownloadDiagnosticsButton.IsVisible = computer.IsSelectiveDiveLogSupported();
        EnableAiButton.IsVisible = computer.AINeedsToBeEnabled;
        UpdateTimeButton.IsVisible = computer.IsAutoUpdateTimeSupported();
    }

    /// <summary>
    /// Serves the scan button and the connect button of a known dive computer alike; whether one is
    /// selected decides the text. The history is cleared before the window starts, so that messages
    /// of this attempt aren't lost.
    /// </summary>
    private void Connect()
    {
        StatusLine.ClearHistory();
        StatusLine.Tweet(_window!.Selected is null ? "dc_bt/searching_for_dc" : "dc_bt/connecting");
        _window.Connect();
    }

    private async Task SetStartupText()
    {
        // A null answer doesn't match the pattern: the stored text stays as it was and nothing is
        // sent.
        if (await StartupTextViewComponent.Show(_startupText) is not var (lineOne, lineTwo)) return;
        _startupText = $"{lineOne}\n{lineTwo}";
        await _window!.Operations.SetStartupText(lineOne, lineTwo);
    }
}
