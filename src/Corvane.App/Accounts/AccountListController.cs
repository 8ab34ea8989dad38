using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Templates;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>A list of accounts to choose one. When it is long, a box above it finds them by name and address.</summary>
public class AccountListController : UserControl
{
    protected const int ShowFilterAfterCount = 5;

    private readonly ScrollerFilter _scroller = new() { Margin = new Thickness(4, 0, 4, 8) };
    private UserAccount[] _accounts = [];

    public AccountListController()
    {
        Content = _scroller;
        // A row that leaves the list is filled with nothing once more.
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
