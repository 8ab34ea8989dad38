using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Corvane.App.Widgets;

namespace Corvane.App.Accounts;

/// <summary>The line below a form: a bar while its request runs, then the outcome. Leaving the page cancels the request.</summary>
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

    /// <summary>Shows what went wrong. An empty text clears the line.</summary>
    public void TellError(string text)
    {
        _tweeter.TweetError(DisplayText.Escape(text));
        Show(text.Length > 0, isBusy: false);
    }

    /// <summary>Runs a request. The fields are locked meanwhile, and the one that had the keyboard gets it back afterwards.</summary>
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

    /// <summary>Scrolls to the outcome, which a diver with a small window would otherwise not see.</summary>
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
