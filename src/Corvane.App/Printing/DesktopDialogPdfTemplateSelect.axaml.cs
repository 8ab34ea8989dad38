using System.Globalization;
using Avalonia.Controls;
using Corvane.App.Dialogs;
using Corvane.App.Widgets;
using Corvane.LogBook.Printing;

namespace Corvane.App.Printing;

/// <summary>Asks how dives are to be printed: on which page, in which font, and how many to a file.</summary>
public sealed partial class DesktopDialogPdfTemplateSelect : StackPanel
{
    private readonly PdfTemplateSelection _selection;

    public DesktopDialogPdfTemplateSelect(PdfTemplateSelection selection)
    {
        _selection = selection;
        InitializeComponent();
        TemplateDropdown.ItemsSource = PdfTemplateSelection.PageLayoutOptions.Select(option => option.Label).ToList();
        TemplateDropdown.SelectedIndex = _selection.SelectedOptionIndex;
        GroupBatchSizeDropdown.ItemsSource = PdfTemplateSelection.BatchSizes;
        GroupBatchSizeDropdown.SelectedIndex = 0;
        ExportTemplateButton.Click += (_, _) => _ = ApplicationDialogues.Guard(PdfTemplateSelection.CopyTemplates);
        OpenReadmeButton.Click += (_, _) => ButtonUrlOpener.OpenURL(UrlSource.PDFCustomEditorLink);
    }

    private PrintOrder? Order => _selection.TemplatePath is { } template
        ? new(template, (int)GroupBatchSizeDropdown.SelectedItem!, FontPickerWidget.SelectedFontFace) { SavesReport = SaveExportReportToggle.IsChecked == true }
        : null;

    /// <summary>Answers what the diver has chosen, or none when they cancel.</summary>
    public static async Task<PrintOrder?> Show(int diveCount)
    {
        if (MachinePorts.Dialogs is not WindowDialogs dialogs) return null;
        await Task.Run(FontPickerData.UpdateFonts);
        using var selection = new PdfTemplateSelection();
        return await dialogs.Open<PrintOrder>(answer => new DesktopDialogPdfTemplateSelect(selection).MakeCard(diveCount, answer));
    }

    private DialogCard MakeCard(int diveCount, Action<PrintOrder?> answer)
    {
        DiveCount.Text = diveCount.ToString(CultureInfo.CurrentCulture);
        BatchSize.IsVisible = diveCount > 1;
        // The scroll bar lies in the padding, beside the rows.
        var scroll = new ScrollViewer { Content = this, Margin = new(-12, 0, -20, 0) };
        var card = new DialogCard { Heading = "file/print_to_pdf", Extra = scroll, EscapeDismisses = true, Start = TemplateDropdown };
        card.AddButton("common/cancel", () => answer(null));
        var print = card.AddMainButton("printing/print", () => answer(Order));
        TemplateDropdown.SelectionChanged += (_, _) =>
        {
            _selection.SelectedOptionIndex = TemplateDropdown.SelectedIndex;
            ShowTemplate();
        };
        CustomTemplateSelectFileButton.Click += (_, _) => _ = ApplicationDialogues.Guard(_selection.ChooseTemplateFile);
        _selection.Changed += ShowTemplate;
        ShowTemplate();
        return card;

        void ShowTemplate()
        {
            AdavancedOptionsSection.IsVisible = _selection.IsCustom;
            CustomTemplateSelectFilePathText[!TextBlock.TextProperty] = Term.Binding(_selection switch
            {
                { IsTrying: true } => "printing/template_is_tried",
                { CustomTemplateName: { Length: > 0 } name } => name,
                _ => "printing/pdf_message_loading_file_select",
            });
            print.IsEnabled = Order is not null;
        }
    }
}
