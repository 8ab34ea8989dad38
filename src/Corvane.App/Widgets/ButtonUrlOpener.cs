/*
 * Checks for a network first, then awaits either the page or an alert that names the address.
 */
namespace Corvane.App.Widgets;

/// <summary>Opens a web page, or explains that a network is needed for it.</summary>
public static class ButtonUrlOpener
{
    public static async void OpenURL(string url)
    {
        // Callers can't await or catch anything from an async void method, so a failure has to end
        // here, in the log.
        try
        {
            if (MachinePorts.Reachability.HasNetwork)
            {
                await ApplicationDialogues.OpenPage(url);
            }
            else
            {
                await MachinePorts.Dialogs.Show(new Alert(
                    LocalizeHelper.Format("profile/f_about_window_open_url_you_need_0", DisplayText.Escape(url)),
                    LocalizeHelper.Get("profile/no_network_detected")));
            }
        }
        catch (Exception ex)
        {
            LogManager.Trace($"ButtonUrlOpener.OpenUrl: Unable to open link [{url}]\n{ex}", LogManager.LOGLEVEL.DEBUG);
        }
    }
}
