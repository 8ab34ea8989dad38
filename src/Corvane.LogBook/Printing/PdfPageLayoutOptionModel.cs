namespace Corvane.LogBook.Printing;

/// <summary>A page that dives can be printed on.</summary>
/// <param name="Label">Key of the text in the catalogue, or the text itself.</param>
/// <param name="FileName">Of the template, without its extension; <see cref="PdfTemplateSelection.CUSTOM_FILE_OPTION_FILE"/> for the diver's own.</param>
public sealed record PdfPageLayoutOptionModel(string Label, string FileName);
