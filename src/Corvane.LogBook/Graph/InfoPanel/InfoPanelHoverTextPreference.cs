namespace Corvane.LogBook.Graph;

/// <summary>Which series the info panel lists. The values are stored.</summary>
public enum InfoPanelHoverTextPreference
{
    All,

    /// <summary>The one that stands out under the pointer.</summary>
    HoverOnly,

    None,
}
