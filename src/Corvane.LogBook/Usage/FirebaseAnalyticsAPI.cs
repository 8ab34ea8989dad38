/*
 * Collects events and screen times in memory and posts them as one JSON payload once there are
 * enough. Each new event, each reported screen and each loss of focus leads to `SendEventPayload`,
 * which asks `ShouldSendPayload` and then empties both stores. Posts run in the background, joined
 * in `Sent`, and `Clear` cancels them through the token they were started with.
 */
namespace Corvane.LogBook.Usage;

/// <summary>Gathers events and posts several together to the usage service, where the deployment names one.</summary>
/// <param name="mayLeave">Whether the diver has agreed that events are sent.</param>
internal sealed class FirebaseAnalyticsAPI(CloudDeployment deployment, Func<bool> mayLeave) : IDisposable
{
    public const string SessionID = "session_id";
    public const int MinEventsToSend = 5;

    /// <summary>
    /// The lower threshold for when the application loses focus: three events are then enough,
    /// where otherwise five are needed.
    /// </summary>
    private const int MinEventsToSendAtOnce = 3;
    private static readonly TimeSpan LongestPost = TimeSpan.FromMinutes(1);
    /// <summary>
    /// Screen time beyond this is sent even if no event is waiting.
    /// </summary>
    private static readonly TimeSpan ScreenTimeWorthSending = TimeSpan.FromMinutes(1);

    private readonly FBAPISessionTracker _sessionTracker = new();
    private readonly FBAPIScreenViewTracker _screenViewTracker = new();
    private readonly List<FirebaseAnalyticsEvent> _unsentEvents = [];
    /// <summary>
    /// Replaced at each `Clear`, because a cancelled source can't be used again and later posts
    /// need a fresh token.
    /// </summary>
    private CancellationTokenSource _cleared = new();

    /// <summary>Completes when nothing is being sent any more. Never fails.</summary>
    public Task Sent { get; private set; } = Task.CompletedTask;

    public void AddEventToQueue(string eventName, OrderedDictionary<string, object> eventParameters)
    {
        // Set when the event is added, so that it keeps the id of its own sitting even if it is
        // sent in a later one.
        eventParameters[SessionID] = _sessionTracker.SessionID;
        _unsentEvents.Add(new(eventName, eventParameters));
        SendEventPayload(requestForcePush: false);
    }

    public void AddScreenViewEvent(TrackableWindows screen)
    {
        // Comes first because it closes the time of the screen just left, which the check for
        // sending then includes.
        _screenViewTracker.UpdateScreenViewData(screen);
        SendEventPayload(requestForcePush: false);
    }

    public void ApplicationFocusChanged(bool hasFocus)
    {
        _sessionTracker.ApplicationFocusChanged(hasFocus);
        if (!hasFocus) SendEventPayload(requestForcePush: true);
    }

    /// <summary>Drops what was gathered, and cancels what is being sent.</summary>
    public void Clear()
    {
        _cleared.Cancel();
        _cleared.Dispose();
        _cleared = new();
        _unsentEvents.Clear();
        // Called only for its effect: the times are reset and the result is thrown away, so the id
        // doesn't matter.
        _screenViewTracker.FetchAndClearScreenTimes("");
    }

    public void Dispose()
    {
        _cleared.Cancel();
        _cleared.Dispose();
    }

    /// <summary>
    /// Consent must be asked first. The callback may find that it has changed and call `Clear`, and
    /// the counts have to be read after that. `Total` leaves out the screen still in view.
    /// </summary>
    private bool ShouldSendPayload(bool forceRequest) => mayLeave()
        && (_unsentEvents.Count >= (forceRequest ? MinEventsToSendAtOnce : MinEventsToSend) || _screenViewTracker.Total > ScreenTimeWorthSending);

    private void SendEventPayload(bool requestForcePush)
    {
        if (!ShouldSendPayload(requestForcePush)) return;
        var payload = new FirebaseAnalyticsPayload(
            Settings.DeviceUniqueIdentifier, [.. _unsentEvents, .. _screenViewTracker.FetchAndClearScreenTimes(_sessionTracker.SessionID)]);
        // The payload has its own copy of the events. They are dropped here even if the deployment
        // names no service, so the list can't grow without end.
        _unsentEvents.Clear();
        // Joined with the earlier task, so that whoever awaits `Sent` also waits for posts begun
        // before this one.
        if (deployment.Usage is { } service) Sent = Task.WhenAll(Sent, Post(service, payload.ToJson(), _cleared.Token));
    }

    /// <summary>Posts events to the service. If that fails, they are not worth a second try.</summary>
    private async Task Post(Uri service, string payload, CancellationToken cleared)
    {
        var query = $"api_secret={Uri.EscapeDataString(deployment.UsageSecret)}&firebase_app_id={Uri.EscapeDataString(deployment.UsageApplication)}";
        using var late = new CancellationTokenSource(LongestPost, MachinePorts.Clock);
        // Ends the post at whichever comes first, the time limit or a call of `Clear` or
        // `Dispose`.
        using var end = CancellationTokenSource.CreateLinkedTokenSource(late.Token, cleared);
        try
        {
            using var content = new StringContent(payload, new System.Net.Http.Headers.MediaTypeHeaderValue("application/json"));
            using var answer = await Web.ClientForKeys.PostAsync(new Uri($"{service.AbsoluteUri.TrimEnd('/')}/mp/collect?{query}"), content, end.Token).ConfigureAwait(false);
            if (!answer.IsSuccessStatusCode) LogManager.Trace($"The usage service answers with status {(int)answer.StatusCode}.", LogManager.LOGLEVEL.DEBUG);
        }
        catch (Exception ex) when (ex is HttpRequestException or OperationCanceledException)
        {
            // Reached after a network failure, a timeout and a cancellation alike. Catching them
            // here keeps `Sent` from failing.
            LogManager.Trace($"The usage service is not reached: {ex.Message}", LogManager.LOGLEVEL.DEBUG);
        }
    }
}
