using Avalonia;
using Avalonia.Automation;
using Avalonia.Collections;
using Avalonia.Controls;
using Avalonia.Controls.Templates;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Media.TextFormatting;
using Avalonia.VisualTree;
using Corvane.App.Cards;
using Corvane.App.Keyboard;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;
using Material.Icons;

namespace Corvane.App.DiveTable;

/// <summary>The dives of the log book as a table or as cards, with the search box above them. The diver selects dives here.</summary>
public sealed partial class DesktopDiveList : UserControl
{
    private const string FacePreference = "DiveListShowsCards";

    private readonly List<DiveListTableData> _shown = [];
    private readonly DataGridCollectionView _view;
    private readonly KeyRepeat _heldKey;
    private ILocalCache? _localCache;
    private SelectionState _selectionState = SelectionState.Instance;
    private DiveListRows? _rows;
    private (Func<DiveLog, bool>? Filter, SettingDefinitions.SORT_SETTINGS Order) _shownBy;
    private HashSet<string> _selected = [];

    /// <summary>The selected dives may come only with the next rows, and are then scrolled into view.</summary>
    private bool _awaitsSelected;

    /// <summary>
    /// The last dive in view before the list was moved to another place in the window. None if a selected dive was in view.
    /// </summary>
    private string? _read;

    /// <summary>The list has been scrolled back to that dive in its new place. Until then nothing else scrolls it.</summary>
    private bool _isPlaced;

    /// <summary>The dive selected last was in view before the list changed its size.</summary>
    private bool _sawSelected;

    /// <summary>The room for date and time in this language, once it has been measured.</summary>
    private double? _longestDate;
    private IReadOnlyList<DiveListColumn> _columns = [];
    private DiveFeedWindowController? _cards;

    public DesktopDiveList()
    {
        InitializeComponent();
        _heldKey = new KeyRepeat(Keys);
        _view = new DataGridCollectionView(_shown);
        // This view handles selection and keys itself, so the table must have no current row.
        _view.MoveCurrentToPosition(-1);
        Table.ItemsSource = _view;
        Table.LoadingRow += (_, e) => Mark(e.Row);
        Table.CellPointerPressed += SelectOnPress;
        Table.Tapped += SelectOnTap;
        Faces.SizeChanged += (_, e) => FitColumns(e.NewSize.Width);
        Table.AddHandler(KeyDownEvent, MoveAlongHeaders, RoutingStrategies.Tunnel);
        Keys.KeyDown += UseKey;
        Filter.PropertyChanged += (_, e) =>
        {
            if (e.Property == TextBox.TextProperty) _ = _selectionState.SetCurrentFilter(Filter.Text);
        };
        Filter.KeyDown += LeaveFilter;
        ClearFilter.Click += (_, _) => FilterBy("");
        // Otherwise the search box around this button would think that it got the focus itself, and select its text.
        Examples.GotFocus += (_, e) => e.Handled = true;
        Examples.Click += (_, _) => new FilterExamplesMenu(FilterBy).ShowAt(Filter);
        Face.Click += (_, _) => SwitchFace();
        CardMenu.Click += (_, _) => new DiveCardMenu(_cards!, order => _rows!.SortBySelectedColumn(order.Column)).ShowAt(CardMenu);
        ShowFaceButton();
    }

    /// <summary>The diver wants to delete the selected dives.</summary>
    public event Action? DeletionAsked;

    /// <summary>The diver has clicked the figures above the cards.</summary>
    public event Action? StatisticsAsked;

    /// <summary>
    /// The diver has chosen a dive to look at, by a click, a tap or a key, and is not just passing it with the arrow keys.
    /// </summary>
    public event Action? DiveOpened;

    /// <summary>The diver has pressed Enter on the selected dives, to write about them.</summary>
    public event Action? WritingAsked;

    /// <summary>Whether only cards are shown, whatever the diver prefers. May be set only while the list is in no window.</summary>
    public bool HasCardsOnly
    {
        get;
        set
        {
            field = value;
            Face.IsVisible = !value;
        }
    }

