using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Layout;
using Corvane.App.Widgets;

namespace Corvane.App.Shell;

/// <summary>The bar over the screens. Each button opens the view of one menu, and at most one view is open.</summary>
public sealed partial class HeaderMenu : UserControl
{
    private readonly List<(ToggleButton Button, IMenuView View)> _menus = [];

    public HeaderMenu() => InitializeComponent();

    /// <summary>Lies behind an open view. A press on it closes the view and does nothing else.</summary>
    public Control OverlayClosePanel
    {
        get;
        set
        {
            field = value;
            field.PointerPressed += (_, e) =>
            {
                e.Handled = true;
                CloseMenuViewsAndOverlay();
            };
        }
    } = new();

    public void Add(string term, IMenuView view)
    {
        var button = new ToggleButton { Classes = { "navigation" }, VerticalAlignment = VerticalAlignment.Stretch, [!ContentProperty] = Term.Binding(term) };
        button.Click += (_, _) => OpenOrClose(button, view);
        Buttons.Children.Add(button);
        _menus.Add((button, view));
    }

    /// <summary>For whoever leads the diver to a menu without its button.</summary>
    public void OpenMenuView(IMenuView view)
    {
        CloseAllMenuViews();
        view.Open();
        OverlayClosePanel.IsVisible = true;
    }

    public void CloseMenuViewsAndOverlay()
    {
        CloseAllMenuViews();
        CloseOverlay();
    }

    public void CloseOverlay() => OverlayClosePanel.IsVisible = false;

    private void CloseAllMenuViews()
    {
        foreach (var (button, view) in _menus)
        {
            view.Close();
            button.IsChecked = false;
        }
    }

    private void OpenOrClose(ToggleButton button, IMenuView view)
    {
        if (view.IsOpen())
        {
            CloseMenuViewsAndOverlay();
            return;
        }

        OpenMenuView(view);
        button.IsChecked = true;
    }
}
