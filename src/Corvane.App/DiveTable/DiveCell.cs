using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Documents;
using Corvane.LogBook.Browsing;

namespace Corvane.App.DiveTable;

/// <summary>A cell of the dive table. It serves one row after the other, and makes its text when a row comes into view.</summary>
public sealed class DiveCell : TextBlock
{
    private const char PointSpace = '\u2008';
    private const char DigitSpace = '\u2007';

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
        else (_number.Text, _unit!.Text) = (AlignDecimal(text), " " + _column.Unit!());
    }

    /// <summary>Columns don't ask how long their texts are, so a text is shaped only when it is placed.</summary>
    protected override Size MeasureOverride(Size availableSize) => new(0, LineHeight * (Text?.Contains('\n') == true ? 2 : 1));

    /// <summary>A whole number leaves the room of a decimal.</summary>
    private static string AlignDecimal(string number) => number.Length > 0 && number.All(char.IsDigit) ? number + PointSpace + DigitSpace : number;
}
