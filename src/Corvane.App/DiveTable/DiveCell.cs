using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Documents;
using Corvane.LogBook.Browsing;

namespace Corvane.App.DiveTable;

/// <summary>
/// A cell of the dive table. It is used for one row after the other, and makes its text when a row comes into view. Numbers are
/// aligned by their decimal marks, with the unit right behind them.
/// </summary>
public sealed class DiveCell : TextBlock
{
    /// <summary>Takes as much room as a decimal mark and a digit, so that whole numbers are aligned with the others.</summary>
    private const string RoomOfDecimal = "\u2008\u2007";

    private readonly DiveListColumn _column;
    private readonly Run? _number;
    private readonly Run? _unit;

    public DiveCell(DiveListColumn column)
    {
        _column = column;
        Classes.Add("cell");
        Classes.Set("number", column.IsNumber);
        if (column.Unit is null) return;
        Inlines = [_number = new Run(), _unit = new Run { Classes = { "unit" } }];
    }

    protected override Type StyleKeyOverride => typeof(TextBlock);

    protected override void OnDataContextEndUpdate()
    {
        base.OnDataContextEndUpdate();
        if (DataContext is not DiveListTableData row) return;
        var text = _column.Text(row);
        if (_number is null) Text = text;
        else if (text == DiveListColumn.Unknown) (_number.Text, _unit!.Text) = (text, "");
        else (_number.Text, _unit!.Text) = (text, NumberWithUnit.Space + _column.Unit!() + (text.All(char.IsDigit) ? RoomOfDecimal : ""));
    }

    /// <summary>The width of a column doesn't depend on its texts, so measuring them would only cost time.</summary>
    protected override Size MeasureOverride(Size availableSize) => new(0, LineHeight * (Text?.Contains('\n') == true ? 2 : 1));
}
