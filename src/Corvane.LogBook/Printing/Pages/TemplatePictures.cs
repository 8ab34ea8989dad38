using PdfSharp.Drawing;

namespace Corvane.LogBook.Printing;

/// <summary>The pictures that a document can show, by the names of their files. Each is loaded once, or every page would carry it again.</summary>
internal sealed class TemplatePictures(string folder) : IDisposable
{
    private readonly Dictionary<string, string> _paths = Directory.Exists(folder)
        ? Directory.EnumerateFiles(folder, "*.png").GroupBy(path => Path.GetFileNameWithoutExtension(path), StringComparer.OrdinalIgnoreCase)
            .ToDictionary(same => same.Key, same => same.First(), StringComparer.OrdinalIgnoreCase)
        : [];
    private readonly Dictionary<string, XImage> _loaded = [];

    /// <param name="name">The diver's own words, which is why they never become a path.</param>
    public XImage? Find(string name)
    {
        if (!_paths.TryGetValue(name, out var path)) return null;
        if (!_loaded.TryGetValue(path, out var picture)) _loaded[path] = picture = XImage.FromFile(path);
        return picture;
    }

    public void Dispose()
    {
        foreach (var picture in _loaded.Values) picture.Dispose();
        _loaded.Clear();
    }
}
