using Avalonia;
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Browsing;

namespace Corvane.App.Shell;

/// <summary>The text of a menu entry that does something with the selected dives. While there are none, it asks to select some.</summary>
public sealed class ReLabelIfNoDivesSelected : TextBlock
{
    private readonly SelectionState _selectionState = SelectionState.Instance;

    /// <summary>Key of the text in the catalogue, shown while dives are selected.</summary>
    public string EnabledText { get; set; } = "";

    /// <summary>Key of the text in the catalogue, shown while no dive is selected.</summary>
    public string DisabledText { get; set; } = "";

    protected override Type StyleKeyOverride => typeof(TextBlock);

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _selectionState.OnDivesSelected += OnDivesSelected;
        OnDivesSelected(_selectionState.SelectedDives);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        _selectionState.OnDivesSelected -= OnDivesSelected;
    }

    private void OnDivesSelected(IReadOnlyList<string> selectedIds) => this[!TextProperty] = Term.Binding(selectedIds.Count > 0 ? EnabledText : DisabledText);
}
