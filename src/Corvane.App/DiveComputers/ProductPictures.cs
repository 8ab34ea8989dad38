using Avalonia.Media;
using Avalonia.Media.Imaging;
using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>The pictures of the dive computer models. Each is loaded only once.</summary>
public sealed class ProductPictures(ImageLibrarySo library)
{
    private readonly Dictionary<string, Bitmap> _pictures = [];

    public IImage? Get(string modelName)
    {
        if (library.GetByModelName(modelName) is not { } path) return null;
        return _pictures.TryGetValue(path, out var picture) ? picture : _pictures[path] = new Bitmap(path);
    }
}
