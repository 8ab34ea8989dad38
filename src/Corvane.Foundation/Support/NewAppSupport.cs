using Newtonsoft.Json;

namespace Corvane.Foundation;

/// <summary>
/// What the maker tells all installations: that there is a successor of this application, of which the diver is reminded
/// now and then, and how the sync service is. Times are minutes since 1970.
/// </summary>
public static class NewAppSupport
{
    private const string PROMPT_LAST_SHOWED_KEY = "LastNewAppReminder";
    private const string PROMPT_DISPLAY_INTERVAL_KEY = "PromptInterval";
    private const string ENABLE_EXPORT_KEY = "EnableExport";
    private const string LAST_SERVER_STATUS_CHECK_KEY = "LastServerStatus2Check";
    private const string SERVER_STATUS_CHECK_INTERVAL_MIN_KEY = "ServerStatusCheckInterval";
    private const string SERVICE_STATUS_KEY = "ServiceStatus";
    private const string SERVICE_STATUS_MESSAGE = "ServiceStatusMessage";

    /// <summary>Dives may be handed over to the successor.</summary>
    public static bool EnableExport => Preferences.GetInt(ENABLE_EXPORT_KEY) == 1;

    /// <summary>Anything but 0 means that <see cref="SyncServiceStatusMessage"/> is to be shown.</summary>
    public static int SyncServiceStatus => Preferences.GetInt(SERVICE_STATUS_KEY);

    public static string SyncServiceStatusMessage => Preferences.GetText(SERVICE_STATUS_MESSAGE);

    /// <summary>Asks the cloud for news if it is time to. After a failure the next request isn't sent any sooner.</summary>
    /// <param name="request">None while there is no cloud to ask; nothing changes then. Answers nothing when it fails.</param>
    public static async Task CheckForNewApp(Func<Task<StatusContainerResponse?>>? request)
    {
        var now = (int)(MachinePorts.Clock.GetUtcNow().ToUnixTimeSeconds() / 60);
        if (request is null || now < Due(LAST_SERVER_STATUS_CHECK_KEY, SERVER_STATUS_CHECK_INTERVAL_MIN_KEY)) return;

        // The answer brings another interval, which counts only from the next reminder on.
        var nextPromptTime = Due(PROMPT_LAST_SHOWED_KEY, PROMPT_DISPLAY_INTERVAL_KEY);
        Preferences.SetInt(LAST_SERVER_STATUS_CHECK_KEY, now);
        if (await request() is not { } answer) return;
        Preferences.SetInt(PROMPT_DISPLAY_INTERVAL_KEY, answer.promptInterval);
        Preferences.SetInt(ENABLE_EXPORT_KEY, answer.enableExport ? 1 : 0);
        Preferences.SetInt(SERVER_STATUS_CHECK_INTERVAL_MIN_KEY, answer.serverCheckFrequencyMin);
        Preferences.SetInt(SERVICE_STATUS_KEY, answer.syncServiceStatus);
        Preferences.SetText(SERVICE_STATUS_MESSAGE, answer.syncServiceStatusMessage ?? "");
        LogManager.Trace("Received Status Container\n" + answer.ToJson(Formatting.Indented), LogManager.LOGLEVEL.DEBUG);
        if (!answer.status || now < nextPromptTime) return;
        Preferences.SetInt(PROMPT_LAST_SHOWED_KEY, now);
        DialogManagerTool.Add(() => LinkUserToNewApp(answer.url ?? ""), QueuePriority.High);
    }

    private static async Task LinkUserToNewApp(string url)
    {
        // The two terms are swapped: "new_app_title" holds the long text, and "new_app_body" the title.
        var reminder = new Alert("profile/new_app_title", "profile/new_app_body", AlertIcon.None, "Dive Corvane", "common/l_continue");
        if (await MachinePorts.Dialogs.Show(reminder) == AlertAnswer.Affirmed) await ApplicationDialogues.OpenPage(url);
    }

    private static long Due(string last, string interval) => (long)Preferences.GetInt(last) + Preferences.GetInt(interval);
}
