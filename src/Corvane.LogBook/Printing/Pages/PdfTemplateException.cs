/*
 * Carries the reason why a template was refused; Of tells a missing file or folder from other read
 * errors and keeps the error as inner exception.
 */
namespace Corvane.LogBook.Printing;

public sealed class PdfTemplateException(PdfTemplateFault fault, string path, Exception? cause = null)
    : Exception($"{path} cannot serve as a template: {fault}", cause)
{
    public PdfTemplateFault Fault => fault;

    /// <summary>For a file of which nothing could be read.</summary>
    public static PdfTemplateException Of(string path, Exception obstacle)
        => new(obstacle is FileNotFoundException or DirectoryNotFoundException ? PdfTemplateFault.NotFound : PdfTemplateFault.CannotBeRead, path, obstacle);
}
