/*
 * Turns actions in the application into named events and hands them to `FirebaseAnalyticsAPI`,
 * which gathers and posts them. Events pass through `PushEvent`, which reads the consent of the
 * open account anew before it queues anything. Sign-ins take a detour: they wait in a list until
 * `LearnDiveCount` brings the number of dives. Opening another account forgets that number, so
 * `LearnDiveCount` has to be called again after each change of `ActiveUserAccount`.
 */
using System.Globalization;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;

namespace Corvane.LogBook.Usage;

/// <summary>
/// Collects events about the use of the application, each with a few coarse parameters. Keeps none without the diver's consent.
/// </summary>
internal sealed class AppBehaviourAnalyticsTracker : IUsage, IDisposable
{
    private const string Unknown = "unknown";

    private readonly FirebaseAnalyticsAPI _queue;
    private readonly IProductAnalytics _productAnalytics;
    private readonly bool _isForDevelopment;
    /// <summary>
    /// Sign-ins that still wait for a dive count, with the account name to match them against the
    /// open account.
    /// </summary>
    private readonly List<(UserActions Action, string AccountName)> _logins = [];
    /// <summary>
    /// Null from the moment an account is set until its dives have been read. Zero is a real count
    /// and lets sign-ins through.
    /// </summary>
    private int? _diveCount;
    /// <summary>
    /// The answer found last, kept so that `LearnConsent` can tell a change from a repetition.
    /// </summary>
    private bool _hasConsent;

    public AppBehaviourAnalyticsTracker(CloudDeployment deployment, IProductAnalytics? productAnalytics = null, bool? isForDevelopment = null)
    {
        // The queue gets the check itself and not its result, so that consent is read again
        // whenever something might be sent.
        _queue = new(deployment, HasConsent);
        _productAnalytics = productAnalytics ?? new NoProductAnalytics();
        _isForDevelopment = isForDevelopment ?? BuildSettingsSO.Current.IsForDevelopment;
    }

    /// <summary>The open account, whose diver decides whether anything is sent. None while no account is open.</summary>
    public UserAccount? ActiveUserAccount
    {
        get;
        set
        {
            (field, _diveCount) = (value, null);
            // Must come after the assignment above, as it reads the consent of the account that is
            // now open.
            LearnConsent();
        }
    }

    /// <inheritdoc cref="FirebaseAnalyticsAPI.Sent"/>
    public Task Sent => _queue.Sent;

    public void TrackActiveWindow(TrackableWindows trackableWindow)
    {
        // An unspecified screen isn't passed on, so the time of the screen before it keeps
        // running.
        if (trackableWindow != TrackableWindows.NotSpecified) _queue.AddScreenViewEvent(trackableWindow);
    }

    /// <summary>
    /// An event without a custom value carries a frequency of 1 in its place.
    /// </summary>
    public void RegisterUserEvent(UserActions profileAction, string customValue = "")
        => PushEvent($"{profileAction}", customValue.Length > 0 ? new() { ["genericType"] = customValue } : new() { ["frequency"] = 1 });

    /// <summary>Counts the sign-in only when the dives of the account have been read, since their number is sent with it.</summary>
    public void RegisterUserLogin(UserActions userAction, string accountName)
    {
        _logins.Add((userAction, accountName));
        // If the dives were read before the sign-in is reported, no further call may come to
        // release it, so the known count is used at once.
        if (_diveCount is { } count && accountName == ActiveUserAccount?.Username) LearnDiveCount(count);
    }

    public void RegisterBluetoothEvent(BluetoothEvents bluetoothEvent, UsedDiveComputer diveComputer, int customValue, bool isOlder = false)
    {
        var parameters = new OrderedDictionary<string, object> { ["computerType"] = Marked(diveComputer.DeviceName is { Length: > 0 } name ? name : Unknown) };
        if (bluetoothEvent != BluetoothEvents.BT_DiveDownload)
        {
            parameters["firmwareVersion"] = Marked(FirebaseDataAggregationUtil.FirmwareCategory(diveComputer.FirmwareVersion, diveComputer.DeviceName));
            if (diveComputer.FirmwareLanguage is { Length: > 0 } language) parameters["language"] = Marked(language);
        }

        parameters["genericType"] = isOlder ? "LegacyBTPath" : "NewBTPath";
        // A download always carries its number of dives, a first connection only if the number
        // isn't negative: 0 is sent, -1 is left out. Other Bluetooth events ignore `customValue`.
        if (bluetoothEvent == BluetoothEvents.BT_DiveDownload || (bluetoothEvent == BluetoothEvents.BT_FirstConnect && customValue >= 0)) AddDiveCount(parameters, customValue);
        PushEvent($"{bluetoothEvent}", parameters);
    }

    public void RegisterError(string errorEventName, int errorCode)
        => PushEvent(errorEventName, new() { ["errorCode"] = errorCode.ToString(CultureInfo.InvariantCulture), ["platform"] = Platform });

    public void RegisterDiveView(bool edited) => PushEvent("Dive Edit Event", new() { ["diveView"] = edited ? "edited" : "viewed" });

    public void RegisterLanguageChanged() => PushEvent("Language Change Event", new() { ["languageChanged"] = "Language Changed" });

    public void ApplicationFocusChanged(bool hasFocus) => _queue.ApplicationFocusChanged(hasFocus);

    /// <summary>Reads whether the diver agrees. If that has changed, everything gathered before is dropped.</summary>
    public void LearnConsent()
    {
        // Without an open account there is no consent.
        var hasConsent = ActiveUserAccount is { } account && new AccountConsents(account.Config).AllowsAnalytics;
        // This runs before each event, so without the early return every event would empty the
        // queue of those before it.
        if (hasConsent == _hasConsent) return;
        _hasConsent = hasConsent;
        _queue.Clear();
    }

    /// <summary>To be called when the dives of the open account have been read.</summary>
    public void LearnDiveCount(int count)
    {
        _diveCount = count;
        // Only sign-ins under the name of the open account are sent. The others are dropped with
        // the list below, since this count isn't theirs.
        foreach (var (action, accountName) in _logins)
        {
            if (accountName == ActiveUserAccount?.Username) PushLogin(action, count);
        }

        _logins.Clear();
    }

    public void Dispose() => _queue.Dispose();

    private static string Platform => CVCApp.Player;

    private bool HasConsent()
    {
        LearnConsent();
        return _hasConsent;
    }

    private void PushLogin(UserActions userAction, int count)
    {
        var parameters = new OrderedDictionary<string, object>
        {
            ["language"] = Marked(Settings.DisplayLanguage is { Length: > 0 } language ? language : Unknown),
            ["platform"] = Platform,
        };
        AddDiveCount(parameters, count);
        PushEvent($"{userAction}", parameters);
        // This service is called directly and not through `PushEvent`, so it needs a consent check
        // of its own.
        if (HasConsent()) _productAnalytics.Track("UserLogin", new Dictionary<string, string> { ["platform"] = "mobile" });
    }

    private void AddDiveCount(OrderedDictionary<string, object> parameters, int count)
    {
        // The number is sent as it is. Only the category, being a text, can bear the mark of a
        // development build.
        parameters["diveCount"] = count;
        parameters["diveNumRange"] = Marked(FirebaseDataAggregationUtil.DiveCountCategory(count));
    }

    private void PushEvent(string eventName, OrderedDictionary<string, object> parameters)
    {
        if (HasConsent()) _queue.AddEventToQueue(eventName, parameters);
    }

    /// <summary>Marks texts from development builds, so that they are not mistaken for those of divers.</summary>
    private string Marked(string text) => _isForDevelopment ? text + "_debug" : text;
}
