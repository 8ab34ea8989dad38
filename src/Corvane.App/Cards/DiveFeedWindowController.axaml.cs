using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Templates;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.VisualTree;
using Corvane.App.Widgets;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cards;
using Corvane.LogBook.Store;

namespace Corvane.App.Cards;

/// <summary>The dives as cards, below the figures of all of them. The dive list around it has the filter, the keys and the selection.</summary>
public sealed partial class DiveFeedWindowController : UserControl
{
    private const string LayoutPreference = "DiveListType";
    private const double WidthForAllTexts = 480;

    private readonly ILocalCache _localCache;
    private IReadOnlyList<DiveListTableData> _rows = [];
    private HashSet<string> _selected = [];

    public DiveFeedWindowController(ILocalCache localCache)
    {
        _localCache = localCache;
        Pictures = new GraphDiveLogImageHelper(localCache);
        InitializeComponent();
        List.ContainerPrepared += (_, e) => Mark(e.Container);
        List.AddHandler(PointerPressedEvent, SelectOnPress, RoutingStrategies.Tunnel);
        List.Tapped += SelectOnTap;
        SizeChanged += (_, _) => ShowLayout();
        LifetimeStats.Click += (_, _) => StatisticsAsked.Raise();
        ShowLayout();
    }

    /// <summary>The diver has clicked or tapped a dive.</summary>
    public event Action<DiveListTableData, KeyModifiers>? DiveChosen;

    /// <summary>The diver wants to see more than the figures above the cards.</summary>
    public event Action? StatisticsAsked;

    public DiveCardType DiveListType
    {
        get => Preferences.GetInt(LayoutPreference) is var type && Enum.IsDefined((DiveCardType)type) ? (DiveCardType)type : DiveCardType.Graph;
        set
        {
            Preferences.SetInt(LayoutPreference, (int)value);
            ShowLayout();
        }
    }

    /// <summary>The number of dives that fit into the view, by which Page Up and Page Down move.</summary>
    public int DivesOnPage => List.GetRealizedContainers().FirstOrDefault() is { Bounds.Height: > 0 and var height } ? Math.Max(1, (int)(List.Bounds.Height / height)) : 1;

    internal GraphDiveLogImageHelper Pictures { get; }

    public void ShowRows(IReadOnlyList<DiveListTableData> rows, string filterText)
    {
        _rows = rows;
        // What is new stands in the banner below the header. The dive list itself tells when there are no dives.
        var cards = LifetimeStatsCardDecider.BuildMap(rows, _localCache.GetDiveLogList(), filterText, tellsWhatsNew: false);
        List.ItemsSource = cards.OfType<DiveCardViewModel>().ToList();
        var notice = cards.OfType<NewsCardViewModel>().FirstOrDefault();
        (Notice.IsVisible, Notice.Text) = (notice is not null, notice?.Body);
        ShowFigures(cards.OfType<LifetimeStatsCardData>().FirstOrDefault(), filterText);
    }

    public void ShowSelection(HashSet<string> diveIds)
    {
        _selected = diveIds;
        foreach (var card in List.GetRealizedContainers()) Mark(card);
    }

    public void ScrollTo(DiveListTableData row)
    {
        // Cards that have just come are not laid out yet.
        UpdateLayout();
        List.ScrollIntoView(_rows.ToList().IndexOf(row));
    }

    /// <summary>The last dive in view. None while a selected one is in view, too.</summary>
    public string? FindLastRead()
    {
        List<Control> cards = [.. List.GetRealizedContainers().Where(IsInView)];
        return cards.Exists(card => card.Classes.Contains("chosen")) ? null : (cards.MaxBy(card => card.Bounds.Bottom)?.DataContext as DiveCardViewModel)?.Row.Id;
    }

    public bool HasInView(DiveListTableData row) => List.GetRealizedContainers().Any(card => (card.DataContext as DiveCardViewModel)?.Row == row && IsInView(card));

    private bool IsInView(Control card) => card.TranslatePoint(default, List) is { Y: >= 0 and var top } && top + card.Bounds.Height <= List.Bounds.Height;

    private void ShowLayout()
    {
        var isNarrow = Bounds.Width < WidthForAllTexts && DiveListType != DiveCardType.Graph;
        var layout = (IDataTemplate)Resources[(isNarrow ? "Narrow" : "") + DiveListType]!;
        if (List.ItemTemplate == layout) return;
        List<Control> inView = [.. List.GetRealizedContainers().Where(IsInView)];
        var read = inView.Find(card => card.Classes.Contains("chosen")) ?? inView.FirstOrDefault();
        var dive = read is null ? -1 : List.IndexFromContainer(read);
        List.ItemTemplate = layout;
        if (dive < 0) return;
        // Lower cards would stay where the former ones lay, with nothing above them.
        List.Scroll!.Offset = default;
        // Before it is on screen nobody has scrolled it, and the dive list around it brings the selected dive into view.
        if (IsLoaded) MachinePorts.MainLoop.Post(() => List.ScrollIntoView(dive));
    }

    private void ShowFigures(LifetimeStatsCardData? data, string filterText)
    {
        LifetimeStats.IsVisible = data is not null;
        if (data is null) return;
        var figures = StatsCardFactory.BuildLifetimeStatsCardViewModel(data, filterText);
        (MainTitle.Text, RecentTitle.Text) = (figures.MainTitle, figures.RecentTitle);
        RichText.SetText(MainFigures, $"{figures.MainTotalDives} · {figures.MainTotalUnderWaterTime}");
        RichText.SetText(RecentFigures, $"{figures.RecentTotalDives} · {figures.RecentTotalUnderWaterTime}");
    }

    private void Mark(Control card) => card.Classes.Set("chosen", card.DataContext is DiveCardViewModel dive && _selected.Contains(dive.Row.Id));

    /// <summary>Comes before the list's own handler, which would make a selection of its own.</summary>
    private void SelectOnPress(object? sender, PointerPressedEventArgs e)
    {
        if (e.Pointer.Type != PointerType.Mouse || FindDive(e) is not { } dive) return;
        e.Handled = true;
        if (e.GetCurrentPoint(this).Properties.IsLeftButtonPressed) DiveChosen.Raise(dive, e.KeyModifiers);
    }

    /// <summary>A finger selects when it is lifted: until then it may be scrolling the cards.</summary>
    private void SelectOnTap(object? sender, TappedEventArgs e)
    {
        if (e.Pointer.Type != PointerType.Mouse && FindDive(e) is { } dive) DiveChosen.Raise(dive, e.KeyModifiers);
    }

    private static DiveListTableData? FindDive(RoutedEventArgs e)
        => ((e.Source as Visual)?.FindAncestorOfType<ListBoxItem>(includeSelf: true)?.DataContext as DiveCardViewModel)?.Row;
}
