using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Data.Converters;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.VisualTree;
using Corvane.App.Keyboard;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.DiveSites;

namespace Corvane.App.Map;

/// <summary>The search bar over the map. What it finds hangs below it; the arrow keys walk through that, Enter or a click takes one.</summary>
public sealed partial class GeolocationSearchUI : UserControl
{
    private GeolocationSearch? _search;
    private Action<GeolocationSite>? _choose;
    private TopLevel? _window;

    /// <summary>What the application has filled in, which isn't searched for. None when the diver has changed it.</summary>
    private string? _filled;

    /// <summary>The next click marks it, so that what the diver types takes its place.</summary>
    private bool _isToMark;

    public GeolocationSearchUI()
    {
        InitializeComponent();
        SearchText.PropertyChanged += (_, e) =>
        {
            if (e.Property == TextBox.TextProperty) Search();
        };
        SearchText.AddHandler(PointerPressedEvent, (_, _) => Search(), RoutingStrategies.Bubble, handledEventsToo: true);
        SearchText.Tapped += (_, _) =>
        {
            if (_isToMark) SearchText.SelectAll();
            _isToMark = false;
        };
        SearchText.AddHandler(KeyDownEvent, UseKey, RoutingStrategies.Tunnel);
        Results.ContainerPrepared += (_, e) => e.Container.Focusable = false;
        Results.AddHandler(PointerReleasedEvent, (_, e) =>
        {
            if ((e.Source as Visual)?.FindAncestorOfType<ListBoxItem>(includeSelf: true) is { Content: GeolocationSite site }) Choose(site);
        }, handledEventsToo: true);
        FocusBefore.ReturnFrom((PopupFlyoutBase)Options.Flyout!);
        Options.Click += (_, _) => _search?.Clear();
        DiveSites.OnValueChanged += isOn => _search?.SetDiveSites(isOn);
        Geocoding.OnValueChanged += isOn => _search?.SetGeocoding(isOn);
        ResetTileCache.Click += (_, _) =>
        {
            Options.Flyout!.Hide();
            TileCacheReset.Raise();
        };
    }

    /// <summary>The diver wants the map's pictures to be loaded anew.</summary>
    public event Action? TileCacheReset;

    /// <summary>Describes a place as in "Blue Hole, Dahab, EG".</summary>
    public static IValueConverter SiteText { get; } = new FuncValueConverter<GeolocationSite?, string>(site => site is null ? "" : GeolocationSiteUtil.GetAssembledLocationDetails(site));

    /// <summary>Whether the results or the options are open. A click on the map then only closes them.</summary>
    public bool HasMenuOpen => ResultCard.IsVisible || Options.Flyout!.IsOpen;

    /// <param name="choose">Moves the map to a place that the diver has taken.</param>
    public void Init(LocationDataSearch search, Action<GeolocationSite> choose)
    {
        (_search, _choose) = (new(search), choose);
        _search.Changed += ShowResults;
        // Without a public place search there is nothing to choose between.
        DiveSites.IsVisible = Geocoding.IsVisible = MapServices.HasPlaceSearch;
        ShowResults();
    }

    /// <summary>Fills in a name without searching for it.</summary>
    public void PopulateSearchBarWithInfo(string text)
    {
        (_filled, _isToMark) = (DisplayText.Beginning(text), true);
        SearchText.SetCurrentValue(TextBox.TextProperty, _filled);
    }

    public void ClearCurrentSearch()
    {
        PopulateSearchBarWithInfo("");
        _search?.Clear();
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _window = TopLevel.GetTopLevel(this);
        // Bubbling comes after the map's own handler, which must still find the results open to ignore the press.
        _window?.AddHandler(PointerPressedEvent, CloseFromElsewhere, RoutingStrategies.Bubble, handledEventsToo: true);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        _window?.RemoveHandler(PointerPressedEvent, CloseFromElsewhere);
        _search?.Clear();
    }

    private void Search()
    {
        if (SearchText.Text is { Length: > 0 } text && text == _filled) return;
        (_filled, _isToMark) = (null, false);
        _ = _search?.RunNewSearchOnInput(SearchText.Text ?? "");
    }

    private void ShowResults()
    {
        if (Results.ItemsSource != _search!.Results) Results.ItemsSource = _search.Results;
        Hint[!TextBlock.TextProperty] = Term.Binding(_search.Hint);
        ResultCard.IsVisible = _search.Results.Count > 0 || _search.Hint.Length > 0;
        (DiveSites.IsChecked, Geocoding.IsChecked) = (_search.DiveSites, _search.Geocoding);
    }

    private void Choose(GeolocationSite site)
    {
        PopulateSearchBarWithInfo(GeolocationSiteUtil.GetAssembledLocationDetails(site));
        SearchText.SelectAll();
        _search?.Clear();
        _choose?.Invoke(site);
    }

    private void UseKey(object? sender, KeyEventArgs e)
    {
        if (!ResultCard.IsVisible) return;
        switch (e.Key)
        {
            case Key.Down or Key.Up when Results.ItemCount > 0:
                var step = e.Key == Key.Down ? 1 : -1;
                Results.SelectedIndex = Results.SelectedIndex < 0 && step < 0 ? Results.ItemCount - 1 : (Results.SelectedIndex + step + Results.ItemCount) % Results.ItemCount;
                Results.ScrollIntoView(Results.SelectedIndex);
                break;
            case Key.Enter when Results.ItemCount > 0:
                Choose((GeolocationSite)(Results.SelectedItem ?? Results.Items[0])!);
                break;
            case Key.Escape:
                _search?.Clear();
                break;
            default:
                return;
        }

        e.Handled = true;
    }

    private void CloseFromElsewhere(object? sender, PointerEventArgs e)
    {
        if (ResultCard.IsVisible && e.Source is Visual source && !this.IsVisualAncestorOf(source)) _search?.Clear();
    }
}
