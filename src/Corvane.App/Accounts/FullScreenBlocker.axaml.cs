using Avalonia.Controls;
using Avalonia.Input;

namespace Corvane.App.Accounts;

/// <summary>Fills the window while no account is open. The pages about accounts lie in its middle then.</summary>
public sealed partial class FullScreenBlocker : Panel, IFramePlace
{
    public FullScreenBlocker() => InitializeComponent();

    public void Follow(FrameController frames) => Pages.Follow(frames);

    public void Add(IFrameDisplay display) => Pages.Add(display);

    protected override void OnKeyDown(KeyEventArgs e)
    {
        base.OnKeyDown(e);
        if (e is { Key: Key.Escape, Handled: false }) e.Handled = Pages.GoBack();
    }
}
