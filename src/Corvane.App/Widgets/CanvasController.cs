using Avalonia.Animation;
using Avalonia.Controls;

namespace Corvane.App.Widgets;

/// <summary>Covers the window until its first screen is ready.</summary>
public sealed class CanvasController : ContentControl
{
    private static readonly TimeSpan DefaultTime = TimeSpan.FromSeconds(0.4);

    protected override Type StyleKeyOverride => typeof(ContentControl);

    /// <summary>Fades the cover out; a time that isn't above 0 stands for 0.4 s.</summary>
    public async Task FadeOut(TimeSpan time = default)
    {
        if (time <= TimeSpan.Zero) time = DefaultTime;
        Transitions = [new DoubleTransition { Property = OpacityProperty, Duration = time }];
        IsHitTestVisible = false;
        Opacity = 0;
        await MachinePorts.MainLoop.Delay(time);
        IsVisible = false;
    }
}
