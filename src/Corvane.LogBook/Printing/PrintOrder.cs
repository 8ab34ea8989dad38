namespace Corvane.LogBook.Printing;

/// <summary>How the diver wants dives printed.</summary>
public sealed record PrintOrder(string TemplatePath, int DivesPerFile, string FontName)
{
    /// <summary>Whether a report of what was not printed is saved beside each file.</summary>
    public bool SavesReport { get; init; }
}
