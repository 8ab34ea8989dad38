using Avalonia.Controls;
using Avalonia.Controls.Metadata;

namespace Corvane.App.Widgets;

/// <summary>A message across the screen that grows into view. A click on it does what the message asks for.</summary>
[PseudoClasses(":shown")]
public sealed class Banner : Button
{
    public event Action? OnBannerClicked;

    public void Show(string title)
    {
        this[!ContentProperty] = Term.Binding(title);
        PseudoClasses.Set(":shown", true);
    }

    public void Hide() => PseudoClasses.Set(":shown", false);

    protected override void OnClick()
    {
        base.OnClick();
        OnBannerClicked.Raise();
    }
}
