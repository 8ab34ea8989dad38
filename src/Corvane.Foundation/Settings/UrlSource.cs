namespace Corvane.Foundation;

/// <summary>The maker's web pages, downloads and support address. Hosts and address belong to the <see cref="Deployment"/>.</summary>
public static class UrlSource
{
    public static string SupportEmail { get; } = Deployment.Get("SupportEmail", "support@corvane.example");

    public static string Corvane { get; } = Deployment.Get("WebSite", "https://www.corvane.example/");
    public static string DownloadsCorvane { get; } = Deployment.Get("DownloadSite", "https://downloads.corvane.example/");
    public static string DownloadsCloudFront { get; } = Deployment.Get("DownloadNetwork", "https://files.corvane.example/");
    public static string AWSUrl => DownloadsCloudFront;
    public static string DownloadsDirectAWS { get; } = Deployment.Get("DownloadStorage", "https://storage.corvane.example/");
    public static string BetaSurvey { get; } = Deployment.Get("BetaSurvey", "https://survey.corvane.example/r/beta");

    /// <summary>{0} is the version of the application.</summary>
    public static string ReleaseNotesLinkVersion => DownloadsCorvane + "cvc_release_notes/index.html?version={0}";

    public static string CorvanePages => Corvane + "pages/";
    public static string SupportPage => CorvanePages + "support";
    public static string PDFCustomEditorLink => CorvanePages + "cloud-pdf/";
    public static string PrivacyPolicy => CorvanePages + "privacy-policy/";
    public static string TermsOfService => CorvanePages + "terms-service-corvane-cloud/";
    public static string AveloTermsOfService => CorvanePages + "avelomodedatapage";
    public static string FAQ => CorvanePages + "corvane-cloud";
    public static string Community => Corvane + "blogs/community";
    public static string ContactUs => CorvanePages + "contact/";
    public static string QuickStartGuide => CorvanePages + "cloud-quickstart-guide/";
}
