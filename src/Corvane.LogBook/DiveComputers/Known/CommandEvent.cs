/*
 * Names each command by a constant text, which is also the key to its display term.
 * AgentConnectionRelay compares these texts to decide which kept failure a starting command
 * clears, so the values must stay distinct. If two were equal, the later display term would
 * silently replace the earlier one.
 */
namespace Corvane.LogBook.DiveComputers;

/// <summary>The ids of what is said to a dive computer. Those of transfers to it begin with DOWNLOAD, too.</summary>
public static class CommandEvent
{
    public const string DOWNLOAD_LOG = "DOWNLOAD_LOG";
    public const string DOWNLOAD_DIAG_LOG = "DOWNLOAD_DIAG_LOG";
    /// <summary>
    /// Starting this doesn't clear the failure of a DOWNLOAD_LOG, so the diver can still read it
    /// after the downloads have ended.
    /// </summary>
    public const string DOWNLOAD_LOGS_COMPLETE = "DOWNLOAD_LOGS_COMPLETE";
    public const string DOWNLOAD_DIAG_LOGS_COMPLETE = "DOWNLOAD_DIAG_LOGS_COMPLETE";
    public const string DOWNLOAD_DIVE_COMPUTER_MANIFEST = "DOWNLOAD_DIVE_COMPUTER_MANIFEST";
    public const string QUEUE_DOWNLOADS = "QUEUE_DOWNLOADS";
    /// <summary>
    /// The value differs from the constant's name: a lookup with the text "UPLOAD_STARTUP_TEXT"
    /// finds no display term.
    /// </summary>
    public const string UPLOAD_STARTUP_TEXT = "DOWNLOAD_STARTUP_TEXT";
    public const string REVERT_STARTUP_IMAGE = "REVERT_STARTUP_IMAGE";
    public const string UPLOAD_STARTUP_IMAGE = "DOWNLOAD_STARTUP_IMAGE";
    /// <summary>
    /// The one command whose start clears a kept firmware failure; it clears the other kept failure
    /// as well.
    /// </summary>
    public const string UPLOAD_FIRMWARE = "DOWNLOAD_FIRMWARE";
    public const string ENABLE_AI = "ENABLE_AI";
    public const string DISABLE_AI = "DISABLE_AI";
    public const string STORE_DC = "STORE_DC";
    /// <summary>
    /// Its start clears a failure left by any other command, except that of a firmware upload.
    /// </summary>
    public const string DC_CONFIG = "DC_CONFIG";
    public const string FINALIZE_CONNECTION = "FINALIZE_CONNECTION";
    public const string CLEAR = "CLEAR";

    /// <summary>The term of what the diver reads meanwhile.</summary>
    public static readonly IReadOnlyDictionary<string, string> CommandDisplayStrings = new Dictionary<string, string>
    {
        [DOWNLOAD_LOG] = "dc_bt/download_dives",
        [DOWNLOAD_DIAG_LOG] = "support/downloading_diagnostics",
        [DOWNLOAD_LOGS_COMPLETE] = "common/download_complete",
        [DOWNLOAD_DIAG_LOGS_COMPLETE] = "common/download_complete",
        [DOWNLOAD_DIVE_COMPUTER_MANIFEST] = "dc_bt/initializing_sync_string",
        [QUEUE_DOWNLOADS] = "dc_bt/checking_for_new_dives",
        [UPLOAD_STARTUP_TEXT] = "dc_bt/set_startup_text",
        [REVERT_STARTUP_IMAGE] = "dc_bt/revert_image",
        [UPLOAD_STARTUP_IMAGE] = "dc_bt/set_startup_image",
        [UPLOAD_FIRMWARE] = "update_firmware",
        [ENABLE_AI] = "dc_bt/enable_ai",
        [DISABLE_AI] = "dc_bt/disable_ai",
        [STORE_DC] = "dc_bt/storing_dive_computer",
        [DC_CONFIG] = "dc_bt/configuring_dive_computer",
        [FINALIZE_CONNECTION] = "dc_bt/finalizing_connection",
        [CLEAR] = "dc_bt/clearing_download_notifications",
    };
}
