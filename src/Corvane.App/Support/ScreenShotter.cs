using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;
using Corvane.App.Keyboard;
using Corvane.App.Start;

namespace Corvane.App.Support;

/// <summary>Takes pictures of the window without this tool, with a button or with S, the left Shift key and Alt or Command.</summary>
public sealed class ScreenShotter : StackPanel
{
    private readonly MainWindow _window;
    private readonly LeftShift _leftShift;
    private readonly TextBlock _lastName = new();

    public ScreenShotter(MainWindow window)
    {
        (_window, _leftShift, Spacing) = (window, new(window), 8);
        var button = new Button { Content = "Take Picture" };
        var last = new Button { Classes = { "link" }, Content = _lastName };
        Children.AddRange([button, last]);
        button.Click += (_, _) => TakeWithoutTool();
        last.Click += (_, _) =>
        {
            if (_lastName.Text is { } name) MachinePorts.FileChoosers.Reveal(Path.Combine(PersistentData.Folder, name));
        };
        window.AddHandler(KeyDownEvent, TakeByKeys, RoutingStrategies.Tunnel);
    }

    /// <summary>Answers the path of the picture, or none if it could not be saved.</summary>
    public static string? TakePicture(MainWindow window)
    {
        LogManager.Trace("Taking Screen Shot", LogManager.LOGLEVEL.GENERAL);
        var folder = PersistentData.Folder;
        try
        {
            var size = WindowPicture.GetSize(window);
            // The two underscores are no mistake: these files have always been named so.
            var path = Path.Combine(folder, $"screenshot__{size.Width}x{size.Height}_{MachinePorts.Clock.GetLocalNow().DateTime.ToLocalUnixTimeStamp()}.png");
            WindowPicture.Save(window, path);
            LogManager.Trace("Screenshot saved at " + folder, LogManager.LOGLEVEL.GENERAL);
            return path;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Error Saving Screen shot Path [{folder}]\n{ex}", LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }

    private void TakeWithoutTool()
    {
        var tool = this.FindLogicalAncestorOfType<ToolWindow>();
        tool?.IsVisible = false;
        var path = TakePicture(_window);
        tool?.IsVisible = true;
        _lastName.Text = Path.GetFileName(path);
    }

    private void TakeByKeys(object? sender, KeyEventArgs e)
    {
        if (e.Key != Key.S || !_leftShift.IsHeldWith(e) || e.KeyModifiers is not ((KeyModifiers.Shift | KeyModifiers.Alt) or (KeyModifiers.Shift | KeyModifiers.Meta))) return;
        e.Handled = true;
        TakeWithoutTool();
    }
}
