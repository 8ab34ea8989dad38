using Avalonia.Controls;
using Avalonia.Controls.Templates;
using Corvane.LogBook.Details;

namespace Corvane.App.DiveDetails;

/// <summary>Groups of labelled values side by side, as many as there is room for.</summary>
public sealed class DetailSections : ItemsControl
{
    public DetailSections()
    {
        ItemsPanel = new FuncTemplate<Panel?>(() => new ColumnsPanel { ColumnWidth = ColumnWidth, ColumnSpacing = 24, RowSpacing = 20 });
        ItemTemplate = new FuncDataTemplate<DetailSection>((section, _) => new DetailSectionView { Section = section });
    }

    /// <summary>The least width of a column.</summary>
    public double ColumnWidth { get; set; } = 260;

    protected override Type StyleKeyOverride => typeof(ItemsControl);
}
