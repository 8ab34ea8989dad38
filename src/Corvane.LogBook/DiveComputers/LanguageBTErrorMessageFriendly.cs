using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// What a diver is told about an error code. The codes of the links, of the firmware catalogue and of the dive computers'
/// own refusals share one table.
/// </summary>
public static class LanguageBTErrorMessageFriendly
{
    /// <summary>The text for the code, or else <paramref name="errorMsg"/> if that is one for people.</summary>
    /// <param name="isConnecting">The code says why there is no connection. Some mean something else in an answer.</param>
    public static string GetErrorMessage(int errorCode, string? errorMsg, bool isConnecting = false) => errorCode switch
    {
        51 or LinkStatusCode.SEND_BEGIN_ERROR => MessageConcat.SendBeginError,
        // Whoever uses the windows for older dive computers needn't be sent there.
        LinkStatusCode.SEND_ERROR => Settings.UsesOlderBluetoothWindows ? LocalizeHelper.Get("dc_bt/error_trouble_updating") : MessageConcat.Error355,
        // These windows connect older dive computers only.
        LinkStatusCode.CONNECT_ERROR_NO_SERVICE when Settings.UsesOlderBluetoothWindows => LocalizeHelper.Get("dc_bt/not_an_older_one"),
        1 or 2 or 5 when isConnecting => LocalizeHelper.Get("dc_bt/unable_to_connect_error"),
        _ when FindText(errorCode) is { } text => LocalizeHelper.Get(text),
        _ when !string.IsNullOrEmpty(errorMsg) && !IsName(errorMsg) => errorMsg,
        _ => LocalizeHelper.Get(isConnecting ? "dc_bt/unable_to_connect_error" : "dc_bt/dc_error_code_dict_full"),
    };

    /// <summary>For notices, which have less room.</summary>
    /// <inheritdoc cref="GetErrorMessage"/>
    public static string GetShortErrorMessage(int errorCode, string? errorMsg, bool isConnecting = false)
        => isConnecting && errorCode is 1 or 2 ? LocalizeHelper.Get("dc_bt/trouble_connecting") : GetErrorMessage(errorCode, errorMsg, isConnecting);

    /// <summary>For dialogs: below the text stands the name by which support knows the error, if it has one.</summary>
    /// <inheritdoc cref="GetErrorMessage"/>
    public static string GetErrorMessageWithName(int errorCode, string? errorMsg, bool isConnecting = false)
    {
        var text = GetErrorMessage(errorCode, errorMsg, isConnecting);
        return (FindName(errorCode) ?? (IsName(errorMsg) ? errorMsg : null)) is { Length: > 0 } name ? $"{text}\n\n{name}" : text;
    }

    private static bool IsName(string? text) => text?.All(character => char.IsAsciiLetterUpper(character) || char.IsAsciiDigit(character) || character == '_') == true;

    private static string? FindText(int errorCode) => errorCode switch
    {
        0 => "common/success",
        1 or 2 or 5 => "dc_bt/dc_error_code_dict_full",
        LinkStatusCode.CHARACTERISTIC_ACCESS_DENIED => "dc_bt/unable_to_connect_error",
        LinkStatusCode.CONNECT_ERROR_NO_CHARACTERISTIC => "dc_bt/unable_to_connect_error",
        LinkStatusCode.SCAN_FOUND_NO_DEVICES_ERROR => "dc_bt/unable_to_connect_error",
        10 => "dc_bt/timeout_exceeded",
        11 => "dc_bt/dc_disconnected",
        34 => "dc_bt/error_reconnect",
        73 => "dc_bt/error_trouble_downloading",
        LinkStatusCode.CONNECT_ERROR_GATT => "dc_bt/trouble_enable_bluetooth",
        LinkStatusCode.BT_CONNECT_FAIL_MISSING_PERIPHERAL => "dc_bt/error_dict_not_found",
        148 => "dc_bt/battery_low",
        LinkStatusCode.SEND_FW_REQUEST_ERROR => "dc_bt/error_trouble_updating",
        LinkStatusCode.SEND_FW_SEND_ERROR => "dc_bt/error_trouble_updating",
        LinkStatusCode.SEND_STARTUP_IMAGE_ERROR => "dc_bt/error_trouble_updating",
        RefreshFirmwareResponse.ErrorCodes.NO_INTERNET => "profile/internet_not_on_string",
        _ => null,
    };

    private static string? FindName(int errorCode) => errorCode switch
    {
        19 => "DEVICE_INCORRECT_MESSAGE_LENGTH_OR_INVALID_FORMAT",
        36 => "DEVICE_REQUEST_SEQUENCE_ERROR",
        49 => "DEVICE_REQUEST_OUT_OF_RANGE",
        112 => "DEVICE_UPLOAD_DOWNLOAD_NOT_ACCEPTED",
        114 => "DEVICE_GENERAL_PROGRAMMING_FAILURE",
        115 => "DEVICE_WRONG_BLOCK_SEQUENCE_COUNTER",
        LinkStatusCode.PAIR_LOST => "PAIRING_LOST",
        148 => "DEVICE_LOW_BATTERY",
        149 => "DEVICE_WRONG_FILE_SIZE",
        150 => "DEVICE_TRANSFER_TIMEOUT",
        LinkStatusCode.MTU_CHANGE_ERROR => "MTU_CHANGE_ERROR",
        LinkStatusCode.CONNECT_TIMEOUT_ERROR => "CONNECT_TIMEOUT_ERROR",
        ConnectionStatusCodes.STATUS_PAIRING_CANCELLED => "PAIR_FAILED",
        _ => null,
    };

    private static class MessageConcat
    {
        public static string SendBeginError => $"{LocalizeHelper.Get("dc_bt/dc_error_code_dict_full")}\n\n{LocalizeHelper.Get("dc_bt/error_trouble_updating")}";

        public static string Error355 => $"{LocalizeHelper.Get("dc_bt/firmware_error_title_string")}\n{LocalizeHelper.Get("dc_bt/switch_old_bt_mobile")}";
    }
}
