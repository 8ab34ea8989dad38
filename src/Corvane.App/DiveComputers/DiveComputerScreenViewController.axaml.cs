using Avalonia;
using Avalonia.Controls;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>The list of the dive computers that the diver has added. A click opens the page of one.</summary>
public sealed partial class DiveComputerScreenViewController : UserControl
{
    private KnownDiveComputerList? _computers;
    private Window? _window;

    public DiveComputerScreenViewController() => InitializeComponent();

    public void Init(DCPanels panels)
    {
        _computers = new KnownDiveComputerList(panels.Module);
        _computers.Changed += Reload;
        Scanning.Init(panels.Module.Discovered, panels.Module.Connections);
        Add.Click += (_, _) => panels.ShowAddDiveComputer();
        Help.Click += (_, _) => _ = DiveComputerDialogues.ShowAboutBluetoothPanelList();
        Rows.Picked += row =>
        {
            if (panels.Module.Agents.GetBySerialNumber(row.SerialNumber) is { } agent) panels.ShowDiveComputerPanel(agent);
        };
        Reload();
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _window = TopLevel.GetTopLevel(this) as Window;
        _window?.Activated += ReloadTimes;
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        _window?.Activated -= ReloadTimes;
        _computers?.Stop();
    }

    /// <summary>The list tells how long ago each dive computer was seen, which is out of date when the diver comes back to the window.</summary>
    private void ReloadTimes(object? sender, EventArgs e) => _computers?.Reload();

    private void Reload()
    {
        Rows.Show(_computers!.Rows);
        Invitation.IsVisible = _computers.Rows.Count == 0;
        // The button to add a dive computer stands out only while there is none.
        Add.Classes.Set("accent", Invitation.IsVisible);
    }
}
