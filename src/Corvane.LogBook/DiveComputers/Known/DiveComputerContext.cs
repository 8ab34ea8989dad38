namespace Corvane.LogBook.DiveComputers;

/// <summary>How the switches of a dive computer stand that can do all of it.</summary>
public static class DiveComputerContext
{
    public const int DefaultAutoConnect = 1;

    public static int DefaultAutoDownload => Settings.DiveComputerAutoDownloadDefault;
}
