using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.Start;

/// <summary>Makes the application forget every setting and who is signed in, but not accounts, dives and the device's id.</summary>
public static class SettingsReset
{
    public static async Task Ask()
    {
        var isConfirmed = false;
        await ApplicationDialogues.ShowClearAppSettings(() => isConfirmed = true);
        if (!isConfirmed) return;
        Clear();
        await ApplicationDialogues.ShowRestartDialogue();
    }

    private static void Clear()
    {
        CoreFirmwareHelper.DeleteFirmwareFolder();
        CVCVersion.Clear();
        UserAccountsPersistence.SetActiveAccount("", notify: true);
        Preferences.DeleteAll(butKey: SettingDefinitions.DEVICE_UNIQUE_ID_KEY);
    }
}
