namespace Corvane.LogBook.DiveComputers;

/// <summary>Tells the diver what another Bluetooth mode means.</summary>
public static class SettingBluetoothAlertPromptObserver
{
    public static void Init() => Settings.blueToothModeChange += BlueToothModeChange;

    public static void End() => Settings.blueToothModeChange -= BlueToothModeChange;

    private static void BlueToothModeChange(int mode)
        => _ = MachinePorts.Dialogs.Show(new Alert(Settings.UsesOlderBluetoothWindows ? "dc_bt/mode_is_legacy" : "dc_bt/mode_is_standard", "common/alert", AlertIcon.Info, "common/close"));
}
