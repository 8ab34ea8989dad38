using Avalonia.Controls;
using Avalonia.Headless.XUnit;

namespace Corvane.App.Tests.Widgets;

public class GalleryTests
{
    [AvaloniaFact]
    public void Standard_controls()
    {
        var window = new Window { Width = 1280, Height = 900, Content = new StandardControls() };
        window.Show();
        Picture.Save(window, "standard-controls");
    }
}
