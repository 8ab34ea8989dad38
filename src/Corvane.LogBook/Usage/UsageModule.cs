/*
 * Connects the tracker to the application's events for as long as the module lives. The
 * constructor installs the tracker as MachinePorts.Usage and subscribes; Dispose undoes both. A
 * session event sets the active account and clears _isLoaded, after which the first successful
 * load of that account's dives is counted and summarised.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.Details;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Usage;

/// <summary>
/// Counts how the application is used, if the diver of the open account agrees. Takes the place of <see cref="MachinePorts.Usage"/>.
/// </summary>
internal sealed class UsageModule : IDisposable
{
    /// <summary>
    /// Read by the initializer, before the constructor body replaces the port, so that Dispose can
    /// put it back.
    /// </summary>
    private readonly IUsage _former = MachinePorts.Usage;
    private readonly ProfileController _profileController;
    private readonly ILocalCache _localCache;
    private readonly DiveDetailsAnalysisManager? _summaries;
    /// <summary>
    /// True once the dives of the active account have been counted; later loads are then ignored.
    /// </summary>
    private bool _isLoaded;

    /// <param name="login">None where there is no cloud.</param>
    public UsageModule(CloudDeployment deployment, LambdAuthLogin? login, ProfileController profileController, ILocalCache localCache)
    {
        (_profileController, _localCache) = (profileController, localCache);
        if (login is not null) _summaries = new(login);
        Tracker = new(deployment);
        MachinePorts.Usage = Tracker;
        profileController.SessionChanged += FollowAccount;
        localCache.OnLoadingProgressFinished += LearnDives;
        DiveEdits.DiveEdited += LearnEdit;
        Settings.displayLanguageChanged += Tracker.RegisterLanguageChanged;
    }

    public AppBehaviourAnalyticsTracker Tracker { get; }

    /// <summary>
    /// The handlers are removed and the former port is restored before the tracker is disposed, so
    /// that neither leads to a disposed tracker.
    /// </summary>
    public void Dispose()
    {
        _profileController.SessionChanged -= FollowAccount;
        _localCache.OnLoadingProgressFinished -= LearnDives;
        DiveEdits.DiveEdited -= LearnEdit;
        Settings.displayLanguageChanged -= Tracker.RegisterLanguageChanged;
        MachinePorts.Usage = _former;
        Tracker.Dispose();
    }

    /// <summary>
    /// A null session leaves the active account in place, so signing out and in again with the same
    /// account counts as no new login.
    /// </summary>
    private void FollowAccount(AccountSession? session)
    {
        // The same account may go on in a new session.
        if (session is null || session.Account == Tracker.ActiveUserAccount) return;
        // Has to be read before the next line overwrites the account; the first account of a run
        // is a login but no switch.
        var isSwitch = Tracker.ActiveUserAccount is not null;
        (Tracker.ActiveUserAccount, _isLoaded) = (session.Account, false);
        if (isSwitch) Tracker.RegisterUserEvent(UserActions.UA_SwitchedAccount);
        Tracker.RegisterUserLogin(UserActions.UA_Login, session.Account.Username);
    }

    private void LearnDives(LoadDivesReport report)
    {
        if (_isLoaded || report.Exception is not null || _profileController.Session is not { } session || session.Account != Tracker.ActiveUserAccount) return;
        _isLoaded = true;
        var dives = _localCache.GetDiveLogList();
        Tracker.LearnDiveCount(dives.Count);
        _ = _summaries?.UpdateDetailsAnalytics(dives, session);
    }

    private void LearnEdit() => Tracker.RegisterDiveView(edited: true);
}
