/*
 * Gives each model that has an image address but no picture in the library either a downloaded
 * file or the library's failure picture. Missing files are fetched in parallel first, and the
 * library is filled after all downloads have ended. FileOf derives the path from the address
 * alone, so a file's existence is what marks a picture as fetched, in later runs too.
 */
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Fetches the pictures of models that came out after this version of the application. Each is fetched once.</summary>
public static partial class DCImageLibOnlineResourceUpdater
{
    /// <summary>
    /// 8 × 1,048,576 = 8,388,608, the limit handed to Web.Fetch.
    /// </summary>
    private const int LongestPicture = 8 << 20;
    private const int LongestName = 180;

    private const string Browser
        = "Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/58.0.3029.110 Safari/537.3";

    public static string ImageFilePath => Path.Combine(PersistentData.Folder, "AppResources");

    /// <summary>A model whose picture cannot be had shows the picture for such models until the application is started anew.</summary>
    public static async Task DownloadAndUpdateSessionImageLibrary(ImageLibrarySo imageLibrary, FirmwareProductSupportData data)
    {
        var missing = GetMissingInfosWithNoImageInLib(imageLibrary, data);
        if (missing.Count == 0) return;
        Directory.CreateDirectory(ImageFilePath);
        // Addresses that differ only in their query share a file; DistinctBy keeps two downloads
        // from writing it at once.
        await Task.WhenAll(missing.Select(model => model.ImageURL!).Where(url => !File.Exists(FileOf(url))).DistinctBy(FileOf).Select(DownloadImageAsync));
        foreach (var model in missing)
        {
            var file = FileOf(model.ImageURL!);
            imageLibrary.Upsert(model.ProductName, File.Exists(file) ? file : imageLibrary.FailedSprite);
        }
    }

    public static List<FirmwareDataInfo> GetMissingInfosWithNoImageInLib(ImageLibrarySo imageLibrary, FirmwareProductSupportData data)
        => [.. data.Values.Where(model => !string.IsNullOrEmpty(model.ImageURL) && !imageLibrary.Has(model.ProductName))];

    /// <summary>The words of an address: enough to recognise the picture by.</summary>
    public static string ConvertToFileName(string? url)
    {
        // "img/dc-42.png?v=3" becomes "img_dc_png_": the query, digits and punctuation go.
        var name = string.Concat(Words().Matches(WithoutQuery(url)).Select(word => word.Value + "_"));
        // Keeps the end, so a name of 200 characters loses its first 20.
        return name[Math.Max(0, name.Length - LongestName)..];
    }

    /// <summary>Addresses that differ only in their digits are two pictures.</summary>
    internal static string FileOf(string url)
    {
        // Four hash bytes make eight hex digits. They tell "dc-1.png" from "dc-2.png", which both
        // give "dc_png_". Another scheme would no longer find the files already fetched.
        var mark = Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(WithoutQuery(url))).AsSpan(0, 4));
        return Path.Combine(ImageFilePath, SafeFileName.FromText(ConvertToFileName(url) + mark));
    }

    private static string WithoutQuery(string? url) => (url ?? "").Split('?')[0];

    private static async Task DownloadImageAsync(string url)
    {
        try
        {
            var picture = await Web.Fetch(Uri.TryCreate(url, UriKind.Absolute, out var address) ? address : null, LongestPicture, Browser);
            // Decoding is only a check, and the bytes are written as they came. Without a picture
            // no file appears, so a later run tries again.
            using var decoded = PictureFile.Decode(picture) ?? throw new InvalidDataException("It is no picture.");
            WholeFile.Write(FileOf(url), picture);
        }
        catch (Exception ex) when (ex is HttpRequestException or TimeoutException or IOException or InvalidDataException or UnauthorizedAccessException)
        {
            // Swallowed here so that one failed download doesn't make Task.WhenAll throw before
            // the library is filled.
            LogManager.Trace($"Failed to download image for {url}\n{ex.Message}", LogManager.LOGLEVEL.DEBUG);
        }
    }

    [GeneratedRegex("[a-zA-Z]+")]
    private static partial Regex Words();
}
