namespace Corvane.Foundation;

/// <summary>Alerts that say what failed and offer to report it.</summary>
public static class CommonFileDialogues
{
    /// <summary>An alert with a button that mails <paramref name="emailBody"/> to support, and a link to <paramref name="details"/>.</summary>
    public static async Task ShowFailedAlert(string message, string title, string emailBody, string details = "")
    {
        var alert = new Alert(DisplayText.Escape(CapTextLength(LocalizeHelper.Get(message), 2000)), title, AlertIcon.Error, "common/email", "common/ok");
        if (await MachinePorts.Dialogs.Show(alert.WithDetails(details)) == AlertAnswer.Affirmed)
            EmailUtil.OpenEmailSupport(CapTextLength(emailBody, 4000));
    }

    /// <summary>The alert with a phrase below its text that shows <paramref name="details"/>, when there are any.</summary>
    public static Alert WithDetails(this Alert alert, string details)
    {
        if (details.Length == 0) return alert;
        var phrase = LocalizeHelper.Get("common/more_info");
        return alert with
        {
            Text = $"{LocalizeHelper.Get(alert.Text)}\n\n{phrase}",
            Links = new Dictionary<string, Action> { [phrase] = () => _ = ShowMoreInfoPopup(details) },
        };
    }

    public static Task ShowMoreInfoPopup(string value)
        => MachinePorts.Dialogs.Show(new Alert(DisplayText.Escape(value), "common/more_info", AlertIcon.Error));

    public static string CapTextLength(string text, int length) => text.Length <= length
        ? text
        : text[..length] + "... message truncated due to excessive length in CommonFileDialogues.CapTextLength()";
}
