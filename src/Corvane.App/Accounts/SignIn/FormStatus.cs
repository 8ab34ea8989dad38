using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Corvane.App.Widgets;

namespace Corvane.App.Accounts;

/// <summary>What stands below a form: the outcome of its last call, and a bar while one runs. A page that is left ends its call.</summary>
public sealed class FormStatus : StackPanel
{
    private readonly SimpleTweet _tweeter = new();
    private readonly ProgressBar _progress = new() { IsIndeterminate = true, IsVisible = false, MinWidth = 0 };

    public FormStatus()
    {
        Children.AddRange([_progress, _tweeter]);
        IsVisible = false;
    }

    public void Tell(string text)
    {
        _tweeter.Tweet(DisplayText.Escape(text));
        Show(text.Length > 0, isBusy: false);
    }

    /// <summary>An empty text clears what was told before.</summary>
    public void TellError(string text)
    {
        _tweeter.TweetError(DisplayText.Escape(text));
        Show(text.Length > 0, isBusy: false);
    }

    /// <summary>Locks the fields until the call ends, and gives the keyboard back to the one that had it.</summary>
    public Task Run(Control fields, Func<CancellationToken, Task> call) => ApplicationDialogues.Guard(async () =>
    {
        using var left = new CancellationTokenSource();
        DetachedFromVisualTree += Cancel;
        var focused = TopLevel.GetTopLevel(this)?.FocusManager?.GetFocusedElement();
        fields.IsEnabled = false;
        Show(hasText: false, isBusy: true);
        try
        {
            await call(left.Token);
        }
        finally
        {
            DetachedFromVisualTree -= Cancel;
            fields.IsEnabled = true;
            Show(_tweeter.IsVisible, isBusy: false);
            if (focused is Visual { IsEffectivelyVisible: true }) focused.Focus();
            ShowWhole();
        }

        void Cancel(object? sender, VisualTreeAttachmentEventArgs e) => left.Cancel();
    });

    /// <summary>In a small window the outcome would stand below the edge, and the diver would think that nothing had happened.</summary>
    private void ShowWhole()
    {
        if (!IsEffectivelyVisible) return;
        UpdateLayout();
        this.BringIntoView();
    }

    private void Show(bool hasText, bool isBusy)
    {
        (_tweeter.IsVisible, _progress.IsVisible) = (hasText, isBusy);
        IsVisible = hasText || isBusy;
    }
}
