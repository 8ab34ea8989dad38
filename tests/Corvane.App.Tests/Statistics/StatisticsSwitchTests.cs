/*
 * Checks that a switch in the header puts the statistics in the place of the dive profile and
 * back, and that the figures follow search, scrolling and window width. The constructor joins real
 * parts over 348 dives in memory. List, panels and statistics share one `SelectionState`, so a
 * filter set on `_selection` reaches them all. The tests act through clicks and keys and read the
 * result from the visual tree, running the dispatcher where the change is made by queued work.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.DiveTable;
using Corvane.App.Graph;
using Corvane.App.Shell;
using Corvane.App.Start;
using Corvane.App.Statistics;
using Corvane.App.Widgets;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Statistics;
using Corvane.TestKit;

namespace Corvane.App.Tests.Statistics;

public sealed class StatisticsSwitchTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly IMainLoop _formerLoop = MachinePorts.MainLoop;
    private readonly SelectionState _selection = new();
    private readonly LogBookParts _parts = new();
    private readonly ToggleButton _button;
    private readonly Window _window;
    private readonly DiveListRows _rows;
    private readonly DiveDisplayPanelController _panels;

    public StatisticsSwitchTests()
    {
        // The port is static, so it is replaced before the parts that may use it are built, and
        // `Dispose` puts the former one back.
        MachinePorts.MainLoop = new WindowMainLoop();
        var cache = new MemoryCache(DivingLife.Of(348));
        (_rows, _panels) = (new DiveListRows(cache, _selection), new DiveDisplayPanelController(cache, _selection));
        _parts.FindControl<DesktopDiveList>("Table")!.Initialize(cache, _selection, _rows);
        _panels.Join(Profile);
        var header = new HeaderMenu { [DockPanel.DockProperty] = Dock.Top };
        _button = header.AddSwitch("menu/statistics");
        // The switch needs no field: the tests reach it only through `_button`.
        _ = new StatisticsSwitch(_button, _parts, _panels, new DiveLogStatisticsController(new CategoryFactory(new DiveNames()), cache, _selection, _rows));
        _window = new Window { Width = 1280, Height = 720, Content = new DockPanel { Children = { header, _parts } } };
        _window.Show();
        Dispatcher.UIThread.RunJobs();
    }

    private DiveGraphPanel Profile => _parts.FindControl<DiveGraphPanel>("Profile")!;

    /// <summary>
    /// Found by the key of its panel, because the header is what changes between "Profile" and
    /// "Statistics".
    /// </summary>
    private TabItem Tab => Find<TabItem>().Single(tab => tab.Content is LogBookPanel { Key: "profile" });

    /// <summary>
    /// Effective visibility also depends on the parents. Both values are therefore false when
    /// another panel lies in front.
    /// </summary>
    private (bool Profile, bool Figures) Seen => (Profile.IsEffectivelyVisible, Find<StatisticsPanel>().Any(panel => panel.IsEffectivelyVisible));

    public void Dispose()
    {
        _window.Close();
        _rows.Dispose();
        _panels.Dispose();
        MachinePorts.MainLoop = _formerLoop;
        _settings.Dispose();
    }

    [AvaloniaFact]
    public void The_figures_take_the_profiles_place_until_a_second_press_or_Escape()
    {
        Assert.Equal(((true, false), "Profile"), (Seen, Tab.Header));
        _window.Click(_button);
        Assert.Equal(((false, true), "Statistics"), (Seen, Tab.Header));
        _window.Click(_button);
        Assert.Equal((true, false), Seen);

        _window.Click(_button);
        // The click puts the focus among the figures, so Escape is pressed there and not on the
        // switch.
        _window.Click(Find<StatisticsColumn>()[2]);
        _window.Press(Key.Escape);
        Assert.Equal((true, false), Seen);
        // Space presses whatever button has the focus. That the figures return shows that Escape
        // gave the focus back to the switch.
        _window.Press(Key.Space);
        Assert.Equal((false, true), Seen);
    }

    [AvaloniaFact]
    public void Behind_another_panel_they_come_forward_with_the_next_press()
    {
        var panels = _parts.FindControl<PanelLayoutView>("PanelLayout")!;
        panels.LoadFullscreenLayout();
        _window.Click(_button);
        // The statistics stay switched on behind the table. The next press therefore has to bring
        // them forward instead of switching them off, and only the one after that returns to the
        // profile.
        panels.BringToFront(_parts.FindControl<DesktopDiveList>("Table")!);
        Dispatcher.UIThread.RunJobs();
        Assert.Equal((false, false), Seen);
        _window.Click(_button);
        Assert.Equal((false, true), Seen);
        _window.Click(_button);
        Assert.Equal((true, false), Seen);
    }

    [AvaloniaFact]
    public async Task All_lines_are_seen_and_follow_the_search()
    {
        _window.Click(_button);
        var panel = Find<StatisticsPanel>().Single();
        var names = Find<StatisticsColumn>()[0].Children.Cast<TextBlock>().ToList();
        // The first column holds the names of the lines. One is added because the first child of a
        // column is its heading.
        Assert.Equal(1 + CountOf(new DesktopStatisticRowsFactory()), names.Count);
        // The last line ends within the panel, so at this window size nothing has to be scrolled
        // to.
        Assert.True(BottomOf(names[^1]) <= BottomOf(panel));
        Assert.Equal(["All dives", "2015", "2014", "2013", "2012"], Find<StatisticsColumn>()[1..].Select(column => ((TextBlock)column.Children[0]).Text));
        Picture.Save(_window, "statistics");

        await _selection.SetCurrentFilter("Mia");
        Dispatcher.UIThread.RunJobs();
        Assert.Equal("87 of 348 dives", panel.FindControl<TextBlock>("NumberOfDivesText")!.Inlines!.Text);

        double BottomOf(Control control) => control.TranslatePoint(new Point(0, control.Bounds.Height), _window)!.Value.Y;
    }

    /// <summary>The parts of the log book leave the window while another account has no dives yet.</summary>
    [AvaloniaFact]
    public async Task Figures_that_come_back_at_their_former_size_follow_again()
    {
        _window.Click(_button);
        var everything = (Panel)_window.Content!;
        everything.Children.Remove(_parts);
        Dispatcher.UIThread.RunJobs();
        // The filter changes while the parts are outside the window. They come back at the same
        // size, so no change of size can be what brings the figures up to date.
        await _selection.SetCurrentFilter("Mia");
        everything.Children.Add(_parts);
        Dispatcher.UIThread.RunJobs();
        Assert.Equal("87 of 348 dives", Find<StatisticsPanel>().Single().FindControl<TextBlock>("NumberOfDivesText")!.Inlines!.Text);
    }

    [AvaloniaFact]
    public void Of_many_groups_only_those_in_view_are_made()
    {
        _window.Click(_button);
        // This choice groups by month, as the heading "2012-04" below shows.
        Find<DropDown>()[0].SelectedIndex = 5;
        Dispatcher.UIThread.RunJobs();
        // Dives from 2012 to 2015 can fall into as many as 48 months, so at most 20 columns means
        // that those out of view were not made.
        Assert.InRange(Find<StatisticsColumn>().Count, 8, 20);
        _window.Click(Find<StatisticsColumn>()[2]);
        _window.Press(Key.End);
        Assert.Contains(Find<StatisticsColumn>(), column => ((TextBlock)column.Children[0]).Text == "2012-04");

        // The lines no longer fit into this height, so the Down key has to scroll. The heading
        // must keep its place while the offset of the lines changes.
        _window.Height = 400;
        var heading = (TextBlock)Find<StatisticsColumn>()[^1].Children[0];
        var place = heading.TranslatePoint(default, _window);
        _window.Press(Key.Down, Key.Down);
        Assert.Equal(place, heading.TranslatePoint(default, _window));
        Assert.NotEqual(default, _window.GetVisualDescendants().OfType<ScrollViewer>().Single(viewer => viewer.Name == "Lines").Offset);
    }

    [AvaloniaFact]
    public void In_a_narrow_place_the_groups_are_blocks_that_fold_up()
    {
        // At this width the groups are `StatCategoryView` blocks instead of columns. Widening the
        // window at the end has to remove them, not just hide them.
        _window.Width = 500;
        _window.Click(_button);
        var block = Find<StatCategoryView>()[0];
        Assert.Equal(CountOf(new MobileStatisticRowsFactory()), block.GetVisualDescendants().OfType<LabelValueWidget>().Count(figure => figure.IsEffectivelyVisible));
        Picture.Save(_window, "statistics-narrow");

        // The first toggle button in a block is its heading, which folds the figures below it.
        _window.Click(block.GetVisualDescendants().OfType<ToggleButton>().First());
        Assert.Equal(0, block.GetVisualDescendants().OfType<LabelValueWidget>().Count(figure => figure.IsEffectivelyVisible));
        _window.Width = 1280;
        Dispatcher.UIThread.RunJobs();
        Assert.Empty(Find<StatCategoryView>());
    }

    /// <summary>
    /// The rows are made from an empty group just to be counted, so the expected numbers follow the
    /// factories when lines are added.
    /// </summary>
    private static int CountOf(IStatisticRowsFactory statistics) => statistics.CreateDefaultRows(new("", [], [])).Count;

    private List<T> Find<T>()
        where T : Control
        => [.. _window.GetVisualDescendants().OfType<T>()];
}
