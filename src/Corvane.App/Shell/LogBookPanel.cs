using Avalonia;
using Avalonia.Controls;

namespace Corvane.App.Shell;

/// <summary>A part of the log book that the diver can put elsewhere on the screen. It stays the same wherever it stands, with all that is typed or chosen in it.</summary>
public sealed class LogBookPanel : Decorator
{
    public static readonly StyledProperty<string?> TitleProperty = AvaloniaProperty.Register<LogBookPanel, string?>(nameof(Title));

    /// <summary>What layout files call it.</summary>
    public string Key { get; set; } = "";

    /// <summary>Its name for the diver.</summary>
    public string? Title
    {
        get => GetValue(TitleProperty);
        set => SetValue(TitleProperty, value);
    }
}
