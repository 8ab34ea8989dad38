using Avalonia;
using Avalonia.Controls;

namespace Corvane.App.Widgets;

/// <summary>
/// The notices at the edge of the window, in the order of their arrival. They slide in from the right and out again;
/// the others move up when one has gone.
/// </summary>
public sealed class NotificationController : StackPanel, IToasts
{
    internal static readonly TimeSpan MoveTime = TimeSpan.FromSeconds(1);
    private const int TimeShown = 5000;
    private const double Widest = 320;

    /// <summary>Shows a notice that stays until it is clicked or released.</summary>
    public Notification Show(string label, ToastKind kind = ToastKind.Info)
    {
        var notice = new Notification { Row = new SelectViewContent { Label = label } };
        notice.SetKind(kind);
        Children.Add(notice);
        Follow(notice);
        return notice;
    }

    void IToasts.Show(string text, ToastKind kind, string icon, Action? onClick) => EventProcessor.instance.QueueEvent(() =>
    {
        var notice = Show(text, kind);
        notice.Row = notice.Row with { Action = onClick, Icon = icon.Length > 0 ? icon : notice.Row.Icon };
        ReleaseWhenSeen(notice);
    });

    void IToasts.ShowUntilClicked(string text) => EventProcessor.instance.QueueEvent(() =>
    {
        if (!Children.OfType<Notification>().Any(notice => notice.Row.Label == text)) Show(text);
    });

    void IToasts.ShowWhile(Task task, string text, ToastKind kind) => EventProcessor.instance.QueueEvent(() =>
    {
        var notice = Show(text, kind);
        // The cross of an error would look like a button that closes the notice.
        notice.Row = notice.Row with { Icon = "hourglass_empty" };
        notice.StaysWhenClicked = true;
        task.ContinueWith(_ => EventProcessor.instance.QueueEvent(notice.Release), TaskScheduler.Default);
    });

    protected override Size MeasureOverride(Size availableSize)
    {
        var width = Math.Min(Widest, availableSize.Width);
        return base.MeasureOverride(availableSize.WithWidth(width)).WithWidth(width);
    }

    /// <summary>
    /// Counts the notice's time only from when it has slid in, since a window that is busy opening a log book shows it late.
    /// </summary>
    private static async void ReleaseWhenSeen(Notification notice)
    {
        await MachinePorts.MainLoop.Delay(MoveTime);
        notice.ReleaseIn(TimeShown - (int)MoveTime.TotalMilliseconds);
    }

    private async void Follow(Notification notice)
    {
        await MachinePorts.MainLoop.NextFrame();
        notice.Classes.Add("here");
        await notice.Released;
        notice.Classes.Remove("here");
        await MachinePorts.MainLoop.Delay(MoveTime);
        Children.Remove(notice);
    }
}
