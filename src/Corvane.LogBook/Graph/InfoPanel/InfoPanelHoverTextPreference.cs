namespace Corvane.LogBook.Graph;

/// <summary>Which series the info panel lists. The values are stored.</summary>
internal enum InfoPanelHoverTextPreference
{
    All,

    /// <summary>The one that stands out under the pointer.</summary>
    HoverOnly,

    None,
}
