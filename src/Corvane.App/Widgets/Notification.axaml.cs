using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;

namespace Corvane.App.Widgets;

/// <summary>One notice on screen. A click on it runs its row's action and lets it go.</summary>
public sealed partial class Notification : Button
{
    private readonly TaskCompletionSource _released = new();

    public Notification()
    {
        InitializeComponent();
        Click += (_, _) =>
        {
            Row.Action?.Invoke();
            Release();
        };
    }

    /// <summary>Ends when the notice is let go.</summary>
    public Task Released => _released.Task;

    /// <summary>What the notice says; give it another row to change that.</summary>
    public SelectViewContent Row
    {
        get => View.Row ?? new SelectViewContent();
        set
        {
            View.Row = value;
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

    /// <summary>Shows a bar from now on, whose place is <paramref name="progress"/>, 0 to 1.</summary>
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
}
