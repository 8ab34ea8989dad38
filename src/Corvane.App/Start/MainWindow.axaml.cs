using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Platform;
using Avalonia.VisualTree;
using Corvane.App.DiveTable;
using Corvane.App.Frames;
using Corvane.App.Graph;
using Corvane.App.Map;
using Corvane.App.Shell;
using Corvane.App.Widgets;

namespace Corvane.App.Start;

public partial class MainWindow : Window, IFramePlace
{
    /// <summary>A narrower window has the phone's layout.</summary>
    private const double LeastDesktopWidth = 640;

    public MainWindow()
    {
        InitializeComponent();
        Header.OverlayClosePanel = OverlayClosePanel;
        LogBook.AddHandler(GotFocusEvent, PassCovered);
        AddHandler(KeyDownEvent, HandToDives, RoutingStrategies.Tunnel);
    }

    /// <summary>The window has changed between the desktop's layout and the phone's.</summary>
    public event Action? LayoutChanged;

    /// <summary>Whether the window has the phone's layout at any size, and can be turned like a phone.</summary>
    public bool IsAlwaysPhone
    {
        get;
        init
        {
            field = value;
            if (value) MinHeight = MinWidth;
        }
    }

    /// <summary>Whether the diver has ever seen it. A window that fails to open counts as visible all the same.</summary>
    public bool HasAppeared { get; private set; }

    public bool HasPhoneLayout { get; private set; }

    /// <summary>The least size that the present layout needs at the usual text size.</summary>
    public Size LeastSize => new(HasPhoneLayout ? MinWidth : LeastDesktopWidth, MinHeight);

    public bool IsUpright => Height >= Width;

    public FrameController? FrameController
    {
        get;
        set
        {
            field = value;
            if (value is null) return;
            SidePanel.Follow(value);
            Header.Follow(value);
        }
    }

    /// <summary>Frames lie below the header, unless their layer is one that covers the whole window.</summary>
    public void Add(IFrameDisplay display)
    {
        IFramePlace place = (FrameLayer)((FrameView)display).ZIndex switch
        {
            FrameLayer.SidePanel => SidePanel,
            FrameLayer.Fullscreen => FullscreenFrames,
            _ => Frames,
        };
        place.Add(display);
    }

    /// <summary>Makes the window as large as asked for, or as the screen allows.</summary>
    public void SetSize(Size size, Screen? screen = null)
    {
        screen ??= Screens.Primary;
        var room = screen?.WorkingArea.Size.ToSize(screen.Scaling) ?? size;
        (Width, Height) = (Math.Min(size.Width, room.Width), Math.Min(size.Height, room.Height));
        FitLayout(Width);
    }

    /// <summary>Turns the window as one turns a phone in the hand. Does nothing unless it is <see cref="IsAlwaysPhone"/>.</summary>
    public void Turn(bool upright)
    {
        if (IsAlwaysPhone && upright != IsUpright) SetSize(new Size(Height, Width), Screens.ScreenFromWindow(this));
    }

    public void BringToFront()
    {
        if (WindowState == WindowState.Minimized) WindowState = WindowState.Normal;
        Activate();
    }

    /// <summary>Chooses the layout again, since the system may have given the window another size than it asked for.</summary>
    protected override void OnOpened(EventArgs e)
    {
        base.OnOpened(e);
        HasAppeared = true;
        FitLayout(ClientSize.Width);
    }

