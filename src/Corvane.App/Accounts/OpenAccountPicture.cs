using Avalonia;
using Avalonia.Controls;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>The picture of the open account in the header.</summary>
public sealed class OpenAccountPicture : Decorator
{
    private readonly AccountPicture _picture = new() { Size = 26 };
    private readonly ProfileController _profileController;

    public OpenAccountPicture(ProfileController profileController)
    {
        _profileController = profileController;
        Child = _picture;
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _profileController.SessionChanged += Follow;
        ProfileController.OnProfileSwitch += Follow;
        InternetVerifier.OnAvailabilityChange += FollowNetwork;
        Show();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        _profileController.SessionChanged -= Follow;
        ProfileController.OnProfileSwitch -= Follow;
        InternetVerifier.OnAvailabilityChange -= FollowNetwork;
    }

    private void Follow(AccountSession? session) => Show();

    private void Follow(object? sender, ProfileSwitchEvent change) => Show();

    private void FollowNetwork(bool isThere) => Show();

    /// <summary>While accounts are being switched none is open, and the former picture stays.</summary>
    private void Show()
    {
        if (_profileController.Session?.Account is { } account) _picture.Show(account);
    }
}
