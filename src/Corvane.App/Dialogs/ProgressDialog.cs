/*
 * Shows one piece of work as a card with a bar and carries signals between the work and the
 * window. CreateCard has to run before the first report is drawn. Reports may come from any thread
 * and reach ShowLatest on the UI thread through the single slot _latest. Cancelled asks the work
 * to stop, while Dispose sets Closed, which takes the card off the screen.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Layout;
using Avalonia.Markup.Xaml.MarkupExtensions;
using Avalonia.Threading;

namespace Corvane.App.Dialogs;

/// <summary>The progress dialog of one piece of work. However fast reports come in, the window draws only the last.</summary>
internal sealed class ProgressDialog(string text) : IProgressDialog
{
    private readonly CancellationTokenSource _closed = new();
    private readonly CancellationTokenSource _cancelled = new();
    private DialogCard? _card;
    private ProgressBar? _bar;
    private Report? _latest;

    public CancellationToken Closed => _closed.Token;

    public CancellationToken Cancelled => _cancelled.Token;

    public DialogCard CreateCard(string title, bool canCancel, bool canHide)
    {
        _bar = new ProgressBar { IsIndeterminate = true };
        _card = new DialogCard { Heading = title, Message = text, Extra = _bar, [!Layoutable.WidthProperty] = new DynamicResourceExtension("ProgressDialogWidth"), EscapeDismisses = canHide };
        if (canHide) _card.AddButton("common/go_on_in_background", () => _card.Dismiss());
        if (!canCancel) return _card;
        // Asks the work to stop but leaves the card open. CancelAsync keeps the callbacks of the
        // token off the UI thread.
        var cancel = _card.AddButton("common/cancel", () => _ = _cancelled.CancelAsync());
        cancel.Click += (_, _) => cancel.IsEnabled = false;
        // Without a way to hide the dialog, Escape takes the same path as a click on Cancel.
        if (!canHide) _card.KeyDown += PressOnEscape;
        return _card;

        void PressOnEscape(object? sender, KeyEventArgs e)
        {
            if (e.Key == Key.Escape) cancel.RaiseEvent(new RoutedEventArgs(Button.ClickEvent));
        }
    }

    void IProgressDialog.Report(string text, double? fraction)
    {
        // Only a report that finds the slot empty posts a draw. Of three quick ones the first
        // posts, the others replace it, and the third is drawn.
        if (Interlocked.Exchange(ref _latest, new Report(text, fraction)) is null) Dispatcher.UIThread.Post(ShowLatest);
    }

    public void Dispose() => _closed.Cancel();

    private void ShowLatest()
    {
        // Emptying the slot lets the next report post again. It can't be null here, since each
        // post follows one filling of the empty slot.
        var report = Interlocked.Exchange(ref _latest, null)!;
        _card!.Message = report.Text;
        _bar!.IsIndeterminate = report.Fraction is null;
        _bar.Value = 100 * report.Fraction ?? 0;
    }

    private sealed record Report(string Text, double? Fraction);
}
