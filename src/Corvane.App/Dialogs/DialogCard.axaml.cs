using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Layout;
using Material.Icons;

namespace Corvane.App.Dialogs;

/// <summary>One dialog on screen: icon, title, text, whatever else it asks for, and its buttons.</summary>
public sealed partial class DialogCard : UserControl
{
    private readonly string _title;
    private readonly List<(Button Button, string Text)> _buttons = [];

    public DialogCard(string title, string text, AlertIcon icon = AlertIcon.None, Control? body = null)
    {
        InitializeComponent();
        _title = title;
        Message = text;
        Body.Content = body;
        Body.IsVisible = body is not null;
        ShowIcon(icon);
    }

    /// <summary>Ends the dialog without an answer.</summary>
    public Action Dismiss { get; set; } = () => { };

    public bool EscapeDismisses { get; init; }

    public bool ClickBesideDismisses { get; init; }

    /// <summary>Where the keyboard begins; the dialog itself when there is no such place.</summary>
    public Control? Start { get; set; }

    public string Message
    {
        get;
        set
        {
            field = value;
            ShowTexts();
        }
    }

    public Button AddButton(string text, Action onClick)
    {
        var button = new Button { MinWidth = 80, HorizontalContentAlignment = HorizontalAlignment.Center };
        button.Click += (_, _) => onClick();
        _buttons.Add((button, text));
        Buttons.Children.Add(button);
        ShowTexts();
        return button;
    }

    /// <summary>The button to go on with. Enter presses it, unless another button has the focus.</summary>
    public Button AddMainButton(string text, Action onClick)
    {
        var button = AddButton(text, onClick);
        button.Classes.Add("accent");
        KeyDown += (_, e) =>
        {
            if (e is not { Key: Key.Enter, Handled: false } || !button.IsEnabled) return;
            e.Handled = true;
            onClick();
        };
        return button;
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        LocalizeHelper.LanguageChanged += ShowTexts;
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        LocalizeHelper.LanguageChanged -= ShowTexts;
    }

    private void ShowTexts()
    {
        Title.Text = LocalizeHelper.Get(_title);
        Title.IsVisible = _title.Length > 0;
        Text.Text = LocalizeHelper.Get(Message);
        Text.IsVisible = Message.Length > 0;
        AutomationProperties.SetName(this, Title.Text);
        foreach (var (button, text) in _buttons) button.Content = LocalizeHelper.Get(text);
    }

    private void ShowIcon(AlertIcon icon)
    {
        Icon.IsVisible = icon != AlertIcon.None;
        Header.IsVisible = Icon.IsVisible || _title.Length > 0;
        (Icon.Kind, var brush) = icon switch
        {
            AlertIcon.Error => (MaterialIconKind.AlertCircleOutline, "ErrorBrush"),
            AlertIcon.Delete => (MaterialIconKind.DeleteOutline, "TextBrush"),
            _ => (MaterialIconKind.InformationOutline, "AccentBrush"),
        };
        Icon[!ForegroundProperty] = this.GetResourceObservable(brush).ToBinding();
    }
}
