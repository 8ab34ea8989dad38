/*
 * Tells the diver how printing went, through MachinePorts.Dialogs or, for the report of a whole
 * print, through ExporterDialogues. ShowResult passes a refused template on to ShowRefusal, which
 * lets Describe choose the text by the fault. AskToLetGo stands apart: its answer decides whether
 * the caller tries the file again.
 */
using Corvane.Dives;
using Corvane.LogBook.Exchange;

namespace Corvane.LogBook.Printing;

/// <summary>What the diver reads while and after dives are printed.</summary>
internal static class PrintingDialogues
{
    /// <summary>Asks the diver to close a file in another program. True means to try again.</summary>
    public static async Task<bool> AskToLetGo(string path, CancellationToken cancellation)
    {
        var text = LocalizeHelper.Format("printing/f_pdf_error_message_sharing_violation_0", DisplayText.EscapeName(Path.GetFileName(path)));
        var question = new Alert(text, "printing/pdf_title_sharing_error", AlertIcon.Error, "common/try_again", "common/cancel") { EnterAffirms = true };
        // An answer other than the affirming one counts as giving up.
        return await MachinePorts.Dialogs.Show(question, cancellation) == AlertAnswer.Affirmed;
    }

    /// <summary>
    /// Describe returns plain text, which is escaped here as a whole. Escaping the name in there as
    /// well would do it twice.
    /// </summary>
    public static Task ShowRefusal(string path, PdfTemplateException refusal)
        => MachinePorts.Dialogs.Show(new Alert(DisplayText.Escape(Describe(path, refusal)), "printing/template_refused", AlertIcon.Error));

    private static string Describe(string path, PdfTemplateException refusal)
    {
        var name = DisplayText.OneLine(Path.GetFileName(path));
        // A file that cannot be read shows the message of the inner exception alone, without the
        // name on top. When there is no inner exception, the last case answers.
        return refusal.Fault switch
        {
            PdfTemplateFault.NotFound => LocalizeHelper.Format("printing/f_pdf_error_message_template_not_found_0", name),
            PdfTemplateFault.CannotBeRead when refusal.InnerException is { } obstacle => obstacle.Message,
            PdfTemplateFault.NeedsPassword => Say("printing/template_needs_password"),
            PdfTemplateFault.SeveralPages => Say("printing/template_has_several_pages"),
            PdfTemplateFault.NoKnownField => Say("printing/pdf_message_result_problem_no_fields"),
            _ => Say("printing/template_unreadable"),
        };

        string Say(string term) => $"{name}\n\n{LocalizeHelper.Get(term)}";
    }

    public static Task ShowResult(DivePrint print, PrintOrder order)
    {
        // A refused template takes the place of the report.
        if (print.Report.StoreError is PdfTemplateException refusal) return ShowRefusal(order.TemplatePath, refusal);
        // Dives with cut texts are named only if they were written, too.
        var isCut = print.Report.Written.Intersect(print.DivesWithCutTexts).Select(dive => DiveLogFileNameUtils.GetExportName(dive));
        return ExporterDialogues.ShowExportReport(print.Report, ExporterDialogues.Name("printing/f_texts_cut_0", [.. isCut]));
    }
}
