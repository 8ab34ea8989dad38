using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Controls.Templates;
using Avalonia.Input;
using Avalonia.VisualTree;

namespace Corvane.App.Widgets;

/// <summary>A long list under a box that filters it. Its items are rows (<see cref="SelectViewContent"/>) or have a template.</summary>
public sealed partial class ScrollerFilter : UserControl
{
    public ScrollerFilter()
    {
        InitializeComponent();
        FilterBox.TextChanged += (_, _) => ApplyFilter();
        FilterBox.KeyDown += GoDownToList;
        List.AddHandler(TappedEvent, (_, e) => Pick(e.Source as Visual));
        // The item has taken the key for its selection already.
        List.AddHandler(KeyDownEvent, (_, e) =>
        {
            if (e.Key is Key.Enter or Key.Space && e.Source is ListBoxItem item) Pick(item);
        }, handledEventsToo: true);
    }

    /// <summary>The diver clicked an item or pressed Enter on it. A row has run its own action by then.</summary>
    public event Action<object>? Picked;

    public IReadOnlyList<object> Items
    {
        get;
        set
        {
            field = value;
            ApplyFilter();
        }
    } = [];

    /// <summary>What is left of the items for a text in the box; null stands for all of them.</summary>
    public Func<string, IReadOnlyList<object>?> FilterFunction { get; set; } = _ => null;

    public IDataTemplate? ItemTemplate
    {
        get => List.ItemTemplate;
        set => List.ItemTemplate = value;
    }

    public object? SelectedItem
    {
        get => List.SelectedItem;
        set => List.SelectedItem = value;
    }

    public bool ShowsFilter
    {
        get => FilterBox.IsVisible;
        set => FilterBox.IsVisible = value;
    }

    /// <summary>How far the list is scrolled, from 0 to 1.</summary>
    public double Position
    {
        get => List.Scroll is { } scroll && Room(scroll) > 0 ? scroll.Offset.Y / Room(scroll) : 0;
        set
        {
            if (List.Scroll is { } scroll) scroll.Offset = new Vector(scroll.Offset.X, value * Room(scroll));
        }
    }

    private static double Room(IScrollable scroll) => scroll.Extent.Height - scroll.Viewport.Height;

    private void ApplyFilter()
    {
        List.ItemsSource = FilterFunction(FilterBox.Text ?? "") ?? Items;
        Position = 0;
    }

    private void GoDownToList(object? sender, KeyEventArgs e)
    {
        if (e.Key != Key.Down || List.ItemCount == 0) return;
        e.Handled = true;
        List.SelectedIndex = Math.Max(0, List.SelectedIndex);
        List.ScrollIntoView(List.SelectedIndex);
        List.ContainerFromIndex(List.SelectedIndex)?.Focus(NavigationMethod.Directional);
    }

    private void Pick(Visual? clicked)
    {
        if (clicked?.GetSelfAndVisualAncestors().FirstOrDefault(visual => visual is ListBoxItem or Button) is not ListBoxItem container) return;
        if (List.ItemFromContainer(container) is not { } item) return;
        (item as SelectViewContent)?.Action?.Invoke();
        Picked.Raise(item);
    }
}
