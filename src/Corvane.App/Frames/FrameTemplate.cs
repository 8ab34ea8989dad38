using Avalonia.Controls;

namespace Corvane.App.Frames;

/// <summary>The layer of its panel in which a frame lies.</summary>
public enum FrameLayer
{
    Default,

    /// <summary>A page beside the log book.</summary>
    SidePanel,

    /// <summary>Over the whole window, the header included.</summary>
    Fullscreen,
}

/// <summary>How one screen's view is made and how its frame behaves.</summary>
public sealed record FrameTemplate(Func<Control> Make)
{
    public FrameLayer Layer { get; init; } = FrameLayer.Default;
    public bool IsStackable { get; init; }
    public bool HideIfStacked { get; init; } = true;
    public bool EscapeClosesFrame { get; init; } = true;
    public bool DestroyOnClose { get; init; }

    /// <summary>The name under which the usage statistics count the time that the screen is in view.</summary>
    public TrackableWindows Window { get; init; }
}
