namespace Corvane.Foundation;

/// <summary>Alerts that say what failed and offer to report it.</summary>
public static class CommonFileDialogues
{
    /// <summary>An alert with a button that mails <paramref name="emailBody"/> to support, and a link to <paramref name="details"/>.</summary>
    public static async Task ShowFailedAlert(string message, string title, string emailBody, string? details = null)
    {
        var text = CapTextLength(LocalizeHelper.Get(message), 2000);
        var moreInfo = LocalizeHelper.Get("common/more_info");
        var alert = new Alert(text, title, AlertIcon.Error, "common/email", "common/ok");
        if (details is not null)
        {
            alert = alert with
            {
                Text = $"{text}\n\n{moreInfo}",
                Links = new Dictionary<string, Action> { [moreInfo] = () => _ = ShowMoreInfoPopup(details) },
            };
        }

        if (await MachinePorts.Dialogs.Show(alert) == AlertAnswer.Affirmed) EmailUtil.OpenEmailSupport(CapTextLength(emailBody, 4000));
    }

    public static Task ShowMoreInfoPopup(string value)
        => MachinePorts.Dialogs.Show(new Alert(DisplayText.Escape(value), "common/more_info", AlertIcon.Error));

    public static string CapTextLength(string text, int length) => text.Length <= length
        ? text
        : text[..length] + "... message truncated due to excessive length in CommonFileDialogues.CapTextLength()";
}
