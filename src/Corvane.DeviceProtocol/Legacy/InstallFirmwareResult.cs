namespace Corvane.DeviceProtocol;

/// <summary>Whether an older dive computer is being sent its firmware.</summary>
public sealed record InstallFirmwareResult(int ErrorCode)
{
    public static class ErrorCodes
    {
        public const int SUCCESS = 0;
        public const int UNABLE_TO_RETRIEVE_FIRMWARE_LIST = 1;
        public const int UNABLE_TO_DOWNLOAD_FIRMWARE_FILE = 2;
    }
}
