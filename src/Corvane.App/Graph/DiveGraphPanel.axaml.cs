/*
 * Ties the graph's controller to the plot, the texts around it and the menus. DisplayDives passes
 * the dives to the controller, whose PlotModelChanged leads to ShowPlot, and that hands the model
 * to the plot and renews title, legend and any open menu. The text for a missing graph is chosen
 * before the controller is called, and ShowPlot decides whether it is seen. Preferences are
 * followed only while the panel is in the visual tree.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Graph;

namespace Corvane.App.Graph;

/// <summary>The profile of the selected dives with its menus.</summary>
public partial class DiveGraphPanel : UserControl, IWannaDisplayTheseDivesWithSamples
{
    private readonly DiveGraphDisplayController _controller = new();
    private (IReadOnlyList<DiveLog> Dives, int SelectedCount) _given = ([], 0);
    /// <summary>
    /// Goes false with each new plot and true once the menus are filled, so a plot shown behind
    /// closed menus costs no menu work until one opens.
    /// </summary>
    private bool _areMenusCurrent;

    public DiveGraphPanel()
    {
        InitializeComponent();
        Plot.Menus = Menus;
        Menus.Opening += () =>
        {
            if (!_areMenusCurrent) UpdateMenus();
        };
        _controller.PlotModelChanged += ShowPlot;
        SeriesMenu.Toggled += (type, isOn) =>
        {
            _controller.ToggleGraphSeriesTypeVisible(type, isOn);
            // The panels at the ends of the stretch tell what is shown, so they are read after the
            // controller has applied the toggle, not before.
            Plot.ReadStretchAgain();
            ShowLegend();
        };
        AnalysisMenu.DisplayTypeChosen += _controller.UpdateGraphDisplayType;
        AnalysisMenu.InteractionTypeChosen += type => Plot.Selection.InteractionType = type;
        // Tunnelling sees the press before a child can handle it. Because of the |= one touch is
        // enough, and later mouse presses don't undo it.
        AddHandler(PointerPressedEvent, (_, e) => AnalysisMenu.HasFingers |= e.Pointer.Type == PointerType.Touch, RoutingStrategies.Tunnel);
    }

    /// <summary>Whether the graph is only to be looked at. It then has no title and no menus, and ignores the pointer.</summary>
    public bool IsSmall
    {
        set
        {
            Classes.Set("small", value);
            Menus.CloseAllOverlays();
            (IsHitTestVisible, Plot.Focusable) = (!value, !value);
        }
    }

    public void SetLoadingDives() => (Loading.IsVisible, NoGraph.IsVisible, InUse.IsVisible) = (true, false, false);

    public void SetLogBookInUse()
    {
        // HideDisplay clears InUse and sets the text for a missing profile, so the two flags have
        // to be set after it.
        HideDisplay();
        (NoGraph.IsVisible, InUse.IsVisible) = (false, true);
    }

    public void DisplayDives(IReadOnlyList<DiveLog> dives, IReadOnlyList<IReadOnlyList<DiveLogSample>> samples, int selectedCount)
    {
        // Set before the controller is called, because ShowTitle reads it when the new plot
        // arrives.
        _given = (dives, selectedCount);
        InUse.IsVisible = false;
        // One unreadable dive among several is enough for the text about a damaged log. It is seen
        // only if no plot comes of the dives.
        ExplainNoGraph(samples.Contains(DiveLog.UnreadableSamples) ? "graph/log_damaged" : "graph/no_profile");
        _controller.DisplayDives(dives, samples);
    }

    public void HideDisplay()
    {
        _given = ([], 0);
        InUse.IsVisible = false;
        ExplainNoGraph("graph/no_profile");
        _controller.HideDisplay();
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        GraphPreferences.GraphPreferencesChanged += _controller.GraphPreferencesChanged;
        // Changes made while the panel was detached went unheard, so the controller is told once
        // on every return.
        _controller.GraphPreferencesChanged();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        GraphPreferences.GraphPreferencesChanged -= _controller.GraphPreferencesChanged;
    }

    private void ExplainNoGraph(string term) => NoGraph[!TextBlock.TextProperty] = Term.Binding(term);

    private void ShowPlot(bool keepsView)
    {
        Loading.IsVisible = false;
        Plot.SetPlotModel(_controller.PlotModel, keepsView);
        // While InUse is up it gives the reason itself, so a missing plot adds no second text.
        NoGraph.IsVisible = _controller.PlotModel is null && !InUse.IsVisible;
        ShowTitle();
        ShowLegend();
        _areMenusCurrent = false;
        if (Menus.HasOverlayOpen()) UpdateMenus();
    }

    /// <summary>
    /// Brings the menus up to date, once for every plot. Later the diver may have hidden the depth, which the preferences don't
    /// remember.
    /// </summary>
    private void UpdateMenus()
    {
        _areMenusCurrent = true;
        SeriesMenu.UpdateToggleStates(_controller.DisplayType, _controller.ValidSeries);
        AnalysisMenu.Update(_controller.DisplayType, Plot.Selection.InteractionType, hasPressure: _controller.ValidSeries.ContainsKey(GraphSeriesType.Pressure));
        DisplayMenu.Update();
    }

    /// <summary>
    /// Shows in the title the dives that are drawn. There may be more selected, since only a few can be drawn over one another.
    /// </summary>
    private void ShowTitle()
    {
        // Takes the dives from the front up to the limit: with five selected and a limit of three,
        // the first three are named, while SelectedCount still tells the title of five.
        IReadOnlyList<DiveLog> drawn = [.. _given.Dives.Take(MultiGraphUtil.GetMaximumGraphsForDisplayType(_controller.DisplayType))];
        (Title.Text, Subtitle.Text) = drawn.Count == 0 ? ("", "") : DiveGraphTitle.Of(drawn, _given.SelectedCount);
    }

    private void ShowLegend()
        => RichText.SetText(Legend, _controller.PlotModel is { } plot ? GraphLegend.Write(plot, _controller.DisplayType) : "");
}
