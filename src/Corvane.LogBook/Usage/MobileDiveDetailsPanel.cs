namespace Corvane.LogBook.Usage;

/// <summary>A panel of the phone's dive details, with its place in the scrolled content.</summary>
/// <param name="Top">Distance from the top of the content.</param>
public sealed record MobileDiveDetailsPanel(TrackableWindows Window, double Top, double Height, bool IsShown = true, bool IsExpanded = true);
