using Avalonia.Animation.Easings;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Avalonia.Rendering.Composition;

namespace Corvane.App.Widgets;

/// <summary>One notice on screen. A click on it runs its row's action and ends the notice.</summary>
public sealed partial class Notification : Button
{
    private const double RoomForPicture = 240;

    private readonly TaskCompletionSource _released = new();

    public Notification()
    {
        InitializeComponent();
        Click += (_, e) =>
        {
            // The buttons in the row have actions of their own.
            if (!StaysWhenClicked && _released.TrySetResult() && e.Source == this) Row.Action?.Invoke();
        };
    }

    /// <summary>Completes when the notice shall slide out.</summary>
    public Task Released => _released.Task;

    /// <summary>Whether a click does nothing, so that only <see cref="Release"/> ends the notice.</summary>
    public bool StaysWhenClicked { get; set; }

    /// <summary>What the notice says. To change it, set another row.</summary>
    public SelectViewContent Row
    {
        get => View.Row ?? new SelectViewContent();
        set
        {
            View.Row = value;
            ShowPicture();
            AutomationProperties.SetName(this, DisplayText.Plain($"{LocalizeHelper.Get(value.Label)} {LocalizeHelper.Get(value.Value)}"));
        }
    }

    /// <summary>Slides the notice out. Only the first call counts.</summary>
    public void Release() => _released.TrySetResult();

    public async void ReleaseIn(int milliseconds)
    {
        await MachinePorts.MainLoop.Delay(TimeSpan.FromMilliseconds(milliseconds));
        Release();
    }

    /// <summary>Shows a progress bar, filled up to <paramref name="progress"/>, 0 to 1.</summary>
    public void SetProgress(int current, int total, double progress)
    {
        Slider.IsVisible = true;
        Slider.Value = progress;
    }

    /// <summary>Gives the notice the icon and the colour of its kind.</summary>
    public void SetKind(ToastKind kind)
    {
        Row = Row with { Icon = kind switch { ToastKind.Active => "hourglass_empty", ToastKind.Error => "times", _ => "circle" } };
        Classes.Set("active", kind == ToastKind.Active);
        Classes.Set("error", kind == ToastKind.Error);
    }

    protected override void OnSizeChanged(SizeChangedEventArgs e)
    {
        base.OnSizeChanged(e);
        ShowPicture();
    }

    /// <summary>When a notice above has gone, this one glides to its new place.</summary>
    protected override void OnLoaded(RoutedEventArgs e)
    {
        base.OnLoaded(e);
        if (ElementComposition.GetElementVisual(this) is not { Compositor: var compositor } visual) return;
        var glide = compositor.CreateVector3DKeyFrameAnimation();
        glide.Target = nameof(visual.Offset);
        glide.Duration = NotificationController.MoveTime;
        glide.InsertExpressionKeyFrame(1, "this.FinalValue", new SineEaseInOut());
        visual.ImplicitAnimations = compositor.CreateImplicitAnimationCollection();
        visual.ImplicitAnimations[nameof(visual.Offset)] = glide;
    }

    /// <summary>Hides the picture when the notice is narrow, as beside a side panel in a small window.</summary>
    private void ShowPicture()
        => View.RightSide.IsVisible = Bounds.Width is 0 or >= RoomForPicture && View.RightSide.Content is Control { IsVisible: true };
}
