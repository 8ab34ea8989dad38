using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;

namespace Corvane.App.Tests.Widgets;

public class GalleryTests
{
    [AvaloniaFact]
    public void Standard_controls() => Save(new StandardControls(), "standard-controls");

    [AvaloniaFact]
    public void Texts() => Save(new Texts(), "texts");

    [AvaloniaFact]
    public void Popups() => Save(new Popups(), "popups");

    [AvaloniaFact]
    public void Focus()
    {
        var window = new Window { Width = 1280, Height = 900, Content = new StandardControls() };
        window.Show();
        for (var i = 0; i < 30; i++)
        {
            window.KeyPressQwerty(Avalonia.Input.PhysicalKey.Tab, Avalonia.Input.RawInputModifiers.None);
            if (i > 16) Picture.Save(window, $"focus-{i}");
        }
        window.Close();
    }

    [AvaloniaFact]
    public void Own_widgets() => Save(new OwnWidgets(), "own-widgets");

    [AvaloniaFact]
    public void Own_widgets_in_front()
    {
        var content = new OwnWidgets();
        var window = new Window { Width = 1280, Height = 900, Content = content };
        window.Show();
        content.ShowWhatComesAndGoes();
        for (var i = 0; i < 40; i++)
        {
            Avalonia.Threading.Dispatcher.UIThread.RunJobs();
            AvaloniaHeadlessPlatform.ForceRenderTimerTick();
            Thread.Sleep(50);
        }
        Picture.Save(window, "own-widgets-in-front");
        window.Close();
    }

    [AvaloniaTheory]
    [InlineData(0.4, 1280, 720)]
    [InlineData(5.0, 3840, 2160)]
    [InlineData(0.95, 1024, 600)]
    public void Text_sizes(double size, int width, int height)
    {
        foreach (var content in new Control[] { new OwnWidgets(), new StandardControls(), new Popups() })
        {
            var window = new Window
            {
                Width = width,
                Height = height,
                Content = new LayoutTransformControl
                {
                    LayoutTransform = new Avalonia.Media.ScaleTransform(size / 0.65, size / 0.65),
                    Child = content,
                },
            };
            window.Show();
            Picture.Save(window, $"{content.GetType().Name}-{size}");
            window.Close();
        }
    }

    private static void Save(Control content, string name)
    {
        var window = new Window { Width = 1280, Height = 900, Content = content };
        window.Show();
        Picture.Save(window, name);
        window.Close();
    }
}
