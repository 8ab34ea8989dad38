using Avalonia;
using Avalonia.Collections;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Controls.Templates;
using Avalonia.Input;
using Avalonia.VisualTree;

namespace Corvane.App.Widgets;

/// <summary>A long list under a box that filters it. Its items are rows (<see cref="SelectViewContent"/>) or have a template.</summary>
public sealed partial class ScrollerFilter : UserControl
{
    private IReadOnlyList<object> _items = [];
    private AvaloniaList<object> _shown = [];

    public ScrollerFilter()
    {
        InitializeComponent();
        List.ItemsSource = _shown;
        FilterBox.TextChanged += (_, _) => ApplyFilter();
        FilterBox.KeyDown += GoDownToList;
        List.AddHandler(TappedEvent, (_, e) => Pick(e.Source as Visual));
        // The item has already handled the key, to select itself.
        List.AddHandler(KeyDownEvent, (_, e) =>
        {
            if (e.Key is Key.Enter or Key.Space && e.Source is ListBoxItem item) Pick(item);
        }, handledEventsToo: true);
    }

    /// <summary>The diver clicked an item or pressed Enter on it. A row has run its own action by then.</summary>
    public event Action<object>? Picked;

    public IReadOnlyList<object> Items
    {
        get => _items;
        set
        {
            _items = value;
            ApplyFilter();
        }
    }

    /// <summary>Finds the items that match the text in the box. Null stands for all items.</summary>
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

    /// <summary>Whether the filter box is shown. Without it the list shows everything, whatever was typed before.</summary>
    public bool ShowsFilter
    {
        get => FilterBox.IsVisible;
        set
        {
            if (FilterBox.IsVisible == value) return;
            FilterBox.IsVisible = value;
            Update(_items);
        }
    }

    /// <summary>The items that pass the filter.</summary>
    public IReadOnlyList<object> Shown => (ShowsFilter ? FilterFunction(FilterBox.Text ?? "") : null) ?? _items;

    /// <summary>How far the list is scrolled, from 0 to 1.</summary>
    public double Position
    {
        get => List.Scroll is { } scroll && Room(scroll) > 0 ? scroll.Offset.Y / Room(scroll) : 0;
        set
        {
            if (List.Scroll is { } scroll) scroll.Offset = new Vector(scroll.Offset.X, value * Room(scroll));
        }
    }

    /// <summary>
    /// Replaces the items, but leaves those that are still there in place, so that the list doesn't jump back to its top.
    /// </summary>
    public void Update(IReadOnlyList<object> items)
    {
        _items = items;
        var left = Shown;
        var kept = left.ToHashSet();
        for (var i = _shown.Count - 1; i >= 0; i--)
        {
            if (!kept.Contains(_shown[i])) _shown.RemoveAt(i);
        }

        for (var i = 0; i < left.Count; i++)
        {
            if (i < _shown.Count && _shown[i] == left[i]) continue;
            _shown.Remove(left[i]);
            _shown.Insert(i, left[i]);
        }
    }

    private static double Room(IScrollable scroll) => scroll.Extent.Height - scroll.Viewport.Height;

    private void ApplyFilter()
    {
        List.ItemsSource = _shown = new(Shown);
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
