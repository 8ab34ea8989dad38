using Avalonia;
using Avalonia.Controls;
using Avalonia.Threading;
using Corvane.App.DiveTable;
using Corvane.App.Statistics;

namespace Corvane.App.Phone;

/// <summary>
/// The log book as a phone shows it: the dives or their statistics. A dive that the diver chooses opens over the dives, or
/// beside them where there is room.
/// </summary>
public sealed partial class MobileDiveLogPanels : UserControl
{
    private const double LeastWidthForColumns = 720;

    private readonly Func<StatisticsPanel> _makeStatistics;
    private readonly Frame _details;
    private Face? _open;

    /// <summary>The diver has opened the dive, and not closed it.</summary>
    private bool _isDiveOpen;

    /// <param name="makeStatistics">Runs when the diver first wants to see them.</param>
    public MobileDiveLogPanels(Func<StatisticsPanel> makeStatistics)
    {
        InitializeComponent();
        _makeStatistics = makeStatistics;
        (DiveFeedView, DiveStatsView) = (new Face(this), new Face(this));
        FrameInstantiator.TryLoad<MobileDiveDetailsWindow>("FAB_Frame_Mobile_Root_DiveDetails", out var frame, out var details, PlaceOfDetails);
        (_details, Details) = (frame!, details!);
        _details.OnHide += () =>
        {
            _isDiveOpen = false;
            Arrange();
            Feed?.ReturnToSelected();
        };
    }

    /// <summary>The dives or the statistics have been opened or closed.</summary>
    public event Action? Changed;

    public IMenuView DiveFeedView { get; }

    public IMenuView DiveStatsView { get; }

    public MobileDiveDetailsWindow Details { get; }

    /// <summary>Dives and details stand side by side.</summary>
    public bool HasColumns
    {
        get;
        private set
        {
            if (field == value) return;
            field = value;
            Arrange();
        }
    }

    public bool IsOpen => _open is not null;

    /// <summary>None while the desktop's layout has the dive list.</summary>
    public DesktopDiveList? Feed
    {
        get => PlaceOfFeed.Child as DesktopDiveList;
        set
        {
            PlaceOfFeed.Child?.IsVisible = true;
            PlaceOfFeed.Child = value;
            Arrange();
        }
    }

    public void OpenDetails()
    {
        _isDiveOpen = true;
        Arrange();
    }

    /// <summary>Closes the details, unless they stand beside the dives.</summary>
    public void CloseDetails()
    {
        _isDiveOpen = false;
        Arrange();
    }

    /// <param name="screen">The size of the phone's whole screen.</param>
    public void Fit(Size screen) => HasColumns = screen.Width > screen.Height && screen.Width >= LeastWidthForColumns;

    private void Arrange()
    {
        var isFeed = _open == DiveFeedView;
        Columns.IsVisible = isFeed;
        if (_open == DiveStatsView) PlaceOfStatistics.Child ??= _makeStatistics();
        // Hidden statistics don't follow the selected dives.
        PlaceOfStatistics.Child?.IsVisible = _open == DiveStatsView;
        Grid.SetColumnSpan(PlaceOfFeed, HasColumns ? 1 : 2);
        Grid.SetColumnSpan(PlaceOfDetails, HasColumns ? 1 : 2);
        Grid.SetColumn(PlaceOfDetails, HasColumns ? 1 : 0);
        _details.EscapeClosesFrame = !HasColumns;
        _details.EnableBackButtons(!HasColumns, !HasColumns);
        var showsDetails = isFeed && (HasColumns || _isDiveOpen);
        if (showsDetails && !_details.IsVisible()) OpenFrame();
        if (!showsDetails) _details.Close();
        // The list is hidden last, when the details have noted that it had the keyboard: they give it back when they close.
        Feed?.IsVisible = isFeed && (HasColumns || !showsDetails);
    }

    /// <summary>Opens the details. Beside the dives, they leave the keyboard where it is.</summary>
    private void OpenFrame()
    {
        var focused = TopLevel.GetTopLevel(this)?.FocusManager?.GetFocusedElement();
        _details.Open();
        if (HasColumns && focused is not null) Dispatcher.UIThread.Post(() => focused.Focus(), DispatcherPriority.Input);
    }

    private void Show(Face? face)
    {
        _open = face;
        _isDiveOpen &= face == DiveFeedView;
        Arrange();
        Changed.Raise();
    }

    private sealed class Face(MobileDiveLogPanels panels) : IMenuView
    {
        public void Open() => panels.Show(this);

        public void Close()
        {
            if (IsOpen()) panels.Show(null);
        }

        public bool IsOpen() => panels._open == this;
    }
}
