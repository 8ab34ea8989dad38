namespace Corvane.LogBook.DiveComputers;

/// <summary>Gets firmware images from the maker and from the diver.</summary>
public static class FirmwareHelper
{
    /// <summary>More than any dive computer has room for.</summary>
    internal const int LongestImage = 16 << 20;

    /// <exception cref="HttpRequestException">There is no image.</exception>
    /// <exception cref="TimeoutException">The server does not answer.</exception>
    public static async Task<byte[]> DownloadFirmwareBytesAsync(Uri? firmwareUri)
        => await Web.Fetch(firmwareUri, LongestImage) is { Length: > 0 } image ? image : throw new HttpRequestException($"{firmwareUri} is empty.");

    /// <summary>A firmware file that the diver chooses; none when they don't.</summary>
    public static async Task<string?> BrowseForFirmwareFile()
    {
        var former = Preferences.GetText(CoreFirmwareHelper.IMPORT_LAST_SAVED_FIRMWARE_KEY);
        var folder = former.Length > 0 ? Path.GetDirectoryName(former) : Environment.GetFolderPath(Environment.SpecialFolder.MyDocuments);
        var files = await MachinePorts.FileChoosers.OpenFiles(LocalizeHelper.Get("dc_bt/install_firmware_from_file"), [], several: false, folder);
        if (files is not [var path, ..]) return null;
        Preferences.SetText(CoreFirmwareHelper.IMPORT_LAST_SAVED_FIRMWARE_KEY, path);
        return path;
    }
}
