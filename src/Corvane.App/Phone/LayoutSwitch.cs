using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Corvane.App.Keyboard;
using Corvane.App.Shell;
using Corvane.App.Start;
using Corvane.LogBook.DiveSync;

namespace Corvane.App.Phone;

/// <summary>
/// Moves the log book between the desktop's layout and the phone's when the window changes from one to the other. Whatever the
/// diver has open, chosen or half typed goes along, and the desktop's panels keep their arrangement.
/// </summary>
public sealed class LayoutSwitch
{
    private readonly MainWindow _window;
    private readonly ToggleButton _statistics;
    private readonly IMenuView _accounts;
    private readonly Func<MobilePlatformUiController> _makePhone;

    /// <summary>None before the window first has the phone's layout.</summary>
    private MobilePlatformUiController? _phone;
    private LogBookParts? _parts;
    private SyncStatus? _sync;
    private bool _hadStatistics;

    /// <param name="statistics">The button in the desktop's header that shows the statistics.</param>
    /// <param name="accounts">The page with all accounts.</param>
    /// <param name="makePhone">Runs when the window first has the phone's layout.</param>
    public LayoutSwitch(MainWindow window, ToggleButton statistics, IMenuView accounts, Func<MobilePlatformUiController> makePhone)
    {
        (_window, _statistics, _accounts, _makePhone) = (window, statistics, accounts, makePhone);
        window.LayoutChanged += Follow;
        if (window.HasPhoneLayout) Follow();
    }

    /// <summary>Puts the newly made parts of the log book into the present layout, and answers the control that shows them.</summary>
    public Control Place(LogBookParts parts)
    {
        _parts = parts;
        parts.Table.StatisticsAsked += () =>
        {
            if (_window.HasPhoneLayout) _phone!.OpenStatistics();
            else _statistics.IsChecked = true;
        };
        return _window.HasPhoneLayout ? _phone!.Take(parts) : parts;
    }

    public void OpenAccounts()
    {
        if (_window.HasPhoneLayout) _phone!.OpenAccounts();
        else _window.Header.OpenMenuView(_accounts);
    }

    public void ShowSync(SyncStatus sync)
    {
        _sync = sync;
        _phone?.ShowSync(sync);
    }

    private void Follow()
    {
        var before = new InputBefore(_window);
        // The map may stand in place of the details, and counts as them.
        var isAtDetails = _parts is not null && before.IsWithin(_parts.PlaceOfDetails);
        var isAtDives = _parts is not null && before.IsWithin(_parts.PlaceOfTable);
        _window.Header.CloseMenu();
        _window.LogBook.PlaceOfParts.Child = null;
        if (_window.HasPhoneLayout) ShowPhone(isAtDetails, isAtDives);
        else ShowDesktop();
        before.Uncover();
        before.Return();
    }

    /// <summary>A phone has room for one thing at a time. What the diver is at stays in view.</summary>
    private void ShowPhone(bool isAtDetails, bool isAtDives)
    {
        (_hadStatistics, _statistics.IsChecked) = (_statistics.IsChecked == true, false);
        if (_phone is null)
        {
            _phone = _makePhone();
            if (_sync is not null) _phone.ShowSync(_sync);
        }

        _phone.Show();
        if (_parts is null) return;
        _window.LogBook.PlaceOfParts.Child = _phone.Take(_parts);
        if (isAtDetails) _phone.OpenDetails();
        else if (isAtDives) _phone.OpenDives();
    }

    private void ShowDesktop()
    {
        _phone!.Hide();
        if (_parts is null) return;
        _phone.GiveBack(_parts);
        _window.LogBook.PlaceOfParts.Child = _parts;
        _parts.Details.Location.Swapper!.Place = _parts.PlaceOfDetails;
        _statistics.IsChecked = _hadStatistics;
    }
}
