/*
 * Fills a SelectViewLabelValue with the name, picture and dive counts of one account. The
 * constructor shows the row at once with an empty count and starts CountDives, which later
 * replaces the row by a copy with the finished text.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;
using Material.Icons;

namespace Corvane.App.Accounts;

/// <summary>One account in a list. The number of its dives appears a little later, since they are counted in the account's file.</summary>
public sealed class AccountRow : ContentControl
{
    private readonly SelectViewLabelValue _view = new();

    public AccountRow(UserAccount account, bool isOpen)
    {
        Content = _view;
        var picture = new AccountPicture { Size = 32 };
        picture.Show(account);
        _view.Row = new SelectViewContent
        {
            Label = DisplayText.EscapeName(account.Config.DisplayName ?? account.Username),
            Value = Describe(account, dives: ""),
            Icon = picture,
            SubIcon = account.IsCloudAccount ? MaterialIconKind.CloudOutline : MaterialIconKind.Laptop,
            RightIconColour = FindBrush("QuietTextBrush"),
            TextColour = isOpen ? FindBrush("AccentBrush") : null,
        };
        // Not awaited, since a constructor cannot wait. An exception in the count stays in the
        // dropped task, and the row keeps its empty number.
        _ = CountDives(account);
    }

    /// <summary>
    /// Lets the control take the theme of ContentControl. Avalonia would otherwise look for one
    /// made for AccountRow.
    /// </summary>
    protected override Type StyleKeyOverride => typeof(ContentControl);

    private static string Describe(UserAccount account, string dives)
    {
        var local = $"{LocalizeHelper.Get("dive_stats/total_dives")}: {dives}";
        return AccountCloud.IsInstalled && account.IsCloudAccount
            ? $"{local}\n{LocalizeHelper.Get("profile/cloud_dive_logs")}: {account.Config.KnownRemoteDiveCount}"
            : local;
    }

    private static IBrush? FindBrush(string name) => Application.Current!.FindResource(name) as IBrush;

    private async Task CountDives(UserAccount account)
    {
        // Counting runs on a pool thread, so the list stays responsive meanwhile.
        var dives = await Task.Run(() => UserAccountFunctions.DescribeLocalDives(account));
        _view.Row = _view.Row! with { Value = Describe(account, dives) };
    }
}
