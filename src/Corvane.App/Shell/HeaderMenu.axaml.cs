using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Layout;
using Corvane.App.Widgets;

namespace Corvane.App.Shell;

/// <summary>
/// The bar over the screens. Each button opens and closes one view: a menu, which closes with the next click elsewhere,
/// or the first page of the side panel, which stays. Of each kind at most one is open.
/// </summary>
public sealed partial class HeaderMenu : UserControl
{
    private readonly List<(ToggleButton Button, IMenuView View, bool IsMenu)> _entries = [];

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

    /// <summary>The buttons show what is open, whoever opened or closed it.</summary>
    public void Follow(FrameController frames)
    {
        frames.OnFrameOpened += _ => ShowWhatIsOpen();
        frames.OnFrameClosed += _ => ShowWhatIsOpen();
    }

    public void AddMenu(string term, IMenuView view) => Add(term, view, isMenu: true);

    /// <param name="term">The button's text.</param>
    /// <param name="view">Its frames lie in the side panel.</param>
    public void AddSidePanel(string term, IMenuView view) => Add(term, view, isMenu: false);

    /// <summary>Answers whether there was an open menu.</summary>
    public bool CloseMenu()
    {
        var isOpen = OverlayClosePanel.IsVisible;
        OverlayClosePanel.IsVisible = false;
        Close(menus: true);
        return isOpen;
    }

    private void Add(string term, IMenuView view, bool isMenu)
    {
        var button = new ToggleButton { Classes = { "navigation" }, VerticalAlignment = VerticalAlignment.Stretch, [!ContentProperty] = Term.Binding(term) };
        button.Click += (_, _) => OpenOrClose(view, isMenu);
        Buttons.Children.Add(button);
        _entries.Add((button, view, isMenu));
    }

    private void OpenOrClose(IMenuView view, bool isMenu)
    {
        var wasOpen = view.IsOpen();
        CloseMenu();
        if (!isMenu) Close(menus: false);
        if (!wasOpen)
        {
            view.Open();
            OverlayClosePanel.IsVisible = isMenu;
        }

        ShowWhatIsOpen();
    }

    private void Close(bool menus)
    {
        foreach (var entry in _entries.Where(entry => entry.IsMenu == menus && entry.View.IsOpen())) entry.View.Close();
    }

    private void ShowWhatIsOpen()
    {
        foreach (var (button, view, _) in _entries) button.IsChecked = view.IsOpen();
    }
}
