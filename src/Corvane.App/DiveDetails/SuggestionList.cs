using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Controls.Templates;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;
using Avalonia.VisualTree;
using Corvane.LogBook.Details;

namespace Corvane.App.DiveDetails;

/// <summary>
/// Offers earlier texts under a field, or above it near the end of the window. The arrow keys walk through them and back to what was
/// typed. Enter or a click takes one, Escape brings the typed text back. If the text is as it was, Escape is left to the field.
/// </summary>
internal sealed class SuggestionList
{
    private readonly TextBox _field;
    private readonly Func<string, IReadOnlyList<string>> _suggest;
    private readonly EditableText _text;
    private readonly ListBox _list = new()
    {
        Focusable = false, MaxHeight = 240, Background = null,
        // A text with lines would look like several.
        ItemTemplate = new FuncDataTemplate<string>((text, _) => new TextBlock { Text = DisplayText.Beginning(text) }),
    };

    private readonly Popup _popup;
    private TopLevel? _window;
    private string _before = "";
    private string _typed = "";

    public SuggestionList(TextBox field, EditableText text, Func<string, IReadOnlyList<string>> suggest)
    {
        (_field, _text, _suggest) = (field, text, suggest);
        _popup = new Popup
        {
            PlacementTarget = field,
            Placement = PlacementMode.BottomEdgeAlignedLeft,
            Child = new Border { Classes = { "floating" }, Margin = new Thickness(0, 4), Child = _list },
        };
        ((ISetLogicalParent)_popup).SetParent(field);
        _popup.Opened += (_, _) => FollowWindow();
        _popup.Closed += (_, _) => LeaveWindow();

        // The field keeps the focus: a list that took it would end the edit before the click arrives.
        _list.ContainerPrepared += (_, e) => e.Container.Focusable = false;
        _list.AddHandler(InputElement.PointerReleasedEvent, (_, e) =>
        {
            if ((e.Source as Visual)?.FindAncestorOfType<ListBoxItem>(includeSelf: true) is { Content: string text }) Take(text);
        }, handledEventsToo: true);

        field.GotFocus += (_, _) =>
        {
            _before = field.Text ?? "";
            Offer();
        };
        field.Tapped += (_, _) => Offer();
        field.LostFocus += (_, _) => Close();
    }

    /// <summary>Whether the text is changing because the diver looks at the suggestions.</summary>
    public bool IsWalking { get; private set; }

    /// <summary>To be called when the text has changed. One that has come from elsewhere closes the list, which would bring back what was there before.</summary>
    public void Follow(bool isTyped)
    {
        if (!isTyped) Close();
        else if (_field.IsFocused && !IsWalking) Offer();
    }

    public void HandleKey(KeyEventArgs e)
    {
        if (!_popup.IsOpen) return;
        switch (e.Key)
        {
            case Key.Down or Key.Up:
                Walk(e.Key == Key.Down ? 1 : -1);
                e.Handled = true;
                break;
            case Key.Escape:
                e.Handled = (_field.Text ?? "") != _before;
                Show(_typed);
                Close();
                break;
            case Key.Enter:
                Close();
                break;
        }
    }

    private void Offer()
    {
        if (_field.IsReadOnly) return;
        _typed = _field.Text ?? "";
        // The beginning of the typed text may have been saved already, and would be suggested.
        var suggestions = _suggest(_typed).Where(text => !_typed.StartsWith(text, StringComparison.Ordinal)).ToList();
        _list.ItemsSource = suggestions;
        _list.SelectedIndex = -1;
        _list.MinWidth = _field.Bounds.Width;
        _popup.IsOpen = suggestions.Count > 0;
    }

    /// <summary>Goes round in a circle, in which the typed text (index −1) stands between the last suggestion and the first.</summary>
    private void Walk(int step)
    {
        var places = _list.ItemCount + 1;
        _list.SelectedIndex = (_list.SelectedIndex + 1 + step + places) % places - 1;
        Show(_list.SelectedItem is string suggestion ? Suggestions.Complete(_typed, suggestion) : _typed);
    }

    private void Take(string suggestion)
    {
        Show(Suggestions.Complete(_typed, suggestion));
        Close();
        _text.Commit();
    }

    private void Show(string text)
    {
        IsWalking = true;
        _field.SetCurrentValue(TextBox.TextProperty, text);
        _field.CaretIndex = text.Length;
        IsWalking = false;
    }

    private void Close() => _popup.IsOpen = false;

    /// <summary>Closes the list on a press or a turn of the wheel elsewhere, which still does what it usually does.</summary>
    private void FollowWindow()
    {
        _window = TopLevel.GetTopLevel(_field);
        _window?.AddHandler(InputElement.PointerPressedEvent, CloseFromElsewhere, RoutingStrategies.Tunnel);
        _window?.AddHandler(InputElement.PointerWheelChangedEvent, CloseFromElsewhere, RoutingStrategies.Tunnel);
        if (_window is Window window) window.Deactivated += CloseWithWindow;
    }

    private void LeaveWindow()
    {
        _window?.RemoveHandler(InputElement.PointerPressedEvent, CloseFromElsewhere);
        _window?.RemoveHandler(InputElement.PointerWheelChangedEvent, CloseFromElsewhere);
        if (_window is Window window) window.Deactivated -= CloseWithWindow;
    }

    private void CloseFromElsewhere(object? sender, PointerEventArgs e)
    {
        if (e.Source is Visual source && !_field.IsVisualAncestorOf(source) && !_list.IsVisualAncestorOf(source)) Close();
    }

    private void CloseWithWindow(object? sender, EventArgs e) => Close();
}
