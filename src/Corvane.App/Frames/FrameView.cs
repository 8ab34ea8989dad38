using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;
using Avalonia.Threading;
using Corvane.App.Keyboard;

namespace Corvane.App.Frames;

/// <summary>
/// Holds a screen's view inside its frame, and looks after the keyboard: an opened frame takes the focus, a closed
/// one gives it back. A button with the class "back" in the view closes the frame.
/// </summary>
public sealed class FrameView : Decorator, IFrameDisplay
{
    private FocusBefore? _focusedBefore;

    public FrameView(FrameTemplate template, string name)
    {
        Child = template.Make();
        Focusable = true;
        FocusAdorner = null;
        KeyboardNavigation.SetIsTabStop(this, false);
        IsVisible = false;
        ZIndex = (int)template.Layer;
        Frame = new Frame(name, this)
        {
            IsStackable = template.IsStackable,
            HideIfStacked = template.HideIfStacked,
            EscapeClosesFrame = template.EscapeClosesFrame,
            DestroyOnClose = template.DestroyOnClose,
        };
        Frame.OnShow += () => MachinePorts.Usage.TrackActiveWindow(template.Window);
        Frame.OnClosed += GiveFocusBack;
        AddHandler(Button.ClickEvent, GoBackOnBackButton);
    }

    public Frame Frame { get; }

    public bool IsOnScreen => IsEffectivelyVisible && TopLevel.GetTopLevel(this) is not null;

    public IEnumerable<object> Controllers
    {
        get
        {
            if (Child is null) yield break;
            yield return Child;
            if (Child.DataContext is { } context) yield return context;
        }
    }

    public void Show()
    {
        _focusedBefore ??= new(TopLevel.GetTopLevel(this));
        IsVisible = true;
        Dispatcher.UIThread.Post(TakeFocus, DispatcherPriority.Input);
    }

    public void Hide() => IsVisible = false;

    public void EnableBackButtons(bool enable, bool show)
    {
        foreach (var button in BackButtons())
        {
            button.IsEnabled = enable;
            button.IsVisible = show;
        }
    }

    public void Remove() => (Parent as Panel)?.Children.Remove(this);

    /// <summary>Takes the keyboard, but not from a diver who is typing: some pages open by themselves.</summary>
    private void TakeFocus()
    {
        if (IsOnScreen && !IsKeyboardFocusWithin && TopLevel.GetTopLevel(this)?.FocusManager?.GetFocusedElement() is not TextBox { IsEffectivelyVisible: true }) Focus();
    }

    private void GiveFocusBack()
    {
        _focusedBefore?.Return();
        _focusedBefore = null;
    }

    private void GoBackOnBackButton(object? sender, RoutedEventArgs e)
    {
        if (e.Source is Button button && button.Classes.Contains("back")) Frame.GoBack();
    }

    private IEnumerable<Button> BackButtons()
        => this.GetLogicalDescendants().OfType<Button>().Where(button => button.Classes.Contains("back"));
}
