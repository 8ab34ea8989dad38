/*
 * Writes its Text anew whenever DateTime or the settings change, and listens to the settings only
 * while it is in a window.
 */
using Avalonia;
using Avalonia.Controls;

namespace Corvane.App.Widgets;

/// <summary>A date with its time, or the time alone, in the formats that the diver chose.</summary>
public sealed class DateTimeWidget : TextBlock
{
    public static readonly StyledProperty<DateTime?> DateTimeProperty = AvaloniaProperty.Register<DateTimeWidget, DateTime?>(nameof(DateTime));

    protected override Type StyleKeyOverride => typeof(TextBlock);

    public DateTime? DateTime
    {
        get => GetValue(DateTimeProperty);
        set => SetValue(DateTimeProperty, value);
    }

    public bool ShowsDate { get; init; } = true;

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        Settings.SettingsChanged += Show;
        // The settings may have changed while the widget was detached and not listening.
        Show();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        // The event would otherwise keep a removed widget alive and updating.
        Settings.SettingsChanged -= Show;
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == DateTimeProperty) Show();
    }

    /// <summary>
    /// Without a time the text is empty. ShowsDate needs no refresh of its own, since it can be set
    /// only during initialisation.
    /// </summary>
    private void Show() => Text = DateTime is not { } time ? ""
        : ShowsDate ? UnitFormatter.FormatDateTimeString(time, Settings.TimeFormat, Settings.DateFormat)
        : UnitFormatter.FormatTime(time, Settings.TimeFormat);
}
