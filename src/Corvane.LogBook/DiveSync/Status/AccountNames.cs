using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

/// <summary>Has the diver bear the same name on all installations. Lives on the main thread.</summary>
internal sealed class AccountNames : IDisposable
{
    private readonly ProfileController _profileController;
    private readonly AppSyncServiceSync _records;

    /// <summary>The name last sent, so that a cloud that keeps none is not sent it again and again.</summary>
    private (AccountSession Session, string Name)? _told;

    public AccountNames(ProfileController profileController, AppSyncServiceSync records)
    {
        (_profileController, _records) = (profileController, records);
        ProfileController.OnProfileSwitch += SendChange;
        records.onUserStatusUpdate += DisplayNameCheckAndUpdate;
    }

    public void Dispose()
    {
        ProfileController.OnProfileSwitch -= SendChange;
        _records.onUserStatusUpdate -= DisplayNameCheckAndUpdate;
    }

    private void SendChange(object? sender, ProfileSwitchEvent change)
    {
        if (_profileController.Session is { Account: { IsCloudLoggedInAndValid: true, Config.IsDisplayNameUnsent: true } } session) _ = UpdateDisplayName(session);
    }

    private void DisplayNameCheckAndUpdate(ResponseDto<UserStatusModel> answer) => EventProcessor.instance.QueueEvent(() =>
    {
        if (_profileController.Session is not { Account: var account } session || answer.data is not { } status || status.id != account.Config.IdentityId) return;
        var (here, there) = (account.Config.DisplayName ?? "", status.DisplayName ?? "");
        if (here == there) return;
        // A name that was changed without a network must not give way to the one that it replaces.
        if (there.Length == 0 || account.Config.IsDisplayNameUnsent)
        {
            if (_told != (session, here)) _ = UpdateDisplayName(session);
            return;
        }

        account.Config.DisplayName = there;
        _profileController.UpdateUserAccount(account);
    });

    private async Task UpdateDisplayName(AccountSession session)
    {
        var config = session.Account.Config;
        if (config.DisplayName is not { Length: > 0 } name) return;
        _told = (session, name);
        try
        {
            if (await _records.UpdateDisplayName(session.Account, name, session.Cancellation) is null) _told = null;
            else if (config.DisplayName == name) config.IsDisplayNameUnsent = false;
        }
        catch (OperationCanceledException)
        {
            // It is sent when the account is opened again.
        }
    }
}
