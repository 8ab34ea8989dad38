using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;

namespace Corvane.App.Phone;

/// <summary>
/// The bar of tabs at the bottom of the phone's layout. One tab is always open: the bar follows when a tab's view is opened
/// from elsewhere, and returns to the dives when the open view closes.
/// </summary>
public sealed partial class HomeNavigationController : UserControl
{
    /// <summary>What the time on each tab counts as in the usage statistics.</summary>
    private static readonly TrackableWindows[] Windows =
        [TrackableWindows.DiveList, TrackableWindows.Stats, TrackableWindows.ConnectPanel, TrackableWindows.Profile, TrackableWindows.More];

    private readonly IReadOnlyList<IMenuView> _panels;
    private readonly FrameController _frames;
    private bool _isChanging;

    /// <param name="panels">The views of the tabs: dives, statistics, dive computers, account, more.</param>
    public HomeNavigationController(IReadOnlyList<IMenuView> panels, FrameController frames)
    {
        (_panels, _frames) = (panels, frames);
        InitializeComponent();
        foreach (var (index, button) in Buttons.Index())
        {
            button.Click += (_, _) =>
            {
                OpenPanelIndex(index);
                // A press on the open tab must not turn it off.
                ShowActive();
            };
        }
    }

    public int ActivePanelIndex { get; private set; }

    private IEnumerable<ToggleButton> Buttons => NavigationWidgets.Children.Cast<ToggleButton>();

    /// <summary>Adds a picture or icon to the account's tab.</summary>
    public void AddToAccount(Control sign)
    {
        (sign.Focusable, sign.MinHeight) = (false, 0);
        AccountSigns.Children.Add(sign);
    }

    public void OpenPanelIndex(int index)
    {
        if (!_panels[index].IsOpen()) Show(index);
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _frames.OnFrameOpened += Follow;
        _frames.OnFrameClosed += Follow;
        Follow();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        _frames.OnFrameOpened -= Follow;
        _frames.OnFrameClosed -= Follow;
    }

    private void Follow(Frame? changed = null)
    {
        if (_isChanging) return;
        var opened = Enumerable.Range(0, _panels.Count).Where(index => index != ActivePanelIndex && _panels[index].IsOpen()).ToList();
        if (opened.Count > 0) Show(opened[^1]);
        else if (!_panels[ActivePanelIndex].IsOpen()) Show(0);
    }

    private void Show(int index)
    {
        _isChanging = true;
        ActivePanelIndex = index;
        foreach (var panel in _panels.Where((_, other) => other != index)) panel.Close();
        if (!_panels[index].IsOpen()) _panels[index].Open();
        _isChanging = false;
        ShowActive();
        MachinePorts.Usage.TrackActiveWindow(Windows[index]);
    }

    private void ShowActive()
    {
        foreach (var (index, button) in Buttons.Index()) button.IsChecked = index == ActivePanelIndex;
    }
}
