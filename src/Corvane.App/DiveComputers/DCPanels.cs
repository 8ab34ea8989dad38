using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>Opens the pages about dive computers in the side panel: the list, and over it the one that is connected.</summary>
public sealed class DCPanels(DiveComputerModule module, Action import) : IMenuView
{
    private Frame? _list;

    public void Open()
    {
        ShowAddDiveComputer();
        if (module.Connections.ConnectedDevices is [.., var latest]) ShowDiveComputerPanel(latest);
    }

    public void Close() => _list?.Close();

    public bool IsOpen() => _list?.IsOpen() ?? false;

    private void ShowAddDiveComputer()
    {
        if (!FrameInstantiator.TryLoad<DiveComputerAddWizard>("FAB_Frame_Mobile_Root_AddComputer", out _list, out var page)) return;
        page.Init(module.Search, device => _ = Choose(device), import);
        _list.OnShow += () => _ = module.Search.Start();
        _list.OnHide += () => _ = module.Search.Stop();
        _list.Open();
    }

    private void ShowDiveComputerPanel(ConnectedDiveComputer computer)
    {
        if (!FrameInstantiator.TryLoad<DiveComputerPanelView>("FAB_Frame_Mobile_Root_DCPanel", out var frame, out var page)) return;
        page.Init(module);
        page.SetDiveComputer(computer);
        frame.Open();
    }

    private async Task Choose(DiscoveredDeviceModel device)
    {
        var computer = device.IsConnected
            ? module.Connections.ConnectedDevices.FirstOrDefault(connected => connected.Device.DeviceId == device.DeviceId)
            : await module.Search.Connect(device);
        if (computer is not null && IsOpen()) ShowDiveComputerPanel(computer);
    }
}
