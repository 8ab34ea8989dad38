using System.Globalization;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Documents;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.DiveTable;
using Corvane.App.Start;
using Corvane.LogBook.Browsing;
using Corvane.TestKit;

namespace Corvane.App.Tests.DiveTable;

public sealed class DesktopDiveListTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly IMainLoop _formerLoop = MachinePorts.MainLoop;
    private readonly SelectionState _selection = new();
    private readonly MemoryCache _cache = new(DivingLife.Of(348));
    private readonly DiveListRows _rows;
    private readonly DesktopDiveList _list = new();
    private readonly Window _window;

    public DesktopDiveListTests()
    {
        MachinePorts.MainLoop = new WindowMainLoop();
        _rows = new DiveListRows(_cache, _selection);
        _list.Initialize(_cache, _selection, _rows);
        _window = new Window { Width = 776, Height = 420, Content = _list };
        _window.Show();
        Dispatcher.UIThread.RunJobs();
    }

    private IEnumerable<int> SelectedNumbers => _rows.Rows.Where(row => _selection.SelectedDives.Contains(row.Id)).Select(row => row.DiveNumber);

    /// <summary>Number and look of each row on screen, from the top.</summary>
    private List<(int Number, bool IsChosen)> Shown
    {
        get
        {
            Dispatcher.UIThread.RunJobs();
            return [.. RowsOnScreen.Select(row => (((DiveListTableData)row.DataContext!).DiveNumber, row.Classes.Contains("chosen")))];
        }
    }

    private IEnumerable<DataGridRow> RowsOnScreen
        => _list.GetVisualDescendants().OfType<DataGridRow>().Where(row => row.IsVisible && row.Bounds.Bottom > 0 && row.Bounds.Height > 0).OrderBy(row => row.Bounds.Y);

    public void Dispose()
    {
        _window.Close();
        _rows.Dispose();
        MachinePorts.MainLoop = _formerLoop;
        _settings.Dispose();
    }

    [AvaloniaFact]
    public void The_mouse_selects_one_dive_a_range_and_single_dives_more()
    {
        Click(3);
        Click(5, RawInputModifiers.Shift);
        Click(8, RawInputModifiers.Control);
        Click(4, RawInputModifiers.Control);
        Assert.Equal([3, 5, 8], SelectedNumbers);
        Assert.Equal([3, 5, 8], Shown.Where(row => row.IsChosen).Select(row => row.Number));
        Picture.Save(_window, "dive-table");
    }

    [AvaloniaFact]
    public void The_keyboard_goes_from_the_search_box_to_the_rows_and_keeps_the_selected_dive_in_view()
    {
        Find<TextBox>("Filter").Focus();
        _window.Press(Key.Tab, Key.Tab, Key.Tab, Key.Down);
        Assert.Empty(SelectedNumbers);
        _window.Press(Key.Space, Key.Down);
        Assert.Equal([2], SelectedNumbers);

        _window.Press(Key.End);
        Assert.Equal((348, true), Shown[^1]);
        _window.KeyPress(Key.Up, RawInputModifiers.Shift, PhysicalKey.None, null);
        _window.KeyRelease(Key.Up, RawInputModifiers.Shift, PhysicalKey.None, null);
        Assert.Equal([347, 348], SelectedNumbers);
        _window.Press(Key.PageUp, Key.PageUp);
        Assert.InRange(Assert.Single(SelectedNumbers), 320, 340);
        Assert.Single(Shown, row => row.IsChosen);
    }

    [AvaloniaFact]
    public void Enter_leads_from_the_search_box_to_what_it_has_found()
    {
        Click(3);
        Find<TextBox>("Filter").Focus();
        _window.KeyTextInput("ostrea");
        _window.Press(Key.Enter, Key.Down);
        Assert.Equal([_rows.Rows[0].DiveNumber], SelectedNumbers);
    }

    /// <summary>Otherwise the text would go to a dive that nobody sees.</summary>
    [AvaloniaFact]
    public void Whoever_writes_about_the_dives_found_writes_about_one_of_them()
    {
        Click(3);
        Find<TextBox>("Filter").Text = "ostrea";
        Dispatcher.UIThread.RunJobs();
        _list.TakeKeyboard();
        _window.Press(Key.Enter);
        Assert.Equal([_rows.Rows[0].DiveNumber], SelectedNumbers);
    }

    [AvaloniaFact]
    public void Dives_that_arrive_leave_the_table_where_the_diver_reads()
    {
        Click(3);
        _window.MouseWheel(new(300, 300), new(0, -20));
        var read = Shown;
        Assert.DoesNotContain(read, row => row.IsChosen);

        var older = DivingLife.Of(349)[^1];
        older.DiveLogDetails.DiveNumber = new("0");
        _cache.Add(older);

        // The row that was cut off may be the only one that has moved.
        Assert.InRange(Shown[^1].Number, read[^2].Number, read[^1].Number);
        Assert.Equal((349, 0), (_rows.Rows.Count, _rows.Rows[0].DiveNumber));
    }

    [AvaloniaFact]
    public void A_dive_that_is_selected_as_it_arrives_comes_into_view()
    {
        Click(3);
        _window.MouseWheel(new(300, 300), new(0, -20));
        Assert.DoesNotContain(Shown, row => row.IsChosen);

        var older = DivingLife.Of(349)[^1];
        older.DiveLogDetails.DiveNumber = new("0");
        _cache.Add(older);
        _selection.SelectOnly(older.DiveID);

        Assert.Equal((0, true), Shown[0]);
    }

    [AvaloniaFact]
    public void The_button_for_examples_leaves_the_filter_unmarked_when_the_keyboard_comes_to_it()
    {
        var filter = Find<TextBox>("Filter");
        filter.Focus();
        _window.KeyTextInput("reef");
        _window.Press(Key.Tab);
        Assert.Equal((true, ""), (Find<Button>("Examples").IsFocused, filter.SelectedText));
    }

    [AvaloniaFact]
    public void Typing_narrows_the_table_and_a_filter_without_hits_can_be_cleared()
    {
        Click(7);
        Find<TextBox>("Filter").Focus();
        _window.KeyTextInput("ostrea");
        Assert.Equal(_rows.Rows[0].DiveNumber, Shown[0].Number);
        Assert.All(_rows.Rows, row => Assert.Contains("Ostrea", row.Location));
        Assert.Equal($"{_rows.Rows.Count} of 348 dives", Find<TextBlock>("Count").Inlines!.Text);

        _window.KeyTextInput("!");
        Dispatcher.UIThread.RunJobs();
        Assert.Empty(_rows.Rows);
        Picture.Save(_window, "dive-table-no-hits");
        _window.Click(Find<Button>("ClearFilter"));
        Assert.Contains((7, true), Shown);
        Assert.Equal("", _selection.CurrentFilterText);
    }

    [AvaloniaFact]
    public void A_new_filter_shows_its_hits_from_the_first_one_unless_the_selected_dive_is_among_them()
    {
        Click(3);
        _window.Press(Key.End);
        var (hit, other) = (_rows.Rows[^1].Dive.DiveLogDetails.Site.Value, _rows.Rows[^3].Dive.DiveLogDetails.Site.Value);
        Find<TextBox>("Filter").Text = other;
        var first = Shown[0];
        Assert.Equal((_rows.Rows[0].DiveNumber, false), first);
        Find<TextBox>("Filter").Text = hit;
        Assert.Equal((348, true), Shown[^1]);

        Find<TextBox>("Filter").Focus();
        _window.Press(Key.Escape);
        Assert.Equal(348, _rows.Rows.Count);
        Assert.Equal((348, true), Shown[^1]);
    }

    [AvaloniaFact]
    public void All_listed_dives_can_be_selected_and_deleted_by_the_keyboard()
    {
        var asked = 0;
        _list.DeletionAsked += () => asked++;
        Find<TextBox>("Filter").Text = "ostrea";
        Find<Control>("Keys").Focus();
        _window.KeyPress(Key.A, RawInputModifiers.Control, PhysicalKey.None, null);
        Dispatcher.UIThread.RunJobs();
        Assert.Equal(_rows.Rows.Select(row => row.DiveNumber), SelectedNumbers);
        _window.Press(Key.Delete);
        Assert.Equal(1, asked);

        // In the search box these keys belong to its text.
        Find<TextBox>("Filter").Focus();
        _window.KeyPress(Key.A, RawInputModifiers.Control, PhysicalKey.None, null);
        _window.Press(Key.Delete);
        Assert.Equal((1, 348), (asked, _rows.Rows.Count));
    }

    [AvaloniaFact]
    public void The_search_box_has_examples_that_find_dives()
    {
        _cache.GetDiveLogList()[^1].DiveLogDetails.DiveDate = DateTime.Now;
        foreach (var (index, example) in FilterExample.All.Index())
        {
            _window.Click(Find<Button>("Examples"));
            var menu = TopLevel.GetTopLevel(_window.FocusManager!.GetFocusedElement() as Visual)!;
            menu.Click(menu.GetVisualDescendants().OfType<MenuItem>().ElementAt(index));
            Dispatcher.UIThread.RunJobs();
            Assert.Equal(example.Filter, _selection.CurrentFilterText);
            Assert.InRange(_rows.Rows.Count, 1, 347);
        }
    }

    [AvaloniaFact]
    public void A_header_orders_the_table_by_mouse_and_by_keyboard_and_the_selected_dive_stays_in_view()
    {
        Click(2);
        _window.Click(Header("#"));
        Assert.Contains((2, true), Shown);
        Assert.Equal(348, _rows.Rows[0].DiveNumber);

        Find<Control>("Keys").Focus();
        _window.Press(Key.Tab, Key.Right, Key.Enter);
        Assert.Equal(1, _rows.Rows[0].DiveNumber);
        Assert.Equal("Date and time ▴", Header("Date and time").Content);
        Assert.Contains((2, true), Shown);
    }

    [AvaloniaFact]
    public void Computers_fit_their_column_and_depths_stand_under_one_another_by_their_decimal_mark()
    {
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        foreach (var width in new[] { 400, 720 })
        {
            _window.Width = width;
            Dispatcher.UIThread.RunJobs();
        }

        var cells = RowsOnScreen.Select(row => row.GetVisualDescendants().OfType<DiveCell>().ToList()).ToList();
        // Five digits need this much, and more would be missing elsewhere.
        Assert.InRange(Find<DataGrid>("Table").Columns[0].ActualWidth, 64, 66);
        Assert.All(cells, row => Assert.False(row[2].TextLayout.TextLines[0].HasCollapsed));

        var numbers = cells.Select(row => (Text: row[^2].Inlines!.OfType<Run>().First().Text!, row[^2].TextLayout)).ToList();
        Assert.Contains(numbers, number => !number.Text.Contains('.'));
        var ends = numbers.Select(number => number.TextLayout.HitTestTextPosition(number.Text.Split('.')[0].Length).X).ToList();
        Assert.InRange(ends.Max() - ends.Min(), 0, 0.5);
    }

    [AvaloniaFact]
    public void Depths_change_with_the_unit_and_a_narrow_table_sums_up()
    {
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        Settings.SetLengthUnits((int)SettingDefinitions.LengthUnits.Imperial);
        Dispatcher.UIThread.RunJobs();
        Assert.Contains(RowsOnScreen.First().GetVisualDescendants().OfType<DiveCell>(), cell => cell.Inlines is [Run { Text: "38.4" }, Run { Text: "\u202Fft" }]);

        _window.Width = 400;
        Dispatcher.UIThread.RunJobs();
        Picture.Save(_window, "dive-table-narrow");
        Assert.Contains(RowsOnScreen.First().GetVisualDescendants().OfType<DiveCell>(), cell => cell.Text == _rows.Rows[0].DiveSummary);
    }

    [AvaloniaFact]
    public void The_selected_dive_stays_in_view_when_the_table_becomes_narrow_and_wide_again()
    {
        _selection.Select([_rows.Rows.Single(row => row.DiveNumber == 300).Id]);
        foreach (var width in new[] { 400, 776 })
        {
            _window.Width = width;
            Assert.Contains((300, true), Shown);
        }
    }

    [AvaloniaTheory]
    [InlineData(776)]
    [InlineData(400)]
    public void The_selected_dive_stays_in_view_in_a_smaller_window(double width)
    {
        _selection.Select([_rows.Rows.Single(row => row.DiveNumber == 300).Id]);
        Assert.Equal((300, true), Shown[^1]);
        (_window.Width, _window.Height) = (width, 300);
        Assert.Contains((300, true), Shown);
    }

    [AvaloniaFact]
    public void Who_has_scrolled_away_from_the_selected_dive_stays_there_when_the_table_becomes_narrow()
    {
        _selection.Select([_rows.Rows.Single(row => row.DiveNumber == 300).Id]);
        Dispatcher.UIThread.RunJobs();
        Find<DataGrid>("Table").ScrollIntoView(_rows.Rows.Single(row => row.DiveNumber == 100), null);
        Dispatcher.UIThread.RunJobs();
        _window.Width = 400;
        Assert.Contains((100, false), Shown);
    }

    private void Click(int number, RawInputModifiers modifiers = RawInputModifiers.None)
    {
        Dispatcher.UIThread.RunJobs();
        var row = RowsOnScreen.Single(row => ((DiveListTableData)row.DataContext!).DiveNumber == number);
        var point = row.TranslatePoint(new Rect(row.Bounds.Size).Center, _window)!.Value;
        _window.MouseDown(point, MouseButton.Left, modifiers);
        _window.MouseUp(point, MouseButton.Left, modifiers);
    }

    private Button Header(string text) => _list.GetVisualDescendants().OfType<Button>().Single(button => button.Content is string content && content.StartsWith(text, StringComparison.Ordinal));

    private T Find<T>(string name) where T : Control => _list.FindControl<T>(name)!;
}
