using Avalonia;
using Avalonia.Controls;

namespace Corvane.App.Shell;

/// <summary>
/// A part of the log book that the diver can put elsewhere on the screen. All that is typed or chosen in it moves along.
/// </summary>
public sealed class LogBookPanel : Decorator
{
    public static readonly StyledProperty<string?> TitleProperty = AvaloniaProperty.Register<LogBookPanel, string?>(nameof(Title));

    /// <summary>The panel's name in layout files.</summary>
    public string Key { get; set; } = "";

    /// <summary>The panel's name as the diver sees it.</summary>
    public string? Title
    {
        get => GetValue(TitleProperty);
        set => SetValue(TitleProperty, value);
    }
}
