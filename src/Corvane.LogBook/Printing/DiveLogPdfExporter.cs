using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Exchange;

namespace Corvane.LogBook.Printing;

/// <summary>Exports dives as PDF. One file has many of them, so this format writes its files itself.</summary>
/// <param name="askForOrder">Asks how this many dives are to be printed; none when the diver cancels.</param>
public sealed class DiveLogPdfExporter(Func<int, Task<PrintOrder?>> askForOrder) : IDiveExport
{
    IReadOnlyList<string> IDiveExport.Extensions => PDFContstants.PdfExtensionsArray;

    /// <summary>Offers the format in the File menu.</summary>
    public void Join(DesktopFileMenuController files) => files.AddFormat(ExportFormat.PDF, this);

    void IDiveExport.ExportDive(ExportedDive dive, Stream file) => throw new NotSupportedException("Dives are printed many to a file.");

    async Task IDiveExport.PreFileBrowserDialogue(AccountSession session, IReadOnlyList<DiveLog> dives, Func<Task> next)
    {
        if (await askForOrder(dives.Count) is not { } order) return;
        var isFolder = dives.Count > order.DivesPerFile;
        if (await ExportTarget.Choose(dives, PDFContstants.PdfExtensionsArray, isFolder, PDFContstants.PDF_EXPORT_LAST_SAVED_KEY) is not { } target) return;
        DivePrint? print = null;
        // Opening another account stops the print. The result then says how far it came.
        await session.Run(async cancellation =>
        {
            using var progress = MachinePorts.Dialogs.ShowProgress("file/print_to_pdf", "printing/pdf_message_printing", canCancel: true, canHide: true);
            using var stop = CancellationTokenSource.CreateLinkedTokenSource(cancellation, progress.Cancelled);
            print = new DivePrint(order, dives, target, Report, stop.Token);
            await Task.Run(() => print.Print(session.DatabasePath), CancellationToken.None);

            void Report(int number)
                => progress.Report(LocalizeHelper.Format("printing/f_pdf_message_progress_bar_0_1", number, dives.Count), (double)number / dives.Count);
        });
        await PrintingDialogues.ShowResult(print!, order);
    }
}
