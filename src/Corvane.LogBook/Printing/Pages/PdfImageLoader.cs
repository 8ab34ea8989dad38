using PdfSharp.Drawing;

namespace Corvane.LogBook.Printing;

internal static class PdfImageLoader
{
    /// <param name="path">Relative to the folder of the files that ship with the program.</param>
    public static XImage? GetImageFromResources(string path)
    {
        var file = Path.Combine(FileUtil.ShippedFolder, path);
        if (File.Exists(file)) return XImage.FromFile(file);
        LogManager.Trace($"Texture {path} not found", LogManager.LOGLEVEL.WARNING);
        return null;
    }
}
