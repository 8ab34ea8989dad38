namespace Corvane.LogBook.Usage;

/// <summary>A panel of the phone's dive details, where it lies in what is scrolled.</summary>
/// <param name="Top">Its distance from the beginning.</param>
public sealed record MobileDiveDetailsPanel(TrackableWindows Window, double Top, double Height, bool IsShown = true, bool IsExpanded = true);
