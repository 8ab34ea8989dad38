using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Corvane.App.Dialogs;
using Corvane.App.Widgets;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>Asks the support team which part of a dive computer's memory to download, by its start, end or size.</summary>
public sealed class DialogDownloadDCHexRange
{
    private readonly MemoryRange _range;
    private readonly Button _confirm;
    private readonly List<(TextBox Field, Func<string> Read, Action<string> Change)> _fields = [];

    private DialogDownloadDCHexRange(MemoryRange range, Action<MemoryRange?> answer)
    {
        _range = range;
        var isHex = new RowSwitchButton { [!ContentControl.ContentProperty] = Term.Binding("dc_bt/hexadecimal") };
        isHex.OnValueChanged += isOn =>
        {
            range.IsHex = isOn;
            UpdateText();
        };
        var rows = new StackPanel
        {
            Spacing = 8,
            Children =
            {
                isHex,
                AddField("dc_bt/start_address", () => range.StartText, range.OnStartAddressChanged),
                AddField("dc_bt/end_address", () => range.EndText, range.OnEndAddressChanged),
                AddField("dc_bt/size", () => range.SizeText, range.OnSizeValueChanged),
            },
        };
        Card = new DialogCard
        {
            Heading = "dc_bt/memory_range",
            Message = $"Min Start Address {range.MinAddress}({range.MinAddress:X2})\nMax End Address {range.MaxAddress}({range.MaxAddress:X2})",
            Extra = rows,
            EscapeDismisses = true,
            Start = _fields[0].Field,
        };
        Card.AddButton("common/cancel", () => answer(null));
        _confirm = Card.AddMainButton("common/ok", () =>
        {
            // When Enter has also ended the change of a field, the dialog stays: the number may have been corrected, and has to be
            // seen first.
            if (!EndEdit()) answer(range);
        });
        UpdateText();
    }

    private DialogCard Card { get; }

    /// <summary>Answers none when the dialog is cancelled.</summary>
    /// <param name="startAddress">The lowest address that can be chosen.</param>
    /// <param name="endAddress">The highest address that can be chosen.</param>
    public static async Task<MemoryRange?> ShowDialog(uint startAddress, uint endAddress) => MachinePorts.Dialogs is WindowDialogs dialogs
        ? await dialogs.Open<MemoryRange>(answer => new DialogDownloadDCHexRange(new(startAddress, endAddress), answer).Card)
        : null;

    private CVUI_InputField AddField(string label, Func<string> read, Action<string> change)
    {
        var field = new TextBox();
        field.LostFocus += (_, _) => EndEdit();
        _fields.Add((field, read, change));
        return new CVUI_InputField { [!HeaderedContentControl.HeaderProperty] = Term.Binding(label), Content = field };
    }

    /// <summary>Takes over the field that was changed, and answers whether there was one.</summary>
    private bool EndEdit()
    {
        if (_fields.Find(field => field.Field.Text != field.Read()) is not { Field: { } edited, Change: var change }) return false;
        change(edited.Text ?? "");
        UpdateText();
        return true;
    }

    private void UpdateText()
    {
        foreach (var (field, read, _) in _fields) field.Text = read();
        _confirm.IsEnabled = _range.CanBeConfirmed;
    }
}
