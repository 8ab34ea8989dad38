namespace Corvane.Foundation;

public static class UrlGetter
{
    /// <summary>A rich text link that opens a mail to the support.</summary>
    public static string SupportEmailLink => $"<mail=\"{UrlSource.SupportEmail}\">{UrlSource.SupportEmail}</mail>";
}
