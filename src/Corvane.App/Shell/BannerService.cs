using Avalonia.Controls;
using Corvane.App.Widgets;

namespace Corvane.App.Shell;

/// <summary>The one banner below the header. It shows the newest message, and when that goes, the one before it again.</summary>
public sealed class BannerService(Panel place)
{
    private readonly List<(string Title, Action OnClicked)> _messages = [];
    private Banner? _banner;

    /// <param name="title">Key of the message in the text catalogue, or the message itself.</param>
    /// <param name="onBannerClicked">Runs when the diver clicks the message, which disappears then.</param>
    /// <param name="durationSeconds">0 leaves the message until somebody clicks it.</param>
    public async void Show(string title, Action onBannerClicked, float durationSeconds)
    {
        _banner ??= Make();
        _messages.RemoveAll(message => message.Title == title);
        _messages.Add((title, onBannerClicked));
        // A new banner must be hidden for one frame, or it would not grow into view the first time.
        await MachinePorts.MainLoop.NextFrame();
        ShowNewest();
        if (durationSeconds <= 0) return;
        await MachinePorts.MainLoop.Delay(TimeSpan.FromSeconds(durationSeconds));
        Hide(title);
    }

    /// <summary>Takes the message back, if it is still there.</summary>
    public void Hide(string title)
    {
        _messages.RemoveAll(message => message.Title == title);
        ShowNewest();
    }

    private void ShowNewest()
    {
        if (_messages is [.., var newest]) _banner!.Show(newest.Title);
        else _banner?.Hide();
    }

    private Banner Make()
    {
        var banner = new Banner();
        banner.OnBannerClicked += () =>
        {
            // Once hidden, it may still have the keyboard.
            if (_messages is not [.., var (title, onClicked)]) return;
            Hide(title);
            onClicked.Raise();
        };
        place.Children.Add(banner);
        return banner;
    }
}
