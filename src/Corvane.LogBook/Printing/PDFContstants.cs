namespace Corvane.LogBook.Printing;

/// <summary>Where the templates lie, and what the diver chose last.</summary>
internal static class PDFContstants
{
    /// <summary>Among the files that ship with the program. Its folder "Images" has the pictures.</summary>
    public const string PDF_TEMPLATES_FOLDER = "PdfTemplates";

    public const string PDF_EXPORT_LAST_SAVED_KEY = "PDFExportLastSavedPath";
    public const string PDF_TEMPLATE_LAST_USED_FOLDER_PATH_KEY = "PDFTemplateLastUsedFolderPath";
    public const string PDF_TEMPLATE_LAST_USED_FILE_PATH_KEY = "PDFTemplateLastUsedFilePath";
    public const string PDF_PREVIOUS_SELECTION_INDEX_KEY = "PDFPreviousSelectionIndex";

    public static string[] PdfExtensionsArray { get; } = ["pdf"];

    public static string TemplatesFolder { get; } = Path.Combine(FileUtil.ShippedFolder, PDF_TEMPLATES_FOLDER);

    /// <summary>Whether a template came with the program. All others may have been made by anybody.</summary>
    public static bool IsShipped(string templatePath) => Path.GetDirectoryName(templatePath) == TemplatesFolder;
}
