using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Avalonia.Layout;
using Avalonia.LogicalTree;
using Corvane.App.Keyboard;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;

namespace Corvane.App.DiveDetails;

/// <summary>All that is known and written about the selected dives. Figures and tanks are those of the first; an edit goes to all of them.</summary>
public partial class DiveDetailsView : UserControl, IWannaDisplayTheseDives
{
    private readonly IReadOnlyList<IDetailPart> _parts;
    private readonly IReadOnlyList<(LabelValueWidget Widget, Func<DiveLog, string> Figure)> _figures;
    private SelectionState? _selection;
    private IReadOnlyList<DiveLog> _dives = [];

    /// <summary>
    /// Name of the text field that the diver used last. The next dive may have other fields for its tanks, but with the same names.
    /// </summary>
    private string? _lastText = nameof(DiveLogDetails.Buddy);

    public DiveDetailsView()
    {
        InitializeComponent();
        DiveNumber.ShownText = DiveLogMetaDataResolver.GetDiveNumber;
        _figures =
        [
            (MaxDepth, DetailFigures.MaximumDepth),
            (AverageDepth, DetailFigures.AverageDepth),
            (DiveTime, DetailFigures.DiveTime),
            (StartTime, DetailFigures.StartTime),
            (EndTime, DetailFigures.EndTime),
            (MinTemperature, DetailFigures.LowestTemperature),
            (MaxTemperature, DetailFigures.HighestTemperature),
            (AverageTemperature, DetailFigures.AverageTemperature),
            (SurfacePressure, DetailFigures.SurfacePressure),
        ];
        _parts = [.. this.GetLogicalDescendants().OfType<IDetailPart>()];
        // A field scrolls the page to its cursor also when that moves because another dive's text is filled in.
        foreach (var part in _parts.OfType<Control>()) part.AddHandler(RequestBringIntoViewEvent, (_, e) => e.Handled |= !part.IsKeyboardFocusWithin);
        GotFocus += (_, e) =>
        {
            // The field for the dive's number doesn't count: nobody writes numbers for one dive after the other.
            if (e.Source is TextBox text and not DetailText { IsForOneDive: true }) _lastText = NameOf(text);
        };
    }

    /// <summary>
    /// Whether the sections stand one below the other, each to be folded up, instead of in tabs. The view around them has to scroll
    /// them.
    /// </summary>
    public bool IsStacked
    {
        set
        {
            if (Stack.IsVisible == value) return;
            if (Stack.Children.Count == 0) Stack.Children.AddRange(Tabs.Items.Cast<TabItem>().Select(MakeSection));
            foreach (var (tab, section) in Tabs.Items.Cast<TabItem>().Zip(Sections)) Move(value ? tab : section, value ? section : tab);
            (Stack.IsVisible, Tabs.IsVisible) = (value, !value);
        }
    }

    /// <summary>The sections that take the place of the tabs.</summary>
    public IEnumerable<Expander> Sections => Stack.Children.Cast<Expander>();

    public void Connect(DetailServices services)
    {
        _selection = services.Selection;
        foreach (var part in _parts) part.Connect(services);
    }

    public void DisplayDives(IReadOnlyList<DiveLog> dives)
    {
        if (!dives.Select(DiveLogSerialNumberUtil.GetDiveID).SequenceEqual(_dives.Select(DiveLogSerialNumberUtil.GetDiveID)))
            foreach (var page in this.GetLogicalDescendants().OfType<ScrollViewer>()) page.ScrollToHome();
        _dives = dives;
        ShowReach();
        foreach (var part in _parts) Show(() => part.Show(dives), () => part.Show([]));
        // The partner's tab is there only for its dives.
        if (Tabs.SelectedItem is TabItem { IsVisible: false }) Tabs.SelectedIndex = 0;
        foreach (var (widget, figure) in _figures) Show(() => widget.Value = figure(dives[0]), () => widget.Value = DetailFigures.NoInfo);
        Show(() => ComputerSections.ItemsSource = ComputerFacts.Of(dives[0]), () => ComputerSections.ItemsSource = null);
        Show(() => CannotSync.IsVisible = !LogDataUtil.IsLogSyncable(dives[0].DiveLogHeader.Mode), () => CannotSync.IsVisible = false);
        Cover.IsVisible = false;
        Tabs.IsEnabled = Stack.IsEnabled = true;
    }

    public void HideDisplay()
    {
        // What stands below the cover must not be reached with the Tab key.
        Cover.IsVisible = true;
        Tabs.IsEnabled = Stack.IsEnabled = false;
        foreach (var part in _parts) part.Show([]);
    }

    /// <summary>Puts the cursor into the text field that the diver used last, or into the buddy's if these dives don't have it.</summary>
    public void GoOnWriting()
    {
        Location.Swapper?.Close();
        _ = GoTo(_lastText) || GoTo(nameof(DiveLogDetails.Buddy));
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        if (_selection is not null) _selection.OnFilterChanged += FollowFilter;
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        if (_selection is not null) _selection.OnFilterChanged -= FollowFilter;
    }

    private static string? NameOf(TextBox text) => text is DetailText detail ? detail.Field : text.Name;

    private bool GoTo(string? name)
    {
        if (this.GetLogicalDescendants().OfType<TextBox>().FirstOrDefault(text => NameOf(text) == name) is not { } field) return false;
        if (field.FindLogicalAncestorOfType<TabItem>()?.IsVisible == false) return false;
        field.Uncover();
        UpdateLayout();
        return field.Focus(NavigationMethod.Tab);
    }

    /// <summary>Makes the section that takes the place of a tab. Only the first one is unfolded at the beginning.</summary>
    private Expander MakeSection(TabItem tab, int index) => new()
    {
        IsExpanded = index == 0,
        HorizontalAlignment = HorizontalAlignment.Stretch,
        [!HeaderedContentControl.HeaderProperty] = tab[!HeaderedContentControl.HeaderProperty],
        [!IsVisibleProperty] = tab[!IsVisibleProperty],
    };

    private static void Move(ContentControl from, ContentControl to)
    {
        var content = from.Content;
        from.Content = null;
        to.Content = content;
    }

    /// <summary>Shows a part of the details. If that fails, clears it, so that nothing of the former dive stays.</summary>
    private static void Show(Action show, Action clear)
    {
        try
        {
            show();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"A part of the details cannot be shown: {ex}", LogManager.LOGLEVEL.ERROR);
            clear();
        }
    }

    private void FollowFilter(Func<DiveLog, bool>? filter) => ShowReach();

    /// <summary>Tells how many dives an edit changes, and how many of them the table doesn't show. Or why there can't be any edit.</summary>
    private void ShowReach()
    {
        var reach = !DiveEdits.MayEdit(_dives) ? LocalizeHelper.Get("dive_details/notes_not_found")
            : _dives.Count > 1 ? LocalizeHelper.Format("dive_details/f_edit_reaches_0", _dives.Count) : "";
        var damage = _dives.Any(dive => dive.IsDamaged) ? LocalizeHelper.Get("dive_details/log_damaged") : "";
        Reach.Text = $"{damage} {reach} {_selection?.DescribeHidden(_dives)}".Trim();
        Reach.IsVisible = Reach.Text.Length > 0;
    }
}
