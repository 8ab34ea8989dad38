using Avalonia.Controls;
using Corvane.App.Widgets;

namespace Corvane.App.Shell;

/// <summary>The one banner below the header. A new message takes the place of the last.</summary>
public sealed class BannerService(Panel place)
{
    private Banner? _banner;
    private Action? _onBannerClicked;
    private string? _title;
    private int _shown;

    /// <param name="title">Key of the message in the text catalogue, or the message itself.</param>
    /// <param name="onBannerClicked">Runs when the diver clicks the banner, which disappears then.</param>
    /// <param name="durationSeconds">0 leaves the banner until somebody clicks it.</param>
    public async void Show(string title, Action onBannerClicked, float durationSeconds)
    {
        _banner ??= Make();
        (_title, _onBannerClicked) = (title, onBannerClicked);
        // A new banner must be hidden for one frame, or it would not grow into view the first time.
        await MachinePorts.MainLoop.NextFrame();
        // The message may have been taken back or replaced meanwhile.
        if (_title != title) return;
        _banner.Show(title);
        var turn = ++_shown;
        if (durationSeconds <= 0) return;
        await MachinePorts.MainLoop.Delay(TimeSpan.FromSeconds(durationSeconds));
        if (turn == _shown) _banner.Hide();
    }

    /// <summary>Hides the banner if it still shows this message.</summary>
    public void Hide(string title)
    {
        if (_title != title) return;
        _title = null;
        _shown++;
        _banner?.Hide();
    }

    private Banner Make()
    {
        var banner = new Banner();
        banner.OnBannerClicked += () =>
        {
            banner.Hide();
            _onBannerClicked.Raise();
        };
        place.Children.Add(banner);
        return banner;
    }
}
