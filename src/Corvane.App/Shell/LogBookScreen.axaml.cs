using Avalonia;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Start;
using Corvane.LogBook.Store;

namespace Corvane.App.Shell;

/// <summary>Shows the panels of the log book, or an invitation to fetch dives while it has none.</summary>
public sealed partial class LogBookScreen : UserControl
{
    private LogBookRooms? _rooms;
    private Func<Control>? _makeParts;

    public LogBookScreen() => InitializeComponent();

    public void Initialize(LogBookRooms rooms, Action openDiveComputers, Action openAccounts, Func<Control> makeParts)
    {
        (_rooms, _makeParts) = (rooms, makeParts);
        rooms.LocalCache.Invalidated += FollowDives;
        rooms.LocalCache.OnLoadingProgressUpdate += FollowLoading;
        rooms.Profile.SessionChanged += AwaitDives;
        DiveComputers.Click += (_, _) => openDiveComputers();
        Import.Click += (_, _) => _ = rooms.Files.BrowseForFiles();
        Accounts.Click += (_, _) => openAccounts();
        CopyDives.Click += (_, _) => _ = rooms.Files.ImportLocalAccountFrom(rooms.Profile.Session!.Account);
    }

    /// <summary>Renews the tip after a sync: if that has brought no dives, the tip names other accounts that have some.</summary>
    public void FollowSync()
    {
        if (Invitation.IsVisible) ShowTip();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        if (_rooms is null) return;
        _rooms.LocalCache.Invalidated -= FollowDives;
        _rooms.LocalCache.OnLoadingProgressUpdate -= FollowLoading;
        _rooms.Profile.SessionChanged -= AwaitDives;
    }

    /// <summary>Hides the invitation while another log book is opened: whether that has dives is known only later.</summary>
    private void AwaitDives(AccountSession? session) => Invitation.IsVisible &= session is null;

    private void FollowLoading(int done, int total) => ShowParts(total > 0);

    /// <summary>During a load the cache is empty; that doesn't mean that there are no dives.</summary>
    private void FollowDives(object? sender, InvalidateEvent e)
    {
        if (!_rooms!.LocalCache.IsLoading) ShowParts(_rooms.LocalCache.GetDiveLogList().Count > 0);
    }

    private void ShowTip()
    {
        var open = _rooms!.Profile.Session?.Account;
        UserAccount[] others = [.. _rooms.Profile.UserAccounts.SoundAccounts.Where(account => account != open)];
        (Accounts.IsVisible, CopyDives.IsVisible) = (others.Length > 0, false);
        Tip[!TextBlock.TextProperty] = Accounts.IsVisible && open?.IsCloudAccount == false
            ? Term.Binding("dive_list/try_other_account")
            : Term.Binding(() => LocalizeHelper.Format("dive_list/f_press_0_for_dives", LocalizeHelper.Get("menu/connect")));
        // Until its first sync a cloud account may still get dives of its own.
        if (open is { IsCloudAccount: false } or { LastSynced: not null }) _ = TellOfDivesIn(others, open);
    }

    /// <summary>Names the other accounts that have dives, so that nobody who opens a new one thinks that they are gone.</summary>
    private async Task TellOfDivesIn(UserAccount[] others, UserAccount open)
    {
        var places = await Task.Run(() => UserAccounts.InOrder(others).Select(account => (account, Dives: UserAccountFunctions.GetLocalDiveCount(account)))
            .Where(place => place.Dives > 0).Select(place => $"{DisplayText.OneLine(place.account.Config.DisplayName ?? place.account.Username)} ({place.Dives})").ToArray());
        if (places.Length == 0 || _rooms!.Profile.Session?.Account != open) return;
        CopyDives.IsVisible = true;
        Tip[!TextBlock.TextProperty] = Term.Binding(() => LocalizeHelper.Format("dive_list/f_dives_in_other_accounts_0", string.Join(", ", places)));
    }

    private void ShowParts(bool hasDives)
    {
        (PlaceOfParts.IsVisible, Invitation.IsVisible) = (hasDives, !hasDives);
        if (!hasDives) ShowTip();
        // The panels take the longest to make, so the window is shown first. It may be closed before they are made.
        if (hasDives && PlaceOfParts.Child is null)
        {
            MachinePorts.MainLoop.Post(() =>
            {
                if (this.IsAttachedToVisualTree()) PlaceOfParts.Child ??= _makeParts!();
            });
        }
    }
}
