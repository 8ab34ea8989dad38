using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Metadata;
using Avalonia.Controls.Primitives;

namespace Corvane.App.Widgets;

/// <summary>
/// A value under its label; with the class "row" beside it, with "figure" in large digits. Both texts may hold colours, and the label may
/// be a term. A value is none, for it may come from anybody. Without one nothing is shown, unless <see cref="ShowsWhenEmpty"/>.
/// </summary>
[PseudoClasses(":empty")]
public sealed class LabelValueWidget : TemplatedControl
{
    public static readonly StyledProperty<string> LabelProperty = AvaloniaProperty.Register<LabelValueWidget, string>(nameof(Label), "");
    public static readonly StyledProperty<string> ValueProperty = AvaloniaProperty.Register<LabelValueWidget, string>(nameof(Value), "");
    public static readonly StyledProperty<bool> ShowsWhenEmptyProperty = AvaloniaProperty.Register<LabelValueWidget, bool>(nameof(ShowsWhenEmpty));

    private TextBlock? _label;
    private TextBlock? _value;

    public LabelValueWidget() => Show();

    public string Label
    {
        get => GetValue(LabelProperty);
        set => SetValue(LabelProperty, value);
    }

    public string Value
    {
        get => GetValue(ValueProperty);
        set => SetValue(ValueProperty, value);
    }

    public bool ShowsWhenEmpty
    {
        get => GetValue(ShowsWhenEmptyProperty);
        set => SetValue(ShowsWhenEmptyProperty, value);
    }

    protected override void OnApplyTemplate(TemplateAppliedEventArgs e)
    {
        base.OnApplyTemplate(e);
        _label = e.NameScope.Get<TextBlock>("PART_Label");
        _value = e.NameScope.Get<TextBlock>("PART_Value");
        Show();
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == LabelProperty || change.Property == ValueProperty || change.Property == ShowsWhenEmptyProperty) Show();
    }

    private void Show()
    {
        _label?.Bind(RichText.TextProperty, Term.Binding(Label));
        if (_value is not null) RichText.SetText(_value, Value);
        PseudoClasses.Set(":empty", string.IsNullOrEmpty(Value) && !ShowsWhenEmpty);
    }
}
