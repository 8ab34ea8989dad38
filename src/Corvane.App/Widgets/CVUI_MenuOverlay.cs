using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Metadata;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Dialogs;
using Corvane.App.Keyboard;

namespace Corvane.App.Widgets;

/// <summary>A menu over a part of a screen. Its cross, Escape and a press beside it close it.</summary>
[PseudoClasses(":open", ":growing")]
public sealed class CVUI_MenuOverlay : HeaderedContentControl
{
    public static readonly StyledProperty<bool> IsOpenProperty = AvaloniaProperty.Register<CVUI_MenuOverlay, bool>(nameof(IsOpen));

    private ScrollViewer? _scroll;
    private TopLevel? _window;
    private FocusBefore? _focusedBefore;

    public bool IsOpen
    {
        get => GetValue(IsOpenProperty);
        set => SetValue(IsOpenProperty, value);
    }

    /// <summary>Controls beside the menu that don't close it when pressed.</summary>
    public IList<Visual> Exceptions { get; } = [];

    protected override void OnApplyTemplate(TemplateAppliedEventArgs e)
    {
        base.OnApplyTemplate(e);
        _scroll = e.NameScope.Get<ScrollViewer>("PART_Scroll");
        e.NameScope.Get<Button>("PART_Close").Click += (_, _) => IsOpen = false;
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _window = TopLevel.GetTopLevel(this);
        _window?.AddHandler(PointerPressedEvent, CloseWhenBeside, RoutingStrategies.Tunnel);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        _window?.RemoveHandler(PointerPressedEvent, CloseWhenBeside);
        _window = null;
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property != IsOpenProperty) return;
        if (IsOpen) Open();
        else Close();
    }

    protected override void OnKeyDown(KeyEventArgs e)
    {
        base.OnKeyDown(e);
        if (e is not { Key: Key.Escape, Handled: false }) return;
        e.Handled = true;
        IsOpen = false;
    }

    private void Open()
    {
        // A menu that takes the place of an open one is there at once; only the first one is animated.
        var takesOver = (Parent as CVUI_OverlayController)?.MakeWayFor(this) ?? false;
        PseudoClasses.Set(":growing", !takesOver);
        PseudoClasses.Set(":open", true);
        _scroll?.ScrollToHome();
        _focusedBefore = new(_window);
        Dispatcher.UIThread.Post(TakeFocus, DispatcherPriority.Input);
    }

    /// <summary>Gives the menu the keyboard, unless one of its fields has taken it already.</summary>
    private void TakeFocus()
    {
        if (!IsKeyboardFocusWithin) Focus();
    }

    private void Close()
    {
        var hadFocus = IsKeyboardFocusWithin;
        PseudoClasses.Set(":open", false);
        if (hadFocus) _focusedBefore?.Return();
        _focusedBefore = null;
    }

    private void CloseWhenBeside(object? sender, PointerPressedEventArgs e)
    {
        if (!IsOpen || e.Source is not Visual pressed || this.GetVisualParent() is not { } area) return;
        var path = pressed.GetSelfAndVisualAncestors().ToList();
        if (!new Rect(area.Bounds.Size).Contains(e.GetPosition(area))) return;
        // The press may be on a dialog over the menu, and the menu stays open for when the dialog is answered.
        if (path.Any(above => above == this || above is DialogHost || Exceptions.Contains(above))) return;
        // A press in a list or menu that this one has opened doesn't count as beside it: those are drawn in another layer.
        if (this.FindAncestorOfType<VisualLayerManager>() is not { Child: { } screen } || !path.Contains(screen)) return;
        IsOpen = false;
        // It closes the menu and does nothing else.
        e.Handled = true;
    }
}
