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
        return await MachinePorts.Dialogs.Show(question, cancellation) == AlertAnswer.Affirmed;
    }

    public static Task ShowRefusal(string path, PdfTemplateException refusal)
        => MachinePorts.Dialogs.Show(new Alert(DisplayText.Escape(Describe(path, refusal.Fault)), "printing/template_refused", AlertIcon.Error));

    public static string Describe(string path, PdfTemplateFault fault) => fault == PdfTemplateFault.NotFound
        ? LocalizeHelper.Format("printing/f_pdf_error_message_template_not_found_0", DisplayText.OneLine(Path.GetFileName(path)))
        : $"{DisplayText.OneLine(Path.GetFileName(path))}\n\n" + LocalizeHelper.Get(fault switch
        {
            PdfTemplateFault.NeedsPassword => "printing/template_needs_password",
            PdfTemplateFault.SeveralPages => "printing/template_has_several_pages",
            PdfTemplateFault.NoKnownField => "printing/pdf_message_result_problem_no_fields",
            _ => "printing/template_unreadable",
        });

    public static Task ShowResult(DivePrint print, PrintOrder order)
    {
        if (print.Report.StoreError is PdfTemplateException refusal) return ShowRefusal(order.TemplatePath, refusal);
        var isCut = print.Report.Written.Intersect(print.DivesWithCutTexts).Select(dive => DiveLogFileNameUtils.GetExportName(dive));
        return ExporterDialogues.ShowExportReport(print.Report, ExporterDialogues.Name("printing/f_texts_cut_0", [.. isCut]));
    }
}
