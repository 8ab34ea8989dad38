/*
 * Carries a command to the connector as JSON, with derived classes adding what a command needs
 * besides. The constants are the words that go into CommandName, and BTDesktopDaemon also compares
 * SCAN and STOPSCAN with it when an answer arrives.
 */
namespace Corvane.DeviceProtocol;

/// <summary>One line to the connector program: what it is to do, and the number that its answer carries.</summary>
public class Command
{
    public const string AVAILABLE_SCANTYPES = "scantypes";
    public const string SCAN = "scan";
    public const string STOPSCAN = "stopscan";
    public const string BONDED_DEVICES = "bondeddevices";
    public const string CONNECT = "connect";
    public const string GET_AVAILABLE_PROTOCOLS = "protocols";
    public const string PAIR = "pair";
    public const string UNPAIR = "unpair";
    public const string PROVIDE_PIN = "pin";
    public const string SENDBLOCK = "sendblock";
    public const string READBLOCK = "readblock";
    public const string GET_BLOCKS_AVAILABLE = "blocks";
    public const string DISCONNECT = "disconnect";
    public const string CONNECTED_DEVICES = "devices";
    public const string SET_LOG_LEVEL = "set_log_level";
    public const string COMMAND_QUIT = "quit";
    public const string API_VERSION = "version";
    public const string COMMAND_HELP = "help";
    public const string SET_CATALOG = "upload_catalog";

    public string CommandName { get; set; } = "";
    /// <summary>
    /// SendCommand overwrites this with a random number, which may be negative, so a value set
    /// beforehand is lost.
    /// </summary>
    public int ReceiptNumber { get; set; }
}
