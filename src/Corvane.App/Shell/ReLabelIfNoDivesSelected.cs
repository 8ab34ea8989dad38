using Avalonia;
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Browsing;

namespace Corvane.App.Shell;

/// <summary>The text of an entry for the selected dives. Without any, it says what to select them for.</summary>
public sealed class ReLabelIfNoDivesSelected : TextBlock
{
    private readonly SelectionState _selectionState = SelectionState.Instance;

    /// <summary>A term from the text catalogue.</summary>
    public string EnabledText { get; set; } = "";

    /// <summary>A term from the text catalogue.</summary>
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
