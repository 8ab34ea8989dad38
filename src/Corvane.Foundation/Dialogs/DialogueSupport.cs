namespace Corvane.Foundation;

/// <summary>Makes the marked phrases of a dialog's text work.</summary>
public static class DialogueSupport
{
    /// <summary>
    /// The alert with its phrases in mail tags opening a mail to support that begins with <paramref name="supportQuestions"/>.
    /// Phrases in url tags open their page without further ado.
    /// </summary>
    public static Alert WithSupportLinks(this Alert alert, string supportQuestions) => alert with
    {
        Links = DisplayText.Read(LocalizeHelper.Get(alert.Text))
            .Where(run => run.Link?.Kind == "mail")
            .DistinctBy(run => run.Text)
            .ToDictionary(run => run.Text, Action (run) => () => _ = EmailUtil.OpenEmailSupport(supportQuestions)),
    };
}
