using System.Xml.Linq;

namespace Corvane.Dives;

/// <summary>Answer to a refresh of the firmware catalogue: the catalogue, or why there is none.</summary>
public sealed record RefreshFirmwareResponse(XDocument? FirmwareManifest, int ErrorCode)
{
    public static class ErrorCodes
    {
        public const int FIRMWARE_DATA_NOT_FETCHED = 3;
        public const int NO_INTERNET = 10000;
        public const int XML_PARSE_EXCEPTION = 10001;
    }
}
