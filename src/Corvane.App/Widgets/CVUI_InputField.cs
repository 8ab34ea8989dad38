using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Metadata;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Corvane.App.Widgets;

/// <summary>
/// A field with its label above and, if its text is wrong, the reason below. Screen readers call the field by its label.
/// </summary>
[PseudoClasses(":invalid")]
public class CVUI_InputField : HeaderedContentControl
{
    public static readonly StyledProperty<string> ValidationTextProperty = AvaloniaProperty.Register<CVUI_InputField, string>(nameof(ValidationText), "");

    private string? _textBefore;

    public CVUI_InputField()
    {
        AddHandler(GotFocusEvent, (_, e) => _textBefore = (e.Source as TextBox)?.Text);
        AddHandler(LostFocusEvent, (_, e) => EndEdit(e.Source as TextBox));
        AddHandler(KeyDownEvent, (_, e) =>
        {
            if (e is { Key: Key.Enter, Source: TextBox { AcceptsReturn: false } field }) EndEdit(field);
        }, handledEventsToo: true);
    }

    /// <summary>The diver changed the text, and left the field or pressed Enter.</summary>
    public event Action<string>? Edited;

    public string ValidationText
    {
        get => GetValue(ValidationTextProperty);
        set => SetValue(ValidationTextProperty, value);
    }

    /// <summary>Shows a text that may have changed elsewhere. What the diver is typing stays, and undo leads to the other one.</summary>
    public void Fill(string text)
    {
        var field = (TextBox)Content!;
        field.Fill(text, field.IsFocused && field.Text != _textBefore ? field.Text ?? "" : text);
        _textBefore = text;
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == ValidationTextProperty) PseudoClasses.Set(":invalid", !string.IsNullOrEmpty(ValidationText));
        if (change.Property == ContentProperty && Content is Control field) field[!AutomationProperties.NameProperty] = this[!HeaderProperty];
    }

    private void EndEdit(TextBox? field)
    {
        if (field is null || (field.Text ?? "") == (_textBefore ?? "")) return;
        _textBefore = field.Text;
        Edited.Raise(field.Text ?? "");
    }
}
