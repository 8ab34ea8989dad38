using Corvane.LogBook.Exchange;

namespace Corvane.LogBook.Printing;

/// <summary>The page that the diver chooses for printing: one of those that ship with the program, or a template of their own. It is remembered.</summary>
public sealed class PdfTemplateSelection : IDisposable
{
    public const string CUSTOM_FILE_OPTION_FILE = "custom_option";

    private int _selectedOptionIndex = Math.Clamp(Preferences.GetInt(PDFContstants.PDF_PREVIOUS_SELECTION_INDEX_KEY), 0, PageLayoutOptions.Count - 1);
    private CancellationTokenSource? _trial;
    private string? _customTemplateFilePath = Preferences.GetText(PDFContstants.PDF_TEMPLATE_LAST_USED_FILE_PATH_KEY) is var last && File.Exists(last) ? last : null;

    /// <summary>The trial of a template file has begun or ended.</summary>
    public event Action? Changed;

    public static IReadOnlyList<PdfPageLayoutOptionModel> PageLayoutOptions { get; } =
    [
        new("Letter (Default)", "CorvaneLetter_4tx"),
        new("A4", "CorvaneA4_4tx"),
        new("Personal Organizer - 96mm x 172mm", "CorvanePersonal_4tx"),
        new("Binder - 118mm x 188mm", "CorvaneBinder_4tx"),
        new("printing/label_custom_template", CUSTOM_FILE_OPTION_FILE),
    ];

    /// <summary>How many dives a file may have. The first is proposed, so that a few dives come in one file.</summary>
    public static IReadOnlyList<int> BatchSizes { get; } = [100, 50, 25, 20, 10, 5, 1];

    public int SelectedOptionIndex
    {
        get => _selectedOptionIndex;
        set
        {
            _selectedOptionIndex = value;
            Preferences.SetInt(PDFContstants.PDF_PREVIOUS_SELECTION_INDEX_KEY, value);
        }
    }

    public bool IsCustom => PageLayoutOptions[_selectedOptionIndex].FileName == CUSTOM_FILE_OPTION_FILE;

    /// <summary>The diver's own template with its folder, as they recognise it; empty when there is none.</summary>
    public string CustomTemplateName => _customTemplateFilePath is { } path
        ? Path.Combine(Path.GetFileName(Path.GetDirectoryName(path)) ?? "", Path.GetFileName(path))
        : "";

    /// <summary>Whether a file that the diver chose is still being tried as a template.</summary>
    public bool IsTrying => _trial is not null;

    /// <summary>None while the diver has no template of their own to print on.</summary>
    public string? TemplatePath => IsCustom ? IsTrying ? null : _customTemplateFilePath : GetPresetPath(PageLayoutOptions[_selectedOptionIndex]);

    /// <summary>
    /// A file that is no template is refused with its reason, and the former one stays. To find out may take a while; a file that
    /// is chosen meanwhile takes its place.
    /// </summary>
    public async Task ChooseTemplateFile()
    {
        var folder = Preferences.GetText(PDFContstants.PDF_TEMPLATE_LAST_USED_FOLDER_PATH_KEY, PDFContstants.TemplatesFolder);
        var choice = await CVCFileBrowser.OpenFilePanelAsync(folder, "printing/pdf_title_load_template", PDFContstants.PdfExtensionsArray, "printing/templates");
        if (choice.IsCanceled) return;
        using var trial = new CancellationTokenSource();
        _trial?.Cancel();
        _trial = trial;
        Changed?.Invoke();
        PdfTemplateException? refusal = null;
        try
        {
            await Task.Run(() => TemplateTrial.Try(choice.Path, trial.Token));
            trial.Token.ThrowIfCancellationRequested();
            Keep(choice.Path);
        }
        catch (PdfTemplateException ex)
        {
            refusal = ex;
        }
        catch (OperationCanceledException)
        {
            // Nobody waits for the answer any more.
        }
        finally
        {
            if (_trial == trial) _trial = null;
            Changed?.Invoke();
        }

        if (refusal is not null && !trial.IsCancellationRequested) await PrintingDialogues.ShowRefusal(choice.Path, refusal);
    }

    /// <summary>Gives the diver the shipped templates, to make their own of them.</summary>
    public static async Task CopyTemplates()
    {
        var choice = await CVCFileBrowser.OpenFolderPanelAsync("printing/pdf_title_save_location", Environment.GetFolderPath(Environment.SpecialFolder.MyDocuments));
        if (choice.IsCanceled) return;
        foreach (var option in PageLayoutOptions.Where(option => option.FileName != CUSTOM_FILE_OPTION_FILE))
        {
            try
            {
                await Task.Run(() => Copy(GetPresetPath(option), choice.Path));
            }
            catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
            {
                await ExporterDialogues.ShowExportError(ex, option.Label);
                return;
            }
        }

        await CommonFileDialogues.ShowExportComplete(choice.Path);
    }

    /// <summary>Cancels the trial of a template that is still running.</summary>
    public void Dispose() => _trial?.Cancel();

    private void Keep(string path)
    {
        Preferences.SetText(PDFContstants.PDF_TEMPLATE_LAST_USED_FOLDER_PATH_KEY, Path.GetDirectoryName(path)!);
        Preferences.SetText(PDFContstants.PDF_TEMPLATE_LAST_USED_FILE_PATH_KEY, path);
        _customTemplateFilePath = path;
    }

    private static string GetPresetPath(PdfPageLayoutOptionModel option) => Path.Combine(PDFContstants.TemplatesFolder, option.FileName + ".pdf");

    /// <summary>A copy that the diver has changed stays; the new one gets the next free number.</summary>
    private static void Copy(string template, string folder)
    {
        var content = PatientFile.ReadBytes(template).Value;
        var stem = Path.Combine(folder, Path.GetFileNameWithoutExtension(template) + "_custom");
        var path = stem + ".pdf";
        for (var number = 2; Path.Exists(path); number++)
        {
            if (PatientFile.ReadBytes(path) is { IsFound: true } copy && copy.Value.AsSpan().SequenceEqual(content)) return;
            path = $"{stem} ({number}).pdf";
        }

        WholeFile.Write(path, content);
    }
}
