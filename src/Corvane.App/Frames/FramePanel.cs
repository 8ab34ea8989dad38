using Avalonia.Controls;

namespace Corvane.App.Frames;

/// <summary>A part of the window that frames fill, one over the other.</summary>
public sealed class FramePanel : Panel, IFramePlace
{
    public void Add(IFrameDisplay display) => Children.Add((Control)display);
}
