/*
 * Drives the dialog that picks a PDF template through real key presses and clicks in a headless
 * window. The constructor puts a dialog host in the window and points the shared
 * MachinePorts.Dialogs at it, so that the dialog's static Show appears there. Each test gets a
 * pending order from Open, operates the dialog, and awaits the order to see what was chosen.
 */
using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Dialogs;
using Corvane.App.Printing;
using Corvane.LogBook.Printing;
using Corvane.TestKit;

namespace Corvane.App.Tests.Printing;

public sealed class DesktopDialogPdfTemplateSelectTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly IDialogs _former = MachinePorts.Dialogs;
    private readonly Window _window;

    public DesktopDialogPdfTemplateSelectTests()
    {
        var host = new DialogHost();
        MachinePorts.Dialogs = new WindowDialogs(host);
        _window = new Window { Width = 1024, Height = 600, Content = host };
        _window.Show();
    }

    /// <summary>
    /// Null until the dialog has been put into the window; Open waits for that, so Find may rely on
    /// it afterwards.
    /// </summary>
    private DesktopDialogPdfTemplateSelect? Dialog => _window.GetVisualDescendants().OfType<DesktopDialogPdfTemplateSelect>().FirstOrDefault();

    private Button Print => _window.GetVisualDescendants().OfType<Button>().Single(button => button.Classes.Contains("accent"));

    public void Dispose()
    {
        _window.Close();
        MachinePorts.Dialogs = _former;
        _settings.Dispose();
    }

    [AvaloniaFact]
    public async Task A_few_dives_are_printed_into_one_file_with_nothing_but_the_keyboard()
    {
        var order = await Open(12);
        Assert.True(Find<Control>("BatchSize").IsVisible);
        // With fresh settings the list starts at index 0, so one Down reaches index 1, the
        // template with 4 in its name, and Enter accepts it.
        _window.Press(Key.Down, Key.Enter);
        Assert.Equal(new PrintOrder(Path.Combine(AppContext.BaseDirectory, "Resources", "PdfTemplates", "CorvaneA4_4tx.pdf"), 100, FontPickerData.GetPdfPickedFont()), await order);
        Assert.Equal(1, Preferences.GetInt("PDFPreviousSelectionIndex"));
    }

    [AvaloniaFact]
    public async Task Nothing_is_printed_on_a_template_that_the_diver_has_not_chosen_yet()
    {
        var order = await Open(1);
        Assert.Equal((false, false, true), (Find<Control>("BatchSize").IsVisible, Find<Control>("AdavancedOptionsSection").IsVisible, Print.IsEnabled));
        // Four Downs reach index 4, the diver's own template. No file has been chosen for it, so
        // Enter must leave the order pending; Up returns to index 3, which can be printed on.
        _window.Press(Key.Down, Key.Down, Key.Down, Key.Down, Key.Enter);
        Assert.Equal((true, false, false), (Find<Control>("AdavancedOptionsSection").IsVisible, Print.IsEnabled, order.IsCompleted));
        _window.Press(Key.Up);
        Assert.Equal((false, true), (Find<Control>("AdavancedOptionsSection").IsVisible, Print.IsEnabled));
        _window.Press(Key.Escape);
        Assert.Null(await order);
    }

    [AvaloniaFact]
    public async Task Enter_opens_the_list_of_fonts_and_the_picked_one_is_remembered()
    {
        var order = await Open(1);
        Find<FontPickerWidget>("FontPickerWidget").Focus();
        _window.Press(Key.Enter);
        Assert.False(order.IsCompleted);
        var picked = FontPickerData.FontNames[^1];
        Dispatcher.UIThread.RunJobs();
        // End goes to the last font, which is why the expected name is FontNames[^1].
        _window.Press(Key.Down, Key.End, Key.Enter);
        await Patience.Until(() => Preferences.GetText("pdf_font") == picked);
        _window.Click(Print);
        Assert.Equal((picked, picked), ((await order)!.FontName, Preferences.GetText("pdf_font")));
    }

    /// <summary>
    /// The task is nested on purpose: awaiting Open yields the order still pending. Returned flat,
    /// it would make the test wait for a dialog that nobody has operated yet.
    /// </summary>
    private async Task<Task<PrintOrder?>> Open(int diveCount)
    {
        var order = DesktopDialogPdfTemplateSelect.Show(diveCount);
        await Patience.Until(() => Dialog is not null);
        Dispatcher.UIThread.RunJobs();
        return order;
    }

    private T Find<T>(string name) where T : Control => Dialog!.GetVisualDescendants().OfType<T>().Single(control => control.Name == name);
}
