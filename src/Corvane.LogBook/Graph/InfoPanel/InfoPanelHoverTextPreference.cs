namespace Corvane.LogBook.Graph;

/// <summary>Which series the info panel lists. The values are stored.</summary>
internal enum InfoPanelHoverTextPreference
{
    All,

    /// <summary>Only the series under the pointer.</summary>
    HoverOnly,

    None,
}
