namespace Corvane.Foundation;

public enum AlertIcon
{
    None,
    Info,
    Error,
    Delete,
}

public enum AlertAnswer
{
    /// <summary>Closed without a button, or never shown.</summary>
    Closed,
    Affirmed,
    Dismissed,
}

/// <summary>
/// One message or question to the diver. The texts are terms, which follow the language, or stand as they are; they
/// may hold the tags of display texts. Without <see cref="Affirmative"/> there is a single button to close it.
/// </summary>
public sealed record Alert(
    string Text,
    string Title = "",
    AlertIcon Icon = AlertIcon.Info,
    string? Affirmative = null,
    string? Dismissive = null)
{
    /// <summary>A click beside the dialog or Escape does not close it.</summary>
    public bool Modal { get; init; }

    /// <summary>Whether Enter gives the affirmative answer. By default it does, except for an error or a deletion.</summary>
    public bool? EnterAffirms { get; init; }

    /// <summary>Phrases of the text that can be clicked, with what a click does.</summary>
    public IReadOnlyDictionary<string, Action>? Links { get; init; }
}

/// <summary>What a text that the diver types into a dialog has to be like.</summary>
/// <param name="MaxLength">More cannot be typed.</param>
/// <param name="FindFault">Says what is wrong with a text; none when it can be used.</param>
public sealed record TextRule(int MaxLength, Func<string, string?> FindFault);

/// <summary>A shown progress dialog; disposing of it closes it.</summary>
public interface IProgressDialog : IDisposable
{
    /// <summary>Callable from any thread. <paramref name="fraction"/> is 0 to 1, or none for work without an end in sight.</summary>
    void Report(string text, double? fraction);

    /// <summary>Cancelled when the diver presses the dialog's Cancel button, or Escape where that doesn't hide the dialog.</summary>
    CancellationToken Cancelled { get; }
}

/// <summary>Dialogs and questions. Every call may come from any thread and ends exactly once.</summary>
public interface IDialogs
{
    /// <summary>A dialog is on screen.</summary>
    bool IsShowing { get; }

    Task<AlertAnswer> Show(Alert alert, CancellationToken cancellation = default);

    /// <summary>A choice from a list; none when the diver closes it.</summary>
    Task<int?> Choose(string title, IReadOnlyList<string> options, int selected = -1, CancellationToken cancellation = default);

    /// <summary>Any of several options, by their places in the list; none when the diver closes it.</summary>
    Task<IReadOnlyList<int>?> ChooseSeveral(string title, IReadOnlyList<string> options, CancellationToken cancellation = default);

    /// <summary>A line of text; none when the diver closes it.</summary>
    Task<string?> AskText(string title, string label, string text = "", TextRule? rule = null, CancellationToken cancellation = default);

    /// <param name="canHide">The diver may close the dialog and let the work go on.</param>
    IProgressDialog ShowProgress(string title, string text, bool canCancel, bool canHide = false);
}

/// <summary>No screen, no answers: alerts go to the log and count as closed.</summary>
public sealed class SilentDialogs : IDialogs
{
    public bool IsShowing => false;

    public Task<AlertAnswer> Show(Alert alert, CancellationToken cancellation = default)
    {
        LogManager.Trace($"Alert without a screen: {alert.Title}: {alert.Text}", LogManager.LOGLEVEL.WARNING);
        return Task.FromResult(AlertAnswer.Closed);
    }

    public Task<int?> Choose(string title, IReadOnlyList<string> options, int selected = -1, CancellationToken cancellation = default)
        => Task.FromResult<int?>(null);

    public Task<IReadOnlyList<int>?> ChooseSeveral(string title, IReadOnlyList<string> options, CancellationToken cancellation = default)
        => Task.FromResult<IReadOnlyList<int>?>(null);

    public Task<string?> AskText(string title, string label, string text = "", TextRule? rule = null, CancellationToken cancellation = default)
        => Task.FromResult<string?>(null);

    public IProgressDialog ShowProgress(string title, string text, bool canCancel, bool canHide = false) => new SilentProgress();

    private sealed class SilentProgress : IProgressDialog
    {
        public CancellationToken Cancelled => CancellationToken.None;

        public void Report(string text, double? fraction)
        {
        }

        public void Dispose()
        {
        }
    }
}
