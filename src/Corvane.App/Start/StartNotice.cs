using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.Platform;
using Corvane.App.Dialogs;
using Corvane.App.Machine;
using Corvane.LogBook.Start;

namespace Corvane.App.Start;

/// <summary>A small window of its own, for what the diver has to know while the log book's isn't there.</summary>
public sealed class StartNotice : Window
{
    public StartNotice()
    {
        (Title, Width, Height, WindowStartupLocation) = ("Corvane", 640, 360, WindowStartupLocation.CenterScreen);
        Icon = new WindowIcon(AssetLoader.Open(new Uri("avares://Corvane/Resources/icon.ico")));
        // There is nothing behind the dialog to be dimmed.
        Resources["DimmingBrush"] = Brushes.Transparent;
        var host = new DialogHost();
        Content = host;
        MachinePorts.Dialogs = new WindowDialogs(host);
        MachinePorts.AddressOpener = new AddressOpener();
        Show();
    }

    protected override Type StyleKeyOverride => typeof(Window);

    /// <summary>Says what has kept the log book from being opened, and lets the diver try again. False when they give up.</summary>
    public static async Task<bool> TryAgain(LogBookStart logBook, Exception obstacle)
    {
        while (obstacle is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"The start waits: {obstacle}", LogManager.LOGLEVEL.ERROR);
            var question = ApplicationDialogues.FailureAlert(LocalizeHelper.Format("support/f_start_waits_0", obstacle.Message), "common/close");
            if (await MachinePorts.Dialogs.Show(question) != AlertAnswer.Affirmed) return false;
            try
            {
                using (MachinePorts.Dialogs.ShowProgress("common/please_wait", "", canCancel: false)) await logBook.TryAgain();
                return true;
            }
            catch (Exception ex)
            {
                obstacle = ex;
            }
        }

        await ApplicationDialogues.ShowCriticalStartupError(obstacle, -1);
        return false;
    }
}
