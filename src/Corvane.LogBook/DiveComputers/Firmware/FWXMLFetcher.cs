namespace Corvane.LogBook.DiveComputers;

/// <summary>Fetches the maker's firmware catalogue.</summary>
public static class FWXMLFetcher
{
    private const int LongestCatalogue = 4 << 20;

    public static string FIRMWARE_MANIFEST_URL => UrlSource.DownloadsCloudFront + "liveupdates/firmwareupdate.xml";

    /// <exception cref="HttpRequestException">There is no catalogue.</exception>
    /// <exception cref="TimeoutException">The server does not answer.</exception>
    public static async Task<string> FetchFirmwareXMLForDiveComputer()
    {
        // The reader knows the mark at the beginning of some files, which is no XML.
        using var file = new StreamReader(new MemoryStream(await Web.Fetch(new(FIRMWARE_MANIFEST_URL), LongestCatalogue)));
        return await file.ReadToEndAsync();
    }
}
