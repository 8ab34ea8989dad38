using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Dialogs;
using Corvane.App.DiveComputers;
using Corvane.App.LegacyComputers;
using Corvane.Dives;

namespace Corvane.App.Tests.DiveComputers;

/// <summary>Dialogs that ask for more than one line.</summary>
public sealed class DiveComputerQuestionsTests : IDisposable
{
    private readonly IDialogs _former = MachinePorts.Dialogs;
    private readonly Window _window;

    public DiveComputerQuestionsTests()
    {
        var host = new DialogHost();
        MachinePorts.Dialogs = new WindowDialogs(host);
        _window = new Window { Width = 640, Height = 400, Content = host };
        _window.Show();
    }

    private string Fields => string.Join('|', _window.GetVisualDescendants().OfType<TextBox>().Select(box => box.Text));

    public void Dispose()
    {
        _window.Close();
        MachinePorts.Dialogs = _former;
    }

    /// <summary>A dive computer takes 22 characters for each of its two lines.</summary>
    [AvaloniaTheory]
    [InlineData("Anna Berg\nMalta", "Anna Berg|Malta")]
    [InlineData("Anna Berg", "|")]
    [InlineData("Anna\nBerg\nMalta", "|")]
    public async Task The_start_up_text_begins_with_the_lines_that_were_sent_last(string sent, string lines)
    {
        var answer = StartupTextViewComponent.Show(sent);
        Dispatcher.UIThread.RunJobs();
        Assert.Equal(lines, Fields);
        _window.Press(Key.Tab);
        _window.KeyTextInput("A line that is longer than any screen");
        _window.Press(Key.Enter);
        Assert.Equal(22, (await answer)!.Value.LineTwo.Length);
    }

    /// <summary>An entry may be moved into the limits: the diver sees that before it counts.</summary>
    [AvaloniaFact]
    public async Task A_stretch_of_memory_is_confirmed_as_it_is_seen()
    {
        var answer = DialogDownloadDCHexRange.ShowDialog(4096, 8192);
        Dispatcher.UIThread.RunJobs();
        Assert.Equal("4096|8192|4096", Fields);
        Type("9000");
        _window.Press(Key.Enter);
        Assert.Equal((false, "8064|8192|128"), (answer.IsCompleted, Fields));
        Type("no number");
        _window.Press(Key.Tab);
        Assert.Equal("8064|8192|128", Fields);
        _window.Press(Key.Enter);
        Assert.Equal(8064u, (await answer)!.StartAddress);
    }

    [AvaloniaFact]
    public async Task All_dives_that_are_offered_are_ticked_with_one_click()
    {
        var answer = DiveChoice.Show(new([.. Enumerable.Range(1, 60).Select(i => new ManifestRecordDto(new(), $"Dive {i}", "", DownloadedPreviously: i > 58))]), default);
        Dispatcher.UIThread.RunJobs();
        Picture.Save(_window, "dive-choice");
        Click("Select all");
        Click("OK");
        Assert.Equal(58, (await answer)!.Count);

        void Click(string text)
        {
            _window.Click(_window.GetVisualDescendants().OfType<Button>().Single(button => Equals(button.Content, text)));
            Dispatcher.UIThread.RunJobs();
        }
    }

    private void Type(string text)
    {
        ((TextBox)_window.FocusManager!.GetFocusedElement()!).SelectAll();
        _window.KeyTextInput(text);
    }
}
