using System.Globalization;
using static Corvane.Foundation.LinkStatusCode;

namespace Corvane.Foundation;

public static class LinkStatusCodeExtensions
{
    /// <summary>A message may hold several of these, even inside one number: "1700" is 170. The first in this order counts.</summary>
    private static readonly int[] Recognised =
    [
        CONNECT_TIMEOUT_ERROR, DIVE_COMPUTER_DISCONNECTED, CONNECTING, COMMAND_FORMAT_ERROR, CONNECTED_CORVANE,
        CONNECTED_LOOPBUS, CONNECT_DETAILS, CONNECT_PREVIOUS, NO_IRDA_ADAPTER, NO_BLUETOOTH_RADIO, CONNECT_ERROR,
        ALREADY_CONNECTED, SCANNING, FOUND_DEVICE, SCAN_FOUND_NO_DEVICES_ERROR, SCAN_ERROR,
        RECEIVING, RECEIVE_COMPLETE, RECEIVE_ERROR, RECEIVE_FILE_WRITE_ERROR, RECEIVE_CHECKSUM_ERROR, RECEIVE_TIMEOUT,
        SENDING, SEND_COMPLETE, SEND_BEGIN_ERROR, SEND_SIZE_ERROR, SEND_CRC_ERROR, SEND_FILE_READ_ERROR, SEND_FILE_VERSION_ERROR,
        DEVICELISTING, DEVICELIST_RESULT, DEVICELIST_END, DEVICELIST_ERROR,
        UDS_SENT, UDS_RESPONSE, UDS_ERROR, UDS_NEG_RES_ERROR,
        WDBI_SENT, WDBI_RESPONSE, WDBI_ERROR, WDBI_NEG_RES_ERROR,
        RDBI_SENT, RDBI_RESPONSE, RDBI_ERROR, RDBI_NEG_RES_ERROR,
    ];

    /// <summary>The status code that a device's message tells, or 0.</summary>
    public static int FromString(string? message) => message is null
        ? 0
        : Recognised.FirstOrDefault(code => message.Contains(code.ToString(CultureInfo.InvariantCulture), StringComparison.Ordinal));
}
