namespace Corvane.Foundation;

/// <summary>The support team's contact page.</summary>
public static class ContactUs
{
    /// <param name="diagnosticInformation">Already escaped, see <see cref="EmailUtil.MyEscapeUrl"/>.</param>
    public static void OpenContactUsWithDiagnosticData(string diagnosticInformation)
        => _ = MachinePorts.AddressOpener.Open($"{UrlSource.ContactUs}?additional-information={diagnosticInformation}");
}
