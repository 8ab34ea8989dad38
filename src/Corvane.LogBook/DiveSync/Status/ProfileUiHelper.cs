using System.Globalization;
using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

/// <summary>When an account was synced, in words.</summary>
public static class ProfileUiHelper
{
    public static string FormatLastSyncedString(DateTime dateTime) => dateTime == DateTime.MinValue
        ? LocalizeHelper.Get("sync/never_synced_text")
        : string.Create(CultureInfo.CurrentCulture, $"{LocalizeHelper.Get("sync/last_time_synced_text")} {dateTime:g}");

    public static string FormattedSettingsUserVisibleLastTimeSynced(UserAccount account) => FormatLastSyncedString(account.LastSynced ?? DateTime.MinValue);

    /// <param name="dateTime">Of the last sync that did not fail; the earliest time when there was none.</param>
    public static string FormatSyncFailedString(DateTime dateTime, int errorCode)
        => string.Create(CultureInfo.CurrentCulture, $"{LocalizeHelper.Get("sync/failed_text")}{(dateTime == DateTime.MinValue ? "" : $" {dateTime:g}")} (error {errorCode})");
}
