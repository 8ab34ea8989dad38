using Avalonia;
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Statistics;

namespace Corvane.App.Statistics;

/// <summary>
/// The statistics, as a table or, where there is no room for one, in blocks. They are brought up to date only while they are in view.
/// </summary>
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

    /// <summary>Whether there is never a table, however much room there is.</summary>
    public bool HasBlocksOnly { get; init; }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == IsVisibleProperty) ShowFittingView();
    }

    /// <summary>
    /// Shows the figures again. The panel may come back in its former size, as after another account is opened, and then no change of
    /// size does it.
    /// </summary>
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
            // The other layout has a statistics panel of its own, in which the diver may have chosen another category.
            CategoryDropdown.SelectedIndex = _controller.Category;
        }

        _controller.SetView(view);
    }

    private void ShowCount(DiveLogStatisticsWindowModel model) => NumberOfDivesText[!RichText.TextProperty] = Term.Binding(
        "dive_stats/f_included_of_0_1", UIStandards.ApplyValueColour($"{model.DiveLogs.Count}"), UIStandards.ApplyValueColour($"{model.UnfilteredDiveLogCount}"));
}
