namespace Corvane.LogBook.Printing;

/// <summary>Why a file cannot serve as a template.</summary>
public enum PdfTemplateFault
{
    NotFound,

    /// <summary>Nobody knows what it is, since another program holds it, for example.</summary>
    CannotBeRead,

    /// <summary>It is no PDF, or a damaged one.</summary>
    Unreadable,

    NeedsPassword,
    SeveralPages,

    /// <summary>No field has the name of anything that is known of a dive.</summary>
    NoKnownField,
}
