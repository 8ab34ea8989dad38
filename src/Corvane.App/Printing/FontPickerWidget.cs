using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Templates;
using Avalonia.Layout;
using Avalonia.Media;
using Corvane.App.Dialogs;
using Corvane.App.Widgets;
using Corvane.LogBook.Printing;

namespace Corvane.App.Printing;

/// <summary>
/// The button with the font for printed dives. A click opens the list of the computer's fonts, in which each name is written in its
/// own font.
/// </summary>
public sealed class FontPickerWidget : Button
{
    public FontPickerWidget()
    {
        this[!AutomationProperties.NameProperty] = Term.Binding("printing/label_font");
        HorizontalContentAlignment = HorizontalAlignment.Left;
        SelectedFontFace = FontPickerData.GetPdfPickedFont();
    }

    public string SelectedFontFace
    {
        get;
        private set
        {
            field = value;
            Content = new TextBlock { Text = value, TextTrimming = TextTrimming.CharacterEllipsis };
        }
    }

    protected override Type StyleKeyOverride => typeof(Button);

    protected override void OnClick()
    {
        base.OnClick();
        _ = ApplicationDialogues.Guard(async () =>
        {
            if (MachinePorts.Dialogs is not WindowDialogs dialogs) return;
            var template = new FuncDataTemplate<string>((name, _) => name is null ? null : FontCell(name));
            if (await FilterDialogue.Show(dialogs, "printing/title_font_picker", FontPickerData.FontNames, template) is { } picked) SetFont(picked);
        });
    }

    private static StackPanel FontCell(string name)
    {
        // Letters that the font lacks, perhaps those of its own name, are written in the font of the application.
        var font = new FontFamily(name + ", fonts:Inter#Inter");
        return new()
        {
            Orientation = Orientation.Horizontal,
            Spacing = 12,
            Children =
            {
                new TextBlock { [!TextBlock.TextProperty] = Term.Binding("printing/font_sample_character"), FontFamily = font, Width = 24 },
                new TextBlock { Text = name, FontFamily = font },
            },
        };
    }

    private void SetFont(string name)
    {
        FontPickerData.SetPdfPickedFont(name);
        SelectedFontFace = name;
    }
}