    /// <summary>The cards, if they are shown instead of the table.</summary>
    private DiveFeedWindowController? CardsInView => _cards is { IsVisible: true } ? _cards : null;

    private static KeyModifiers CommandKey => OperatingSystem.IsMacOS() ? KeyModifiers.Meta : KeyModifiers.Control;

    public void Initialize(ILocalCache localCache, SelectionState selectionState, DiveListRows rows)
    {
        (_localCache, _selectionState, _rows) = (localCache, selectionState, rows);
        if (TopLevel.GetTopLevel(this) is not null) Join();
    }

    /// <summary>Gives the dives the keyboard, and answers whether that was possible.</summary>
    public bool TakeKeyboard() => Keys.Focus(NavigationMethod.Tab);

    /// <summary>Shows the selected dive, from which the diver comes back, wherever they had scrolled before they looked at it.</summary>
    public void ReturnToSelected()
    {
        _read = null;
        MachinePorts.MainLoop.Post(ShowLastSelected);
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        Join();
    }

    /// <summary>Only now has the table a size, without which no row can be scrolled into view.</summary>
    protected override void OnLoaded(RoutedEventArgs e)
    {
        base.OnLoaded(e);
        ShowAsBefore();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        if (_isPlaced) _read = FindLastRead();
        _isPlaced = false;
        Leave();
    }

    protected override Size MeasureOverride(Size availableSize)
    {
        // When the size changes, the rows still lie as they did before.
        _sawSelected |= availableSize != Bounds.Size && FindLastSelected() is { } selected && (CardsInView?.HasInView(selected) ?? RowsInView.Any(row => row.DataContext == selected));
        return base.MeasureOverride(availableSize);
    }

