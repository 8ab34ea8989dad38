using System.Globalization;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Shapes;
using Avalonia.Layout;
using Avalonia.Media;
using Avalonia.Media.Imaging;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>
/// The round picture of an account; without one, the first letter or sign of its name. An account that only keeps a damaged log book
/// has a warning in its place. With a cloud, a dot tells whether the account is online.
/// </summary>
public sealed class AccountPicture : Panel
{
    private readonly Ellipse _surface = new();
    private readonly Ellipse _status = new() { HorizontalAlignment = HorizontalAlignment.Right, VerticalAlignment = VerticalAlignment.Bottom, StrokeThickness = 2 };
    private readonly TextBlock _letter = new() { HorizontalAlignment = HorizontalAlignment.Center, VerticalAlignment = VerticalAlignment.Center };

    public AccountPicture()
    {
        _status[!Shape.StrokeProperty] = this.GetResourceObservable("HeaderBrush").ToBinding();
        Children.AddRange([_surface, _letter, _status]);
    }

    public double Size
    {
        set
        {
            Width = Height = value;
            _letter.FontSize = value * 0.45;
            _status.Width = _status.Height = Math.Max(9, value * 0.3);
        }
    }

    public void Show(UserAccount account)
    {
        var isCorrupt = account.Config.IsCorruptAccount;
        var picture = isCorrupt ? null : Load(account.Config);
        _letter.Text = picture is not null ? "" : isCorrupt ? "!" : account.Config.DisplayName?.Trim() is { Length: > 0 } name ? StringInfo.GetNextTextElement(name).ToUpperInvariant() : "?";
        _letter[!TextBlock.ForegroundProperty] = this.GetResourceObservable(isCorrupt ? "ErrorBrush" : "TextBrush").ToBinding();
        if (picture is null) _surface[!Shape.FillProperty] = this.GetResourceObservable(isCorrupt ? "FieldBrush" : "DeepAccentBrush").ToBinding();
        else _surface.Fill = new ImageBrush(picture) { Stretch = Stretch.UniformToFill };
        _status.IsVisible = AccountCloud.IsInstalled && account.IsCloudAccount;
        _status[!Shape.FillProperty] = this.GetResourceObservable(GetBrush(account.GetStatus())).ToBinding();
    }

    private static string GetBrush(AccountStatus status) => status switch
    {
        AccountStatus.CloudOnline => "AccentBrush",
        AccountStatus.CloudOnlineAutoSyncOff => "TextBrush",
        AccountStatus.NoInternet => "ErrorBrush",
        _ => "MarkBrush",
    };

    /// <summary>Answers none if the account has no picture, or one that cannot be read.</summary>
    private static Bitmap? Load(UserAccountConfigModel account)
    {
        try
        {
            if (account.IconBytes is not { } bytes) return null;
            using var stream = new MemoryStream(bytes);
            return new Bitmap(stream);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The picture of {account.AccountName} cannot be shown: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return null;
        }
    }
}
