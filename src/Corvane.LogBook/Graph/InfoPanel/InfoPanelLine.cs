namespace Corvane.LogBook.Graph;

/// <summary>A line of the info panel: a name and a value, both with colour tags.</summary>
public sealed record InfoPanelLine(string Title, string Value);
