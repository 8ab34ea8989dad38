/*
 * Builds a heading and one row for each label and value of a section, and rebuilds all of them
 * whenever the Section property changes.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Corvane.App.Widgets;
using Corvane.LogBook.Details;

namespace Corvane.App.DiveDetails;

/// <summary>A titled group of labels with their values.</summary>
public sealed class DetailSectionView : StackPanel
{
    public static readonly StyledProperty<DetailSection?> SectionProperty = AvaloniaProperty.Register<DetailSectionView, DetailSection?>(nameof(Section));

    public DetailSectionView() => Spacing = 6;

    public DetailSection? Section
    {
        get => GetValue(SectionProperty);
        set => SetValue(SectionProperty, value);
    }

    /// <summary>
    /// The rebuilding is done here and not in the setter, because bindings and styles set a styled
    /// property without calling the setter.
    /// </summary>
    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property != SectionProperty) return;
        // Cleared before the null check, so that a null section leaves the panel empty.
        Children.Clear();
        if (Section is not { } section) return;
        if (section.Title.Length > 0) Children.Add(new TextBlock { [!TextBlock.TextProperty] = Term.Binding(section.Title), FontWeight = FontWeight.SemiBold });
        Children.AddRange(section.Rows.Select(row => new LabelValueWidget { Classes = { "row" }, Label = row.Label, Value = row.Value }));
    }
}