    /// <summary>Chooses the layout for a new size before the window's contents are arranged in it.</summary>
    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == ClientSizeProperty && IsVisible) FitLayout(ClientSize.Width);
    }

    /// <summary>Escape reaches the window when no field or dialog had a use for it. It closes what was opened last.</summary>
    protected override void OnKeyDown(KeyEventArgs e)
    {
        base.OnKeyDown(e);
        if (e is not { Key: Key.Escape, Handled: false }) return;
        e.Handled = Header.CloseMenu() || (FrameController?.Escape() ?? false) || SidePanel.GoBack();
    }

    /// <summary>A key that comes while nothing has the keyboard is meant for the dives, unless a page or dialog covers them.</summary>
    private void HandToDives(object? sender, KeyEventArgs e)
    {
        if (!IsKeyboardFree(e) || this.GetVisualDescendants().OfType<DesktopDiveList>().FirstOrDefault() is not { } dives) return;
        if (dives.TranslatePoint(new Rect(dives.Bounds.Size).Center, this) is not { } middle || this.InputHitTest(middle) is not Visual seen) return;
        if (!dives.IsVisualAncestorOf(seen) || !dives.TakeKeyboard()) return;
        e.Handled = true;
        FocusManager!.GetFocusedElement()!.RaiseEvent(new KeyEventArgs
        {
            RoutedEvent = KeyDownEvent, Key = e.Key, PhysicalKey = e.PhysicalKey, KeySymbol = e.KeySymbol, KeyModifiers = e.KeyModifiers, KeyDeviceType = e.KeyDeviceType,
        });
    }

    /// <summary>
    /// Whoever clicks a button or tab, picks from a list or drags a border wants no keys for it, so they are the dives'. Whatever else
    /// has the keyboard keeps it, and so does what the diver has open: a menu, the map or a page. Only the keys that lead on from the
    /// clicked place stay there. A page has the keyboard itself when the button on it that was used is off now.
    /// </summary>
    private bool IsKeyboardFree(KeyEventArgs e) => FocusManager?.GetFocusedElement() switch
    {
        null or TopLevel => true,
        Control clicked when clicked.Classes.Contains(":focus-visible") || LeadsOn(e) => false,
        FrameView => true,
        // The other keys move along the profile.
        PlotRenderInterface => e.Key is Key.Up or Key.Down or Key.Enter,
        Control clicked and (Button or ComboBox or TabItem or Thumb)
            => !SidePanel.IsVisualAncestorOf(clicked) && !clicked.GetVisualAncestors().Any(around => around is CVUI_MenuOverlay or DiveLogLocationPanelController),
        _ => false,
    };

    private static bool LeadsOn(KeyEventArgs e)
        => e.Key is Key.Tab or Key.Escape or Key.Left or Key.Right or Key.LeftShift or Key.RightShift or Key.LeftCtrl or Key.RightCtrl
            || (e.KeyModifiers.HasFlag(KeyModifiers.Control) && e.Key != Key.A);

    /// <summary>The Tab key passes over the fields that lie below the side panel: nobody shall write where nothing is seen.</summary>
    private void PassCovered(object? sender, FocusChangedEventArgs e)
    {
        if (e.NavigationMethod != NavigationMethod.Tab || e.Source is not InputElement field || !IsCovered(field)) return;
        var stops = LogBook.GetVisualDescendants().Concat(SidePanel.GetVisualDescendants()).OfType<InputElement>().Where(element
            => element == field || (element is { Focusable: true, IsEffectivelyEnabled: true, IsEffectivelyVisible: true }
                && KeyboardNavigation.GetIsTabStop(element) && !IsCovered(element))).ToList();
        var next = stops.IndexOf(field) + (e.KeyModifiers.HasFlag(KeyModifiers.Shift) ? -1 : 1);
        stops.ElementAtOrDefault(next)?.Focus(NavigationMethod.Tab, e.KeyModifiers);
    }

    private bool IsCovered(Visual element)
        => SidePanel.IsVisible && LogBook.IsVisualAncestorOf(element) && element.TranslatePoint(default, SidePanel) is { X: >= 0 };

    private void FitLayout(double width)
    {
        var isPhone = IsAlwaysPhone || width < LeastDesktopWidth;
        if (isPhone == HasPhoneLayout) return;
        HasPhoneLayout = isPhone;
        Header.IsVisible = !isPhone;
        SidePanel.IsWhole = isPhone;
        // On a phone the banner has a row of its own, since it would cover the back button or the lowest buttons.
        Grid.SetRow(PlaceOfBanner, isPhone ? 1 : 0);
        PlaceOfBanner.Classes.Set("phone", isPhone);
        LayoutChanged.Raise();
    }
}
