using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Layout;
using Corvane.App.Widgets;

namespace Corvane.App.Shell;

/// <summary>
/// The bar at the window's top. Each button opens and closes one view: a menu, which closes with the next click elsewhere,
/// or the first page of the side panel, which stays. Of each kind at most one is open.
/// </summary>
public sealed partial class HeaderMenu : UserControl
{
    private const double Gap = 4;

    private readonly List<(ToggleButton Button, IMenuView View, bool IsMenu)> _entries = [];
    private FrameController? _frames;

    public HeaderMenu() => InitializeComponent();

    /// <summary>Lies behind an open menu. A press on it closes the menu and does nothing else.</summary>
    public Control OverlayClosePanel
    {
        get;
        set
        {
            field = value;
            field.PointerPressed += (_, e) =>
            {
                e.Handled = true;
                CloseMenu();
            };
        }
    } = new();

    /// <summary>Keeps the buttons in step with what is open, whoever opened or closed it.</summary>
    public void Follow(FrameController frames)
    {
        _frames = frames;
        frames.OnFrameOpened += _ => ShowWhatIsOpen();
        frames.OnFrameClosed += _ => ShowWhatIsOpen();
    }

    /// <param name="term">The button's text.</param>
    /// <param name="view">The menu, which hangs below its button.</param>
    public ToggleButton AddMenu(string term, DeferredFrame view) => Add(Buttons, MakeButton(term), view, isMenu: true);

    /// <param name="term">The button's text.</param>
    /// <param name="view">The page that the button opens in the side panel.</param>
    public void AddSidePanel(string term, IMenuView view) => Add(Buttons, MakeButton(term), view, isMenu: false);

    /// <summary>Adds a button for the side panel at the right end of the bar, where the pages about accounts are.</summary>
    /// <param name="picture">Shown instead of the text, which becomes the tool tip.</param>
    public void AddSidePanelAtEnd(string term, IMenuView view, Control? picture = null) => Add(EndButtons, MakeButton(term, picture), view, isMenu: false);

    /// <summary>Adds a control at the right end of the bar, before the buttons that are there.</summary>
    public void AddAtEnd(Control control) => EndButtons.Children.Insert(0, control);

    /// <summary>Opens a view as a click on its button does, if it is not open.</summary>
    public void OpenMenuView(IMenuView view)
    {
        if (view.IsOpen()) return;
        var (button, _, isMenu) = _entries.Find(entry => entry.View == view);
        OpenOrClose(button, view, isMenu);
    }

    /// <summary>Adds a button that stays on until it is pressed again, whatever else is opened.</summary>
    public ToggleButton AddSwitch(string term)
    {
        var button = new ToggleButton { Classes = { "navigation" }, VerticalAlignment = VerticalAlignment.Stretch, [!ContentProperty] = Term.Binding(term) };
        button.Click += (_, _) => CloseMenu();
        Buttons.Children.Add(button);
        return button;
    }

    /// <summary>Closes the open menu, and answers whether there was one.</summary>
    public bool CloseMenu()
    {
        var isOpen = OverlayClosePanel.IsVisible;
        OverlayClosePanel.IsVisible = false;
        foreach (var entry in _entries.Where(entry => entry.IsMenu && entry.View.IsOpen())) entry.View.Close();
        return isOpen;
    }

    private static ToggleButton MakeButton(string term, Control? picture = null)
    {
        var button = new ToggleButton { Classes = { "navigation" }, VerticalAlignment = VerticalAlignment.Stretch };
        if (picture is null)
        {
            button[!ContentProperty] = Term.Binding(term);
            return button;
        }

        (button.Content, button.Padding) = (picture, new Thickness(Gap, 0));
        button[!AutomationProperties.NameProperty] = button[!ToolTip.TipProperty] = Term.Binding(term);
        return button;
    }

    private ToggleButton Add(Panel place, ToggleButton button, IMenuView view, bool isMenu)
    {
        button.Click += (_, _) => OpenOrClose(button, view, isMenu);
        place.Children.Add(button);
        _entries.Add((button, view, isMenu));
        return button;
    }

    private void OpenOrClose(Control button, IMenuView view, bool isMenu)
    {
        var wasOpen = view.IsOpen();
        CloseMenu();
        if (!isMenu) _frames!.CloseEntireStack();
        if (!wasOpen)
        {
            view.Open();
            OverlayClosePanel.IsVisible = isMenu;
            if (isMenu && ((DeferredFrame)view).Frame?.GetController<Control>() is { } menu) HangBelow(button, menu);
        }

        ShowWhatIsOpen();
    }

    /// <summary>Puts the menu below its button, or further to the left where the window's edge would cut it off.</summary>
    private void HangBelow(Control button, Control menu)
    {
        menu.Margin = default;
        menu.Measure(Size.Infinity);
        var left = Math.Min(button.TranslatePoint(default, this)!.Value.X, Bounds.Width - menu.DesiredSize.Width - Gap);
        menu.Margin = new Thickness(Math.Max(0, left), Gap, 0, 0);
    }

    private void ShowWhatIsOpen()
    {
        foreach (var (button, view, _) in _entries) button.IsChecked = view.IsOpen();
    }
}
