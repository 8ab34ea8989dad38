using System.Text;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input.Platform;
using Avalonia.Media;

namespace Corvane.App.Widgets;

/// <summary>One line that tells what is going on. It keeps its latest texts, which the diver can copy for the support team.</summary>
public sealed partial class SimpleTweet : UserControl
{
    private const int LinesKept = 100;

    private readonly Queue<string> _history = new();
    private Action? _action;

    public SimpleTweet()
    {
        InitializeComponent();
        Line.Click += (_, _) => _action?.Invoke();
        CopyButton.Click += (_, _) => TopLevel.GetTopLevel(this)?.Clipboard?.SetTextAsync(History);
    }

    public bool CanCopyHistory
    {
        get => CopyButton.IsVisible;
        set => CopyButton.IsVisible = value;
    }

    /// <summary>The text that a copy of the history begins with.</summary>
    public string FifoCopyPrefix { get; set; } = "";

    public string History => _history.Aggregate(new StringBuilder(FifoCopyPrefix), (text, line) => text.Append(line).Append('\n')).ToString();

    /// <summary>Shows a text, which may be a term and hold colours. With an action the line can be clicked.</summary>
    public void Tweet(string tweetText, Action? action = null, bool showAlertIcon = false, IBrush? textColour = null)
    {
        _action = action;
        Text[!RichText.TextProperty] = Term.Binding(tweetText);
        Line.IsHitTestVisible = Line.Focusable = action is not null;
        AlertIcon.IsVisible = showAlertIcon;
        Text.Classes.Set("error", false);
        if (textColour is null) Text.ClearValue(TextBlock.ForegroundProperty);
        else Text.Foreground = textColour;

        _history.Enqueue(DisplayText.Plain(LocalizeHelper.Get(tweetText)));
        if (_history.Count > LinesKept) _history.Dequeue();
    }

    public void TweetError(string tweetText, Action? action = null)
    {
        Tweet(tweetText, action, showAlertIcon: true);
        Text.Classes.Set("error", true);
    }

    public void ClearHistory() => _history.Clear();
}
