using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Layout;
using Corvane.App.Widgets;
using Material.Icons;

namespace Corvane.App.Dialogs;

/// <summary>One dialog on screen: icon, title, text, whatever else it asks for, and its buttons.</summary>
public sealed partial class DialogCard : UserControl
{
    public DialogCard() => InitializeComponent();

    public string Heading
    {
        init
        {
            Header.IsVisible = value.Length > 0;
            Title[!TextBlock.TextProperty] = Term.Binding(value);
            this[!AutomationProperties.NameProperty] = Term.Binding(value);
        }
    }

    public string Message
    {
        set
        {
            MessageArea.IsVisible = value.Length > 0;
            Text[!RichText.TextProperty] = Term.Binding(value);
        }
    }

    /// <summary>Phrases of the message that can be clicked.</summary>
    public IReadOnlyDictionary<string, Action>? Links
    {
        init => RichText.SetLinks(Text, value);
    }

    public AlertIcon Symbol
    {
        init
        {
            Icon.IsVisible = value != AlertIcon.None;
            (Icon.Kind, var brush) = value switch
            {
                AlertIcon.Error => (MaterialIconKind.AlertCircleOutline, "ErrorBrush"),
                AlertIcon.Delete => (MaterialIconKind.DeleteOutline, "TextBrush"),
                _ => (MaterialIconKind.InformationOutline, "AccentBrush"),
            };
            Icon[!ForegroundProperty] = this.GetResourceObservable(brush).ToBinding();
        }
    }

    /// <summary>What the dialog asks for or shows below its message.</summary>
    public Control? Extra
    {
        init => Body.Content = value;
    }

    /// <summary>Closes the dialog without an answer.</summary>
    public Action Dismiss { get; set; } = () => { };

    public bool EscapeDismisses { get; init; }

    public bool ClickBesideDismisses { get; init; }

    /// <summary>The control that has the keyboard at first. Without one, it is the dialog itself.</summary>
    public Control? Start { get; set; }

    public void TakeFocus()
    {
        // A list takes the focus through its items only.
        var start = Start is ListBox list ? list.ContainerFromIndex(Math.Max(0, list.SelectedIndex)) : Start;
        (start ?? this).Focus(NavigationMethod.Tab);
    }

    public Button AddButton(string text, Action onClick)
    {
        var button = new Button
        {
            [!ContentProperty] = Term.Binding(text),
            MinWidth = 80,
            HorizontalContentAlignment = HorizontalAlignment.Center,
        };
        button.Click += (_, _) => onClick();
        Buttons.Children.Add(button);
        return button;
    }

    /// <summary>Adds the button to go on with. Enter presses it, too, from the field, switch or list above the buttons.</summary>
    public Button AddMainButton(string text, Action onClick)
    {
        var button = AddButton(text, onClick);
        button.Classes.Add("accent");
        AddHandler(KeyDownEvent, PressOnEnter, RoutingStrategies.Tunnel);
        return button;

        void PressOnEnter(object? sender, KeyEventArgs e)
        {
            if (e.Key != Key.Enter || !Body.IsKeyboardFocusWithin || e.Source is Button and not ToggleButton) return;
            e.Handled = true;
            if (button.IsEnabled) onClick();
        }
    }

    /// <summary>Scrolls a long message, wherever in the dialog the keyboard is.</summary>
    protected override void OnKeyDown(KeyEventArgs e)
    {
        base.OnKeyDown(e);
        if (e.Handled) return;
        if (e.Key == Key.PageDown) MessageArea.PageDown();
        else if (e.Key == Key.PageUp) MessageArea.PageUp();
        else if (e.Key == Key.Down) MessageArea.LineDown();
        else if (e.Key == Key.Up) MessageArea.LineUp();
    }
}
