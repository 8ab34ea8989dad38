/*
 * Sets up a signed-in diver whose log book syncs with a cloud in a temporary folder, for
 * measuring. The constructor builds folder, cloud, store, controllers and account in the order in
 * which they need each other, and ends by making the account's profile active. Sync then runs one
 * sync to its end, and BeginEmpty gives the account a new database. Both go through OnMainThread,
 * which holds the caller until the work is done.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Corvane.TestKit;

namespace Corvane.Benchmarks;

/// <summary>A diver with a log book and a cloud on this machine, and what went to that cloud.</summary>
internal sealed class SyncedDiver
{
    private readonly TemporaryFolder _folder = new();
    private readonly LocalCloud _cloud;
    private readonly SQLiteConnectionReference _file = new();
    private readonly ProfileController _profile;
    private readonly SyncThreadController _runs;
    private readonly UserAccount _account;

    public SyncedDiver()
    {
        LogManager.Sink = (_, _) => { };
        // This is static and so holds for the whole process. It is set before the store and the
        // account are made.
        PersistentData.Folder = _folder.File("data");
        _cloud = new(_folder.File("cloud"));
        AppDomain.CurrentDomain.ProcessExit += (_, _) => _folder.Dispose();
        Store = new(_file);
        Cache = new(Store);
        var selection = new SelectionState();
        _runs = new(selection);
        _profile = new(Cache, _file, selection) { Sync = new SyncController(_runs, Cache, Store, new SyncCloud(new(_cloud.Deployment))) };
        _account = UserAccounts.CreateNewUserAccount("ines", "Ines", "ines@example.com");
        var signedIn = _cloud.SignIn("ines@example.com");
        // The account has its identity, its token and WorkOnline before the profile is switched to
        // it below.
        _account.Config.Change(config => (config.IdentityId, config.AuthWebToken, config.WorkOnline) = (signedIn.IdentityId, signedIn.Token, true));
        Traffic = new(_cloud, signedIn.IdentityId!);
        OnMainThread(() => _profile.SwitchProfileToActive(_account));
    }

    public DataService Store { get; }

    public LocalCache Cache { get; }

    public SyncTraffic Traffic { get; }

    public string DatabasePath => _account.Config.DatabaseFilePath;

    public CloudRecords InCloud => _cloud.RecordsOf(_account.Config.IdentityId!);

    /// <summary>As in the application, the commands come from the main thread.</summary>
    public static void OnMainThread(Func<Task> work) => EventProcessor.instance.Run(work).Wait();

    public void Sync() => OnMainThread(async () =>
    {
        // Ends with whichever event comes first, success or error. The handlers are added before
        // the sync begins, or a quick one could end unheard and the wait would last for ever.
        var end = new TaskCompletionSource<SyncProcessContext>();
        _runs.OnSyncFlowSuccess += end.SetResult;
        _runs.OnSyncFlowError += end.SetResult;
        if (!_profile.PerformSync(_account)) throw new InvalidOperationException("The sync does not begin.");
        var run = await end.Task;
        // As whoever decides when to sync does it.
        if (run.GetLatestModifiedDateTime() is var latest && latest > DateTime.MinValue) _account.SyncLastKnownModifiedDateTimeAssumeUtc = latest;
        var result = run.SyncV3Result;
        // This delegate equals the one added, having the same target and method, so it is found
        // and removed. Left in place, it would set a finished source's result at the next sync,
        // which throws. The status is looked at afterwards, so a run that ended in failure has its
        // handlers removed too.
        _runs.OnSyncFlowSuccess -= end.SetResult;
        _runs.OnSyncFlowError -= end.SetResult;
        if (result.StatusCode != SyncV3Result.STATUS_SUCCESS) throw new InvalidOperationException($"The sync fails: {result.SyncFailReason}");
    });

    /// <summary>A new log book, as an installation has it before its first sync.</summary>
    public void BeginEmpty() => OnMainThread(() => _profile.NewDatabaseForAccount(_account));
}
