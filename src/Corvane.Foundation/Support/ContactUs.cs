namespace Corvane.Foundation;

/// <summary>The support team's contact page.</summary>
public static class ContactUs
{
    /// <summary>Opens the page, which gets to know the system and the version; or explains that a network is needed for it.</summary>
    public static Task OpenContactUS()
    {
        if (!MachinePorts.Reachability.HasNetwork)
            return MachinePorts.Dialogs.Show(new Alert("settings/more_window_contact_us_you_need", "profile/no_network_detected"));
        OpenContactUsWithDiagnosticData(EmailUtil.MyEscapeUrl(EmailUtil.GetContactUsAdditionaInformation()));
        return Task.CompletedTask;
    }

    /// <param name="diagnosticInformation">Already escaped, see <see cref="EmailUtil.MyEscapeUrl"/>.</param>
    public static void OpenContactUsWithDiagnosticData(string diagnosticInformation)
        => _ = ApplicationDialogues.OpenPage($"{UrlSource.ContactUs}?additional-information={diagnosticInformation}");
}
