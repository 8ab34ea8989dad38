/*
 * Shows help texts about the dive computer pages and, when no device is found, advice or a restart
 * of Bluetooth. The plain texts go through Explain, which has a single close button; the restart
 * asks first, then switches Bluetooth off, waits and switches it on again.
 */
namespace Corvane.LogBook.DiveComputers;

/// <content>What the diver can read about a page, and what helps when nothing is found.</content>
public static partial class DiveComputerDialogues
{
    private static readonly TimeSpan TimeToTurnOff = TimeSpan.FromSeconds(10);

    /// <summary>
    /// Put together at each call from the current texts. Only the last part gets a line break and a
    /// dash here; the first two follow each other directly.
    /// </summary>
    public static string NoBluetoothDevicesDetected => string.Concat(
        LocalizeHelper.Get("dc_bt/no_bluetooth_devices_were_detected"),
        NoBluetoothDevicesDetectedPermissions,
        Environment.NewLine + "-",
        LocalizeHelper.Get("common/restart_app"));

    public static string NoBluetoothDevicesDetectedPermissions => LocalizeHelper.Get("dc_bt/no_bluetooth_detected_permissions");

    public static Task ShowAboutBluetoothPanelList() => Explain("dc_bt/about_dc_list", "common/about");

    public static Task ShowAboutBluetoothPanelView() => Explain("dc_bt/about_dc_panel", "common/about");

    public static Task ShowStartupImageHelp() => Explain("support/startup_image_help", "dc_bt/startup_image_help_title");

    public static Task ShowBluetoothWizardMissingBTItemsDialogueError() => Explain(NoBluetoothDevicesDetected, "common/troubleshooting");

    public static Task ShowBluetoothResetDialogue() => Explain(NoBluetoothDevicesDetected, "common/troubleshooting");

    /// <summary>Offers to turn Bluetooth off and on again, where the application may do that.</summary>
    public static async Task ShowAndroidBluetoothResetDialogue()
    {
        var alert = new Alert("dc_bt/no_bluetooth_devices_were_detected", "common/error", AlertIcon.Info, "dc_bt/restart_bluetooth");
        if (await MachinePorts.Dialogs.Show(alert) != AlertAnswer.Affirmed) return;
        // It can't be cancelled, so the diver can't stop between off and on. The block's end
        // closes the progress dialog before the closing message appears.
        using (MachinePorts.Dialogs.ShowProgress("", "common/please_wait", canCancel: false))
        {
            BluetoothHardwareState.DisableBluetooth();
            await Task.Delay(TimeToTurnOff, MachinePorts.Clock);
            BluetoothHardwareState.EnableBluetooth();
        }

        await Explain("dc_bt/bluetooth_has_been_restarted", "");
    }

    /// <summary>
    /// There is only one button, so callers pass the task on as a plain Task and drop the answer.
    /// </summary>
    private static Task<AlertAnswer> Explain(string text, string title) => MachinePorts.Dialogs.Show(new Alert(text, title, AlertIcon.Info, "common/close"));
}
