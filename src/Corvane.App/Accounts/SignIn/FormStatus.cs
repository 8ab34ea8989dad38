using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Corvane.App.Widgets;

namespace Corvane.App.Accounts;

/// <summary>What stands below a form: the outcome of the last call, and a bar while one runs. A page that is left ends its call.</summary>
public sealed class FormStatus : StackPanel
{
    private readonly SimpleTweet _tweeter = new();
    private readonly ProgressBar _progress = new() { IsIndeterminate = true, IsVisible = false, MinWidth = 0 };

    public FormStatus()
    {
        Spacing = 8;
        Children.AddRange([_progress, _tweeter]);
    }

    /// <param name="text">May be a term.</param>
    public void Tell(string text)
    {
        _tweeter.IsVisible = text.Length > 0;
        _tweeter.Tweet(text);
    }

    /// <summary>An empty text clears what was told before.</summary>
    public void TellError(string text)
    {
        Tell("");
        if (text.Length == 0) return;
        _tweeter.IsVisible = true;
        _tweeter.TweetError(DisplayText.Escape(text));
    }

    /// <summary>Locks the fields until the call ends, and gives the keyboard back to the one that had it.</summary>
    public Task Run(Control fields, Func<CancellationToken, Task> call) => ApplicationDialogues.Guard(async () =>
    {
        using var left = new CancellationTokenSource();
        DetachedFromVisualTree += Cancel;
        var focused = TopLevel.GetTopLevel(this)?.FocusManager?.GetFocusedElement();
        Tell("");
        (fields.IsEnabled, _progress.IsVisible) = (false, true);
        try
        {
            await call(left.Token);
        }
        finally
        {
            DetachedFromVisualTree -= Cancel;
            (fields.IsEnabled, _progress.IsVisible) = (true, false);
            if (focused is Visual { IsEffectivelyVisible: true }) focused.Focus();
        }

        void Cancel(object? sender, VisualTreeAttachmentEventArgs e) => left.Cancel();
    });
}
