/*
 * Plays one device of an account: a log book in a folder of its own, with the cache, session and
 * sync controller that work on it. The constructor loads the cache from the database and lets the
 * runs report into Events. Import, Note and Begin call Use first, because the settings are shared
 * between installations; a test that works on Cache directly has to call Use itself. Asynchronous
 * work gets done by pumping the loop, which belongs to the caller, as do the settings.
 */
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSync;

/// <summary>
/// One installation of an account, with its own log book and device id. All of a test share the clock and the main loop; what
/// the application knows once to a process changes hands with <see cref="Use"/>.
/// </summary>
internal sealed class SyncedInstallation : IDisposable
{
    private readonly PumpedMainLoop _loop;
    private readonly FreshSettings _settings;
    private readonly string _folder;

    public SyncedInstallation(LocalCloud cloud, ServiceCredentials account, string folder, PumpedMainLoop loop, FreshSettings settings)
    {
        (_loop, _settings, _folder) = (loop, settings, Directory.CreateDirectory(folder).FullName);
        // Comes before the store and the cache are made, so that they do not start under the
        // settings of the installation built last.
        Use();
        Store = LogBookFile.Open(Path.Combine(folder, "dives.db"));
        Cache = new(Store);
        loop.PumpUntil(Cache.DataServiceUpdatedAsync());
        Session = account.OpenSession();
        Flow = new(Selection);
        Controller = new(Flow, Cache, Store, new SyncCloud(new(cloud.Deployment)));
        Flow.OnSyncFlowStart += _ => Events.Add("start");
        // The number is the controller's count at the moment of the call: "success 0" says that it
        // had let go of the run before the listeners heard.
        Flow.OnSyncFlowSuccess += _ => Events.Add($"success {Controller.ActiveSyncContextCount}");
        Flow.OnSyncFlowError += run => Events.Add($"{(run.IsCancelled ? "cancelled" : "error")} {Controller.ActiveSyncContextCount}");
    }

    public DataService Store { get; }

    public LocalCache Cache { get; }

    public AccountSession Session { get; }

    public SelectionState Selection { get; } = new();

    public SyncThreadController Flow { get; }

    public SyncController Controller { get; }

    /// <summary>What the listeners of the runs have heard.</summary>
    public List<string> Events { get; } = [];

    public IReadOnlyList<DiveLog> Dives => Cache.GetDiveLogList();

    public SyncedInstallation Use()
    {
        _settings.Restart(_folder);
        return this;
    }

    public IReadOnlyList<string> Import(params IEnumerable<DiveLog> dives)
    {
        Use();
        return _loop.PumpUntil(Cache.UpsertLogDataAsync([.. dives], dive => [new("cv-qnf", NativeLogWriter.Write(dive))], DiveOrigin.File)).Ids;
    }

    public void Note(string diveId, Action<DiveLogDetails> edit)
    {
        Use();
        var details = Cache.GetDiveLog(diveId)!.DiveLogDetails;
        edit(details);
        Cache.UpdateDiveLogDetails(details);
        _loop.PumpUntil(Cache.FlushAsync());
    }

    /// <summary>A whole run, however it ends.</summary>
    public SyncProcessContext Sync()
    {
        var run = Begin();
        // The status is that of this run, the count that of all the controller's runs, so an
        // earlier one still active is waited for too.
        _loop.PumpUntil(() => run.ProcessMessageStatus is not null && Controller.ActiveSyncContextCount == 0);
        _loop.PumpAll();
        return run;
    }

    public SyncProcessContext Begin() => Use().Controller.Sync(Session, Task.CompletedTask) ?? throw new InvalidOperationException("A sync runs already.");

    /// <summary>What closing the account does.</summary>
    public void Close() => _loop.PumpUntil(Session.EndAsync());

    public void Dispose()
    {
        // Ending the session pumps the loop, so a test has to dispose its installations before the
        // loop.
        Close();
        Session.Dispose();
        Store.Dispose();
    }
}
