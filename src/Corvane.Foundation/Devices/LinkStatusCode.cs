namespace Corvane.Foundation;

/// <summary>The numbers that dive computer links report as their status, some of them errors.</summary>
public static class LinkStatusCode
{
    // General
    public const int CHARACTERISTIC_ACCESS_DENIED = 6;
    public const int RESPONSE_TIMEOUT_ERROR = 50;
    public const int COMMAND_FORMAT_ERROR = 55;
    public const int CONNECTOR_UNABLE_TO_LAUNCH = 60;
    public const int DIVE_COMPUTER_DISCONNECTED = 99;

    // Connection
    public const int CONNECTING = 100;
    public const int CONNECTED_CORVANE = 105;
    public const int CONNECTED_LOOPBUS = 106;
    public const int CONNECT_DETAILS = 120;
    public const int CONNECT_PREVIOUS = 125;
    public const int CONNECT_ERROR_GATT = 133;
    public const int BT_CONNECT_FAIL_MISSING_PERIPHERAL = 134;
    public const int PAIR_LOST = 135;
    public const int NO_IRDA_ADAPTER = 150;
    public const int NO_BLUETOOTH_RADIO = 151;
    public const int CONNECT_ERROR = 160;
    public const int CONNECT_ERROR_NO_SERVICE = 161;
    public const int CONNECT_ERROR_NO_CHARACTERISTIC = 162;
    public const int MTU_CHANGE_ERROR = 163;
    public const int CONNECT_TIMEOUT_ERROR = 170;
    public const int ALREADY_CONNECTED = 180;

    // Scanning
    public const int SCANNING = 110;
    public const int FOUND_DEVICE = 115;
    public const int SCAN_FOUND_NO_DEVICES_ERROR = 175;
    public const int SCAN_ERROR = 190;

    // Receiving (device to application)
    public const int RECEIVING = 200;
    public const int RECEIVE_COMPLETE = 205;
    public const int RECEIVE_ERROR = 255;
    public const int RECEIVE_FILE_WRITE_ERROR = 265;
    public const int RECEIVE_CHECKSUM_ERROR = 270;
    public const int RECEIVE_TIMEOUT = 275;

    // Sending (application to device)
    public const int SENDING = 305;
    public const int SEND_COMPLETE = 310;
    public const int SEND_ERROR = 350;
    public const int SEND_BEGIN_ERROR = 355;
    public const int SEND_SIZE_ERROR = 360;
    public const int SEND_CRC_ERROR = 365;
    public const int SEND_FILE_READ_ERROR = 370;
    public const int SEND_FILE_VERSION_ERROR = 375;
    public const int SEND_MISSING_PROCESS = 380;
    public const int SEND_FW_REQUEST_ERROR = 385;
    public const int SEND_FW_SEND_ERROR = 390;
    public const int SEND_STARTUP_IMAGE_ERROR = 395;

    // Device list
    public const int DEVICELISTING = 400;
    public const int DEVICELIST_RESULT = 405;
    public const int DEVICELIST_END = 410;
    public const int DEVICELIST_ERROR = 425;

    // Diagnostic requests
    public const int UDS_SENT = 500;
    public const int UDS_RESPONSE = 501;
    public const int UDS_ERROR = 505;
    public const int UDS_NEG_RES_ERROR = 506;
    public const int WDBI_SENT = 510;
    public const int WDBI_RESPONSE = 511;
    public const int WDBI_ERROR = 515;
    public const int WDBI_NEG_RES_ERROR = 516;
    public const int RDBI_SENT = 520;
    public const int RDBI_RESPONSE = 521;
    public const int RDBI_ERROR = 525;
    public const int RDBI_NEG_RES_ERROR = 526;
}
