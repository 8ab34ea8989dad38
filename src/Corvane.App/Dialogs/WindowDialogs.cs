/*
 * Builds the cards for alerts, choices, text questions and progress, and turns each into a task
 * that ends with the diver's answer. The public methods only describe a card and hand it to Open,
 * which puts it on the host, counts it, and closes it on an answer, a dismissal or a cancelled
 * token. They may be called from any thread, because Open moves the work on controls to the UI
 * thread.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Widgets;

namespace Corvane.App.Dialogs;

/// <summary>The application's dialogs, shown over its window. A dialog that closes without an answer returns the default.</summary>
public sealed class WindowDialogs(DialogHost host) : IDialogs
{
    /// <summary>
    /// Raised on the caller's thread and lowered on the UI thread, hence Interlocked. A dialog
    /// counts from the call on, even before its card is on screen.
    /// </summary>
    private int _open;

    public bool IsShowing => _open > 0;

    public Task<AlertAnswer> Show(Alert alert, CancellationToken cancellation = default)
        => Open<AlertAnswer>(answer =>
        {
            var card = new DialogCard
            {
                Heading = alert.Title,
                Message = alert.Text,
                Symbol = alert.Icon,
                Links = alert.Links,
                EscapeDismisses = !alert.Modal,
                ClickBesideDismisses = !alert.Modal,
            };
            // Null when the alert names no dismissive text. The main button then has the keyboard
            // first, even in an alert about deleting.
            var dismissive = alert.Dismissive is { } no ? card.AddButton(no, () => answer(AlertAnswer.Dismissed)) : null;
            var affirmative = card.AddMainButton(alert.Affirmative ?? "common/ok", () => answer(AlertAnswer.Affirmed));
            // A diver who presses Enter without reading must not delete anything.
            card.Start = alert.EnterAffirms ?? alert.Icon is not (AlertIcon.Delete or AlertIcon.Error) ? affirmative : dismissive ?? affirmative;
            return card;
        }, cancellation);

    public Task<int?> Choose(string title, IReadOnlyList<string> options, int selected = -1, CancellationToken cancellation = default)
        => Open<int?>(answer =>
        {
            var list = new ListBox { ItemsSource = options.Select(option => LocalizeHelper.Get(option)).ToList(), SelectedIndex = selected };
            var card = new DialogCard { Heading = title, Extra = list, EscapeDismisses = true, ClickBesideDismisses = true, Start = list };
            card.AddButton("common/cancel", () => answer(null));
            var confirm = card.AddMainButton("common/ok", () => answer(list.SelectedIndex));
            // Set by hand, since SelectionChanged is connected only afterwards and doesn't tell of
            // the initial choice. With selected = 2 OK works at once, with -1 only after a choice.
            confirm.IsEnabled = selected >= 0;
            list.SelectionChanged += (_, _) => confirm.IsEnabled = list.SelectedIndex >= 0;
            list.DoubleTapped += (_, e) =>
            {
                // A double click on the scroll bar chooses nothing.
                if ((e.Source as Visual)?.FindAncestorOfType<ListBoxItem>(includeSelf: true) is not null) answer(list.SelectedIndex);
            };
            return card;
        }, cancellation);

    public Task<IReadOnlyList<int>?> ChooseSeveral(string title, IReadOnlyList<string> options, CancellationToken cancellation = default)
        => Open<IReadOnlyList<int>>(answer =>
        {
            var boxes = options.Select(option => new CheckBox { [!ContentControl.ContentProperty] = Term.Binding(option) }).ToList();
            var list = new StackPanel();
            list.Children.AddRange(boxes);
            var card = new DialogCard { Heading = title, Extra = new ScrollViewer { Content = list }, EscapeDismisses = true, Start = boxes.FirstOrDefault() };
            card.AddButton("common/cancel", () => answer(null));
            // Boxes 0 and 2 ticked give [0, 2]. OK with nothing ticked gives an empty list,
            // whereas null means that the diver cancelled.
            card.AddMainButton("common/ok", () => answer([.. Enumerable.Range(0, boxes.Count).Where(i => boxes[i].IsChecked == true)]));
            return card;
        }, cancellation);

    public Task<string?> AskText(string title, string label, string text = "", TextRule? rule = null, CancellationToken cancellation = default)
        => Open<string?>(answer =>
        {
            var field = new TextBox { Text = text };
            var checkedField = new CVUI_InputField { Content = field };
            var card = new DialogCard { Heading = title, Message = label, Extra = checkedField, EscapeDismisses = true, Start = field };
            card.AddButton("common/cancel", () => answer(null));
            var confirm = card.AddMainButton("common/ok", () => answer(field.Text ?? ""));
            field.AttachedToVisualTree += (_, _) => field.SelectAll();
            // Without a rule any text is accepted, the empty one included; only cancelling gives
            // null.
            if (rule is null) return card;

            LetterCount.Limit(field, rule.MaxLength);
            field.TextChanged += (_, _) => Check();
            // The text given at the start may break the rule already, and TextChanged has not told
            // of it.
            Check();
            return card;

            void Check()
            {
                checkedField.ValidationText = rule.FindFault(field.Text ?? "") ?? "";
                confirm.IsEnabled = checkedField.ValidationText.Length == 0;
            }
        }, cancellation);

    public IProgressDialog ShowProgress(string title, string text, bool canCancel, bool canHide = false)
    {
        var progress = new ProgressDialog(text);
        // Nobody awaits this task. The card has no answer to give, so it goes by being dismissed
        // or by Closed, which Dispose of the returned object cancels.
        _ = Open<bool>(_ => progress.CreateCard(title, canCancel, canHide), progress.Closed);
        return progress;
    }

    /// <summary>Shows the dialog that <paramref name="make"/> builds. It gets the action that answers and closes the dialog.</summary>
    internal Task<T?> Open<T>(Func<Action<T?>, DialogCard> make, CancellationToken cancellation = default)
    {
        // Otherwise the code awaiting the answer could run inside TrySetResult, before the count
        // is lowered and the card is closed.
        var answered = new TaskCompletionSource<T?>(TaskCreationOptions.RunContinuationsAsynchronously);
        Interlocked.Increment(ref _open);
        OnMainThread(() =>
        {
            DialogCard? card = null;
            // Answer may run before Register has returned, namely when the token is cancelled
            // already. Disposing the default registration does nothing.
            CancellationTokenRegistration registration = default;
            // The card is still null while make runs, so make may hand Answer to handlers but must
            // not call it itself.
            card = make(Answer);
            card.Dismiss = () => Answer(default);
            // Comes before Register, because a token that is already cancelled closes the card at
            // once, and the host must hold it by then.
            host.Open(card);
            registration = cancellation.Register(() => OnMainThread(card.Dismiss));

            void Answer(T? value)
            {
                // The first answer wins. A later one, such as a cancellation after a click, must
                // not lower the count or close the card again.
                if (!answered.TrySetResult(value)) return;
                Interlocked.Decrement(ref _open);
                registration.Dispose();
                host.Close(card!);
            }
        });
        return answered.Task;
    }

    /// <summary>
    /// Runs the action at once on the UI thread; from another thread it only queues it and doesn't
    /// wait.
    /// </summary>
    private static void OnMainThread(Action action)
    {
        if (Dispatcher.UIThread.CheckAccess()) action();
        else Dispatcher.UIThread.Post(action);
    }
}
