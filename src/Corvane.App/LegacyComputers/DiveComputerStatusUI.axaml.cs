/*
 * Fills in the picture, name and details of one dive computer, and passes the diver's wishes on:
 * connecting to the given callback, renaming and removing to the window. Init is meant for one
 * call, since it adds handlers, while Show only overwrites and can be repeated.
 */
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.LegacyComputers;

namespace Corvane.App.LegacyComputers;

/// <summary>Shows a known older dive computer that isn't connected, and lets the diver name, connect or forget it.</summary>
public sealed partial class DiveComputerStatusUI : UserControl
{
    public DiveComputerStatusUI() => InitializeComponent();

    public void Init(ImportDesktopWindow window, Action connect)
    {
        ConnectButton.Click += (_, _) => connect();
        RemoveButton.Click += (_, _) => _ = window.Remove();
        NameField.Edited += window.Rename;
    }

    public void Show(DiveComputer dc)
    {
        Picture.Source = CVDiveComputerImageHelper.GetImageData(dc.GetModelNameFromLoopbusDeviceVO());
        DiveComputerName.Text = dc.FriendlyNameOrModelName();
        var language = dc.GetFirmwareLangMap();
        // The marker for an unspecified language is blanked here, and TrimEnd below removes the
        // space left behind: version 93 without a language gives "93", not "93 ".
        if (language == LegacyDiveComputerToCachedLinkDeviceExtension.UnspecifiedLanguage) language = "";
        Information.Text = string.Join('\n', [
            LocalizeHelper.Format("dc_bt/f_serial_0", dc.SerialNumber),
            LocalizeHelper.Format("dc_bt/f_dc_fw_0", $"{dc.SoftwareVersion} {language}".TrimEnd()),
            LocalizeHelper.Format("dc_bt/f_bluetooth_id_0", dc.BluetoothID),
            LocalizeHelper.Format("dc_bt/f_protocol_0", dc.BluetoothProtocol),
            LocalizeHelper.Format("dc_bt/f_fwid_code_0", dc.HardwareType)]);
    }
}
