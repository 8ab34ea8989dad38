/*
 * Fills in the picture and name of the connected dive computer and passes button clicks on to its
 * operations. Init is meant for one call, since each call adds click handlers, while Show only
 * overwrites and can be repeated.
 */
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;
using Corvane.LogBook.LegacyComputers;

namespace Corvane.App.LegacyComputers;

/// <summary>Shows the older dive computer that is connected, with the buttons that divers need most.</summary>
public sealed partial class ConnectedComputerView : UserControl
{
    public ConnectedComputerView() => InitializeComponent();

    public void Init(ComputerOperations operations)
    {
        DownloadDivesButton.Click += (_, _) => _ = operations.DownloadDives();
        DisconnectButton.Click += (_, _) => _ = operations.TryDisconnect();
    }

    public void Show(DiveComputer computer)
    {
        DiveComputerImage.Source = CVDiveComputerImageHelper.GetImageData(computer.GetModelNameFromLoopbusDeviceVO());
        DiveComputerName.Text = computer.FriendlyNameOrModelName();
    }
}
