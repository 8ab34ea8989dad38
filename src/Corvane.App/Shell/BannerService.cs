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

    /// <param name="title">A term or a text.</param>
    /// <param name="onBannerClicked">What the message asks for. The banner goes with the click.</param>
    /// <param name="durationSeconds">0 leaves the banner until somebody clicks it.</param>
    public async void Show(string title, Action onBannerClicked, float durationSeconds)
    {
        _banner ??= Make();
        (_title, _onBannerClicked) = (title, onBannerClicked);
        // One frame in its hidden state, so that it grows into view the first time, too.
        await MachinePorts.MainLoop.NextFrame();
        // It may have been taken back.
        if (_title != title) return;
        _banner.Show(title);
        var turn = ++_shown;
        if (durationSeconds <= 0) return;
        await MachinePorts.MainLoop.Delay(TimeSpan.FromSeconds(durationSeconds));
        if (turn == _shown) _banner.Hide();
    }

    /// <summary>Takes a message back that no longer holds. Another one stays.</summary>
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
