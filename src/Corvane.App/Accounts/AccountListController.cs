using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Templates;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>A list from which the diver chooses an account. When it is long, a box above it finds accounts by name and address.</summary>
public class AccountListController : UserControl
{
    protected const int ShowFilterAfterCount = 5;

    private readonly ScrollerFilter _scroller = new() { Margin = new Thickness(4, 0, 4, 8) };
    private UserAccount[] _accounts = [];

    public AccountListController()
    {
        Content = _scroller;
        // When a row leaves the list, the template is asked once more, without an account.
        _scroller.ItemTemplate = new FuncDataTemplate<UserAccount?>((account, _) => account is null ? null : new AccountRow(account, account.Username == UserAccounts.ActiveProfileName));
        _scroller.FilterFunction = text => [.. _accounts.Where(account => account.Matches(text))];
        _scroller.Picked += account => OnUserSelected.Raise((UserAccount)account);
    }

    public event Action<UserAccount>? OnUserSelected;

    protected bool ShowsFilter
    {
        set => _scroller.ShowsFilter = value;
    }

    public void SetProfileData(IEnumerable<UserAccount> accounts)
    {
        _accounts = UserAccounts.InOrder(accounts);
        _scroller.Items = _accounts;
        ShowsFilter = _accounts.Length > ShowFilterAfterCount;
    }
}
