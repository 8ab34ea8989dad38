using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;

namespace Corvane.App.Dialogs;

/// <summary>Tells in a field how many letters it has and how many it can take.</summary>
internal static class LetterCount
{
    public static void Limit(TextBox field, int longest)
    {
        var count = new TextBlock { Classes = { "quiet", "small" }, Margin = new Thickness(8, 0), VerticalAlignment = VerticalAlignment.Center };
        (field.MaxLength, field.InnerRightContent) = (longest, count);
        field.TextChanged += (_, _) => Show();
        Show();

        void Show() => count.Text = $"{field.Text?.Length ?? 0}/{longest}";
    }
}
