namespace Corvane.LogBook.Printing;

public sealed class PdfTemplateException(PdfTemplateFault fault, string path, Exception? cause = null)
    : Exception($"{path} cannot serve as a template: {fault}", cause)
{
    public PdfTemplateFault Fault => fault;
}
