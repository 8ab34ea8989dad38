using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Material.Icons;
using Material.Icons.Avalonia;

namespace Corvane.App.Widgets;

/// <summary>Shows whatever stands for an icon: the name of a glyph, a picture or a control. Without one it takes no room.</summary>
public sealed class IconView : Decorator
{
    public static readonly StyledProperty<object?> IconProperty = AvaloniaProperty.Register<IconView, object?>(nameof(Icon));

    public object? Icon
    {
        get => GetValue(IconProperty);
        set => SetValue(IconProperty, value);
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property != IconProperty) return;
        // A control can have one parent only, and a row that is made anew shows the same control again.
        if (Icon is Control { Parent: IconView former }) former.Icon = null;
        Child = Icon switch
        {
            MaterialIconKind kind => new MaterialIcon { Kind = kind },
            string name when Glyph.Find(name) is { } kind => new MaterialIcon { Kind = kind },
            IImage picture => new Image { Source = picture, MaxHeight = 40, MaxWidth = 40 },
            Control control => control,
            _ => null,
        };
        IsVisible = Child is not null;
    }
}
