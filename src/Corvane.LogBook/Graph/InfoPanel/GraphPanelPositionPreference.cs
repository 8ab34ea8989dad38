namespace Corvane.LogBook.Graph;

/// <summary>Where a panel stands on the graph: with the info panel None means beside the pointer, with the zoom buttons nowhere. The values are stored.</summary>
public enum GraphPanelPositionPreference
{
    None,
    Left,
    Right,
}
