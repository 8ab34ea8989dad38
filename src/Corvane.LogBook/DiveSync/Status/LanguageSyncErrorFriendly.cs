namespace Corvane.LogBook.DiveSync;

/// <summary>What the diver reads about a sync that failed.</summary>
internal static class LanguageSyncErrorFriendly
{
    /// <summary>For each error code a text, or the key of one in the catalogue.</summary>
    public static IReadOnlyDictionary<int, string> ErrorCodeDict { get; } = new Dictionary<int, string>
    {
        [6003] = "Welcome to the Corvane app! Lets get started!",
        [103] = "dc_bt/info_sync_error_103",
    };
}
