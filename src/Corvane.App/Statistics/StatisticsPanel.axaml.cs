using Avalonia;
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Statistics;

namespace Corvane.App.Statistics;

/// <summary>The figures of the dives in question, as a table or, where that has no room, in blocks. Follows the dives only while it is seen.</summary>
public sealed partial class StatisticsPanel : UserControl
{
    private const double WidthForTable = 560;

    private readonly DiveLogStatisticsController _controller;
    private DesktopDiveLogStatisticsView? _table;
    private MobileDiveLogStatisticsView? _blocks;

    public StatisticsPanel(DiveLogStatisticsController controller)
    {
        _controller = controller;
        InitializeComponent();
        CategoryDropdown.ItemsSource = controller.CategoryNames.Select(CategoryFactory.GetTerm).ToList();
        CategoryDropdown.SelectionChanged += (_, _) => controller.OnCategorySelected(CategoryDropdown.SelectedIndex);
        SizeChanged += (_, _) => ShowFittingView();
    }

    /// <summary>Never as a table, however much room there is.</summary>
    public bool HasBlocksOnly { get; init; }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == IsVisibleProperty) ShowFittingView();
    }

    /// <summary>It may come back at the size that it had, as after another account is opened.</summary>
    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        ShowFittingView();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        Show(null);
    }

    private void ShowFittingView()
    {
        if (!IsVisible) Show(null);
        else if (Bounds.Width >= WidthForTable && !HasBlocksOnly) Show(_table ??= new DesktopDiveLogStatisticsView(ShowCount));
        else if (Bounds.Width > 0) Show(_blocks ??= new MobileDiveLogStatisticsView(ShowCount));
    }

    private void Show(IDiveLogStatisticsView? view)
    {
        if (view == _controller.View) return;
        if (view is not null)
        {
            PlaceOfView.Child = (Control)view;
            // The other layout has a panel of its own, where the diver may have chosen another.
            CategoryDropdown.SelectedIndex = _controller.Category;
        }

        _controller.SetView(view);
    }

    private void ShowCount(DiveLogStatisticsWindowModel model) => NumberOfDivesText[!RichText.TextProperty] = Term.Binding(
        "dive_stats/f_included_of_0_1", UIStandards.ApplyValueColour($"{model.DiveLogs.Count}"), UIStandards.ApplyValueColour($"{model.UnfilteredDiveLogCount}"));
}
