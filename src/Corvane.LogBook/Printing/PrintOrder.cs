namespace Corvane.LogBook.Printing;

/// <summary>How the diver wants dives printed.</summary>
public sealed record PrintOrder(string TemplatePath, int DivesPerFile, string FontName)
{
    /// <summary>A report of what a page lacks lies beside each file.</summary>
    public bool SavesReport { get; init; }
}
