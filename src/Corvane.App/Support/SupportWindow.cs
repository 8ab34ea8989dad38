using Avalonia.Controls;
using Avalonia.LogicalTree;
using Avalonia.VisualTree;
using Corvane.App.Start;
using Corvane.LogBook.Support;

namespace Corvane.App.Support;

/// <summary>Shows the small support tools over the window and its dialogs.</summary>
public sealed class SupportWindow(MainWindow window) : ISupportWindow
{
    private ToolWindow? _frames;
    private ToolWindow? _spy;
    private ToolWindow? _screenShotter;

    public bool ShowControl(string name)
    {
        // What isn't shown has only a logical place, and what stands in a panel of the log book has none in the window.
        var control = window.GetVisualDescendants().SelectMany(part => part.GetSelfAndLogicalDescendants()).OfType<Control>().FirstOrDefault(control => control.Name == name);
        control?.IsVisible = true;
        return control is not null;
    }

    public void ShowFrameBehaviour()
        => Show(_frames ??= new() { Heading = "Frame Behaviour", Tool = new FrameBehaviour { FrameController = window.FrameController } });

    public void ShowLocalizationSpy() => Show(_spy ??= new() { Heading = "Localization Spy", Tool = new LocalizationSpyUi() });

    public void ShowScreenShotter() => Show(_screenShotter ??= new() { Heading = "Screenshots", Tool = new ScreenShotter(window) });

    private void Show(ToolWindow tool)
    {
        var place = (Panel)window.ScaledContent.Child!;
        if (place.Children.Contains(tool)) return;
        // Each tool lies a little further down than the one before, so that all are seen.
        var offset = place.Children.OfType<ToolWindow>().Count() * 40;
        tool.Margin = new(40 + offset, 56 + offset, 0, 0);
        place.Children.Add(tool);
    }
}