    protected override Size ArrangeOverride(Size finalSize)
    {
        var size = base.ArrangeOverride(finalSize);
        _sawSelected = false;
        return size;
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == IsVisibleProperty && IsVisible) MachinePorts.MainLoop.Post(ShowAsBefore);
    }

    private void ShowAsBefore()
    {
        if (_isPlaced || !IsVisible || _rows is null) return;
        _isPlaced = true;
        ReturnTo(_read);
    }

    private void Join()
    {
        if (_rows is null) return;
        _rows.Changed += ShowRows;
        _localCache!.OnLoadingProgressUpdate += ShowProgress;
        _localCache.OnLoadingProgressFinished += EndProgress;
        _selectionState.OnDivesSelected += ShowSelection;
        _selectionState.OnFilterChanged += ShowFilter;
        ShowFilter(null);
        if (HasCardsOnly || Preferences.GetInt(FacePreference) == 1) ShowCards();
        else if (CardsInView is not null) ShowTable();
        ShowRows();
        ShowSelection(_selectionState.SelectedDives);
    }

    private void Leave()
    {
        if (_rows is null) return;
        _rows.Changed -= ShowRows;
        _localCache!.OnLoadingProgressUpdate -= ShowProgress;
        _localCache.OnLoadingProgressFinished -= EndProgress;
        _selectionState.OnDivesSelected -= ShowSelection;
        _selectionState.OnFilterChanged -= ShowFilter;
    }

    private void SwitchFace()
    {
        if (_rows is null) return;
        if (CardsInView is null) ShowCards();
        else ShowTable();
        Preferences.SetInt(FacePreference, CardsInView is null ? 0 : 1);
        ShowRows();
        ShowSelection(_selectionState.SelectedDives);
    }

    /// <summary>Shows the cards, which are made when the diver first wants to see them.</summary>
    private void ShowCards()
    {
        if (_cards is null)
        {
            _cards = new DiveFeedWindowController(_localCache!);
            _cards.DiveChosen += (row, modifiers) =>
            {
                Keys.Focus(NavigationMethod.Pointer);
                Select(row, modifiers);
                if (modifiers == KeyModifiers.None) DiveOpened.Raise();
            };
            _cards.StatisticsAsked += () => StatisticsAsked.Raise();
            Faces.Children.Add(_cards);
        }

        (Table.IsVisible, _cards.IsVisible, CardMenu.IsVisible) = (false, true, true);
        ShowFaceButton();
    }

    private void ShowTable()
    {
        (Table.IsVisible, _cards!.IsVisible, CardMenu.IsVisible) = (true, false, false);
        ShowFaceButton();
    }

    private void ShowFaceButton()
    {
        FaceIcon.Kind = CardsInView is null ? MaterialIconKind.ViewAgendaOutline : MaterialIconKind.Table;
        var name = Term.Binding(CardsInView is null ? "dive_list/show_as_cards" : "dive_list/show_as_table");
        Face[!ToolTip.TipProperty] = name;
        Face[!AutomationProperties.NameProperty] = name;
    }

    /// <summary>Escape ends the filter, and Enter goes on to the dives that it has found.</summary>
    private void LeaveFilter(object? sender, KeyEventArgs e)
    {
        if (e.Key == Key.Enter) TakeKeyboard();
        else if (e.Key == Key.Escape && !string.IsNullOrEmpty(Filter.Text)) Filter.Clear();
        else return;
        e.Handled = true;
    }

    /// <summary>Puts a filter into the search box, where the diver can go on typing.</summary>
    private void FilterBy(string filter)
    {
        Filter.Text = filter;
        Filter.CaretIndex = filter.Length;
        Filter.Focus();
    }

    private void ShowFilter(Func<DiveLog, bool>? filter) => Filter.Text = _selectionState.CurrentFilterText;

    private void ShowRows()
    {
        // New rows leave the table where it is, but after a new filter or order it is shown from the top.
        var by = (_selectionState.CurrentFilter, Settings.sortSetting);
        var isNew = by != _shownBy;
        if (isNew && _shown is [var top, ..]) ScrollTo(top);
        var read = isNew || _awaitsSelected ? null : FindLastRead();
        _awaitsSelected = false;
        _shownBy = by;
        _shown.Clear();
        _shown.AddRange(_rows!.Rows);
        _view.Refresh();
        CardsInView?.ShowRows(_rows.Rows, _selectionState.CurrentFilterText);
        ShowHeaders();
        ReturnTo(read);
        ShowCount();
        NoHits.IsVisible = _shown.Count == 0 && _rows.TotalCount > 0;
        NoHitsText[!TextBlock.TextProperty] = Term.Binding("dive_list/f_filter_no_dives_0_1", _selectionState.CurrentFilterText, _rows.TotalCount);
    }

    private void ShowSelection(IReadOnlyList<string> diveIds)
    {
        _selected = [.. diveIds];
        _awaitsSelected = _rows!.IsRefreshQueued;
        foreach (var row in Table.GetVisualDescendants().OfType<DataGridRow>()) Mark(row);
        CardsInView?.ShowSelection(_selected);
        ShowLastSelected();
    }

    /// <param name="read">The dive to scroll back to. None when a selected dive was in view.</param>
    private void ReturnTo(string? read)
    {
        if (_shown.Find(row => row.Id == read) is { } stays) ScrollTo(stays);
        else ShowLastSelected();
    }

    private void ShowLastSelected()
    {
        if (FindLastSelected() is { } selected) ScrollTo(selected);
    }

    /// <summary>The dive selected last or, if it is not in the table, another selected one.</summary>
    private DiveListTableData? FindLastSelected()
        => _shown.Find(row => row.Id == _selectionState.LastSelectedUid) ?? _shown.Find(row => _selected.Contains(row.Id));

    private void ScrollTo(DiveListTableData row)
    {
        if (!_isPlaced) return;
        if (CardsInView is { } cards)
        {
            cards.ScrollTo(row);
            return;
        }

        // A table with new rows goes back to its former place when it is laid out, so that has to happen first.
        Table.UpdateLayout();
        Table.ScrollIntoView(row, null);
    }

    /// <summary>
    /// The last dive in view, if the diver has scrolled away from the selected ones. New dives must not take them back there.
    /// </summary>
    private string? FindLastRead() => CardsInView is { } cards ? cards.FindLastRead() : FindRead().LastOrDefault();

    private IEnumerable<DataGridRow> RowsInView => Table.GetVisualDescendants().OfType<DataGridRow>().Where(IsInView);

    /// <summary>The dives in the table's view, from the top. None when a selected one is among them.</summary>
    private string?[] FindRead()
    {
        DataGridRow[] rows = [.. RowsInView.OrderBy(row => row.Bounds.Top)];
        return rows.Any(row => row.Classes.Contains("chosen")) ? [] : [.. rows.Select(row => ((DiveListTableData)row.DataContext!).Id)];
    }

    private static bool IsInView(DataGridRow row)
        => row is { IsVisible: true, Bounds: { Height: > 0, Top: >= 0 } place } && row.GetVisualParent() is { } rows && place.Bottom <= rows.Bounds.Height;

    private void Mark(DataGridRow row) => row.Classes.Set("chosen", row.DataContext is DiveListTableData data && _selected.Contains(data.Id));

    private void SelectOnPress(object? sender, DataGridCellPointerPressedEventArgs e)
    {
        var press = e.PointerPressedEventArgs;
        press.Handled = true;
        if (press.Pointer.Type == PointerType.Mouse && press.GetCurrentPoint(this).Properties.IsLeftButtonPressed) Select((DiveListTableData)e.Row.DataContext!, press.KeyModifiers);
    }

    /// <summary>A finger selects when it is lifted: until then it may be scrolling the table.</summary>
    private void SelectOnTap(object? sender, TappedEventArgs e)
    {
        if (e.Pointer.Type != PointerType.Mouse && (e.Source as Visual)?.FindAncestorOfType<DataGridRow>(includeSelf: true) is { } row) Select((DiveListTableData)row.DataContext!, e.KeyModifiers);
    }

    private void Select(DiveListTableData row, KeyModifiers modifiers)
        => DiveTableSelection.Click(_selectionState, _shown, row.Id, modifiers.HasFlag(KeyModifiers.Shift), modifiers.HasFlag(CommandKey));

    private void UseKey(object? sender, KeyEventArgs e)
    {
        if (e.Source != Keys) return;
        switch (e.Key)
        {
            case Key.A when e.KeyModifiers == CommandKey:
                DiveTableSelection.SelectAll(_selectionState, _shown);
                break;
            case Key.Delete:
            case Key.Back when OperatingSystem.IsMacOS():
                DeletionAsked.Raise();
                break;
            default:
                MoveSelection(e);
                return;
        }

        e.Handled = true;
    }

    private void MoveSelection(KeyEventArgs e)
    {
        var isShiftHeld = e.KeyModifiers.HasFlag(KeyModifiers.Shift);
        var page = CardsInView?.DivesOnPage ?? Math.Max(1, (int)(Table.Bounds.Height / Table.RowHeight) - 2);
        Action? move = e.Key switch
        {
            Key.Down => () => MoveBy(1),
            Key.Up => () => MoveBy(-1),
            Key.PageDown => () => MoveBy(page),
            Key.PageUp => () => MoveBy(-page),
            Key.Home => () => MoveTo(0),
            Key.End => () => MoveTo(_shown.Count - 1),
            Key.Enter when !isShiftHeld => Write,
            Key.Space or Key.Enter => Open,
            _ => null,
        };
        if (move is null) return;
        e.Handled = true;
        // Without a selection there is nowhere to move from; Space and Enter begin one.
        if (_selectionState.SelectedDives.Count > 0 || e.Key is Key.Space or Key.Enter) _heldKey.Press(e.Key, move);

        void MoveBy(int rows) => DiveTableSelection.DoKeyboardSelectionUpdateByDelta(_selectionState, _shown, rows, isShiftHeld);
        void MoveTo(int row) => DiveTableSelection.DoKeyboardSelectionUpdateToIndex(_selectionState, _shown, row, isShiftHeld);

        void Write()
        {
            // All selected dives stay selected, since the diver can write about several at once.
            if (!_shown.Exists(row => _selected.Contains(row.Id))) MoveBy(0);
            DiveOpened.Raise();
            WritingAsked.Raise();
        }

        void Open()
        {
            MoveBy(0);
            if (!isShiftHeld) DiveOpened.Raise();
        }
    }

    /// <summary>The Tab key leads to one header, and the arrow keys from there to the others. The table itself gets no keys.</summary>
    private void MoveAlongHeaders(object? sender, KeyEventArgs e)
    {
        if (e.Key is Key.Tab or Key.Enter or Key.Space or Key.Escape || e.Source is not Button header) return;
        e.Handled = true;
        var headers = Table.Columns.Select(column => (Button)column.Header).ToList();
        var next = headers.IndexOf(header) + (e.Key == Key.Right ? 1 : e.Key == Key.Left ? -1 : 0);
        headers.ElementAtOrDefault(next)?.Focus(NavigationMethod.Directional);
    }

    private void FitColumns(double width)
    {
        var columns = DiveListColumn.FitInto(width, _longestDate ??= Math.Max(MeasureTime(hour: 10), MeasureTime(hour: 22)));
        if (!columns.SequenceEqual(_columns))
        {
            // A list without a place has rows in view that nobody has scrolled to.
            var read = !_isPlaced ? [_read] : _sawSelected ? [] : FindRead();
            ShowColumns(columns);
            if (CardsInView is null)
            {
                // New columns take the table back to its first row, once they have their places. From there the last row read comes
                // into view at the bottom, and then the first one at the top.
                MachinePorts.MainLoop.Post(() =>
                {
                    ReturnTo(read.LastOrDefault());
                    ReturnTo(read.FirstOrDefault());
                });
                return;
            }
        }

        // In a lower list the selected dive may be out of view.
        if (_sawSelected) MachinePorts.MainLoop.Post(ShowLastSelected);
    }

    private double MeasureTime(int hour)
    {
        const double margin = 24;
        var text = UnitFormatter.FormatDateTimeString(new(2000, 10, 20, hour, 0, 0), SettingDefinitions.TimeUnits.AMPM, SettingDefinitions.DateTimeUnits.YMD);
        using var layout = new TextLayout(text, new(Table.FontFamily), Table.FontSize, foreground: null);
        return Math.Ceiling(layout.Width) + margin;
    }

    private void ShowColumns(IReadOnlyList<DiveListColumn> columns)
    {
        _columns = columns;
        Table.RowHeight = columns == DiveListColumn.Compact ? 48 : 32;
        Table.Columns.Clear();
        foreach (var column in columns)
        {
            var header = new Button { Classes = { "header" } };
            header.Classes.Set("number", column.IsNumber);
            header.Click += (_, _) => _rows?.SortBySelectedColumn(column);
            var shown = new DataGridTemplateColumn
            {
                Header = header,
                CellTemplate = new FuncDataTemplate<DiveListTableData>((_, _) => new DiveCell(column), supportsRecycling: true),
                MinWidth = column.MinWidth,
                MaxWidth = column.MaxWidth,
            };
            // Before the column joins the table: rows that are there already get their cells at once.
            if (Table.Columns.Count == 0) shown.CellStyleClasses.Add("first");
            Table.Columns.Add(shown);
        }

        // A share of the width can be worked out only once all columns are there.
        foreach (var (shown, column) in Table.Columns.Zip(columns)) shown.Width = new DataGridLength(column.Width, DataGridLengthUnitType.Star);
        ShowHeaders();
        ShowCount();
    }

    private void ShowHeaders()
    {
        foreach (var (column, data) in Table.Columns.Zip(_columns)) ((Button)column.Header).Content = data.HeaderText;
    }

    private void ShowCount()
    {
        Count.SmallDisplay = _columns.Count < DiveListColumn.All.Count;
        Count.Show(_shown.Count, _rows?.TotalCount ?? 0);
    }

    private void ShowProgress(int done, int total)
    {
        Progress.Opacity = 1;
        Progress.Value = total == 0 ? 0 : (double)done / total;
    }

    private async void EndProgress(LoadDivesReport report)
    {
        await MachinePorts.MainLoop.Delay(TimeSpan.FromSeconds(0.5));
        if (_localCache!.IsLoading) return;
        Progress.Opacity = 0;
        Progress.Value = 0;
    }
}
