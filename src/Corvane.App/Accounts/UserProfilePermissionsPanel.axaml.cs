using Avalonia.Controls;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>The page with the diver's consents for an account in the cloud. A change takes effect at once.</summary>
public sealed partial class UserProfilePermissionsPanel : StackPanel
{
    public UserProfilePermissionsPanel() => InitializeComponent();

    public void Init(UserAccount account)
    {
        var consents = new AccountConsents(account.Config);
        Analytics.IsChecked = consents.AllowsAnalytics;
        Analytics.OnValueChanged += isOn => consents.AllowsAnalytics = isOn;
        AveloPermissions.IsChecked = consents.AllowsAvelo;
        AveloPermissions.OnValueChanged += isOn => consents.AllowsAvelo = isOn;
    }
}
