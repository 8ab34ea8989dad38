namespace Corvane.LogBook.Graph;

/// <summary>
/// Where a panel stands on the graph. None puts the info panel beside the pointer, and hides the zoom buttons. The values are stored.
/// </summary>
public enum GraphPanelPositionPreference
{
    None,
    Left,
    Right,
}
