using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.VisualTree;
using Corvane.App.Start;
using Corvane.TestKit;

namespace Corvane.App.Tests.Start;

public sealed class ApplicationWatchDogTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly TextBox _field = new();
    private readonly LayoutTransformControl _content;
    private readonly Window _window;
    private readonly ApplicationWatchDog _watchDog;

    public ApplicationWatchDogTests()
    {
        _content = new LayoutTransformControl { Child = _field };
        _window = new Window { Width = 1280, Height = 800, Content = _content };
        _watchDog = new ApplicationWatchDog(_window, _content, () => new Size(640, 400));
        _window.Show();
        _field.Focus();
    }

    public void Dispose()
    {
        _window.Close();
        _watchDog.Dispose();
        _settings.Dispose();
    }

    [AvaloniaFact]
    public void Control_with_plus_or_minus_changes_the_text_size_once_for_each_press()
    {
        Hold(Key.OemPlus, RawInputModifiers.Control, repeats: 5);
        Hold(Key.Add, RawInputModifiers.Control | RawInputModifiers.Shift, repeats: 1);
        Assert.Equal(0.75, Settings.ScreenDPIPref, 3);

        Hold(Key.OemMinus, RawInputModifiers.Control, repeats: 5);
        Hold(Key.OemPlus, RawInputModifiers.Control | RawInputModifiers.Alt, repeats: 1);
        Hold(Key.OemPlus, RawInputModifiers.None, repeats: 1);
        Assert.Equal(0.70, Settings.ScreenDPIPref, 3);
        Assert.Equal(0.70 / 0.65, Scale, 3);
    }

    [AvaloniaTheory]
    [InlineData(0.4f, 0.4 / 0.65)]
    [InlineData(0.65f, 1)]
    [InlineData(5f, 2)]
    public void The_largest_text_still_leaves_the_room_that_screens_need(float textSize, double scale)
    {
        DPISettings.SetPreNormalizedScreenDPI(textSize);
        Assert.Equal(scale, Scale, 3);
    }

    [AvaloniaFact]
    public void A_text_that_the_window_has_no_room_for_gets_smaller_with_the_first_press()
    {
        for (var i = 0; i < 30; i++) Hold(Key.OemPlus, RawInputModifiers.Control, repeats: 1);
        Assert.Equal(2, Scale, 3);
        Hold(Key.OemMinus, RawInputModifiers.Control, repeats: 1);
        Assert.Equal(1.25 / 0.65, Scale, 3);
    }

    private double Scale => _content.Child!.TransformToVisual(_window)!.Value.M11;

    private void Hold(Key key, RawInputModifiers modifiers, int repeats)
    {
        for (var i = 0; i < repeats; i++) _window.KeyPress(key, modifiers, PhysicalKey.None, null);
        _window.KeyRelease(key, modifiers, PhysicalKey.None, null);
        _window.UpdateLayout();
    }
}
