using Avalonia.Media;
using Material.Icons;

namespace Corvane.App.Widgets;

/// <summary>The pictures of dive computers by the name of their model.</summary>
public static class CVDiveComputerImageHelper
{
    /// <summary>Finds the picture of a model by its name in lower case. The screens of the dive computers install it.</summary>
    public static Func<string, IImage?> Library { get; set; } = _ => null;

    public static IImage Unknown { get; } = new DrawingImage(new GeometryDrawing
    {
        Brush = Brushes.Gray,
        Geometry = Geometry.Parse(MaterialIconDataProvider.GetData(MaterialIconKind.Watch)),
    });

    public static IImage GetImageData(string name)
    {
        try
        {
            return Library(name.Trim().ToLowerInvariant()) ?? Unknown;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"CVDiveComputerImageHelper.GetImageData: {name} => {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return Unknown;
        }
    }
}
