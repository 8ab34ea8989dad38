using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.Details;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;

namespace Corvane.TestKit;

/// <summary>
/// One installation of a trial, in a process of its own: the program without its window. It does what the lines say that it
/// reads, several at once if they come so, and answers each.
/// </summary>
internal sealed class InstalledProgram : IDisposable
{
    public const string Argument = "installation";

    private const string Account = "ines";
    private static readonly TimeSpan Moment = TimeSpan.FromMilliseconds(100);

    private readonly PumpedMainLoop _loop = new();
    private readonly ScriptedPorts _ports = new();

    private SQLiteConnectionReference? _file;
    private LocalCache? _cache;
    private ProfileController? _profile;
    private CloudClient? _cloud;
    private SyncThreadController? _runs;
    private StreamWriter? _log;
    private int _working;
    private bool _hasEnded;

    public static void Run()
    {
        CommitCounter.Install();
        OrrerySyncSetup.InitOrrerySync();
        Web.UseNetworkBehind(network => new InstalledLine(network));
        using var program = new InstalledProgram();
        program.Serve();
    }

    public void Dispose()
    {
        _ports.Dispose();
        _loop.Dispose();
    }

    private void Serve()
    {
        new Thread(TakeOrders) { IsBackground = true }.Start();
        while (!_hasEnded)
        {
            // What is delayed happens at once, as soon as nothing else does.
            if (!_loop.PumpNext(_working > 0 ? 2 : 1000) && _working > 0 && InstalledLine.Underway == 0 && IsPoolIdle()) _loop.Advance(Moment);
        }
    }

    private void TakeOrders()
    {
        while (Console.In.ReadLine() is { } line) _loop.Post(() => _ = Obey(line.FromJson<TrialOrder>()!));
        _loop.Post(() => _hasEnded = true);
    }

    private static bool IsPoolIdle()
    {
        ThreadPool.GetMaxThreads(out var most, out _);
        ThreadPool.GetAvailableThreads(out var free, out _);
        return most == free && ThreadPool.PendingWorkItemCount == 0;
    }

    private async Task Obey(TrialOrder order)
    {
        _working++;
        var answer = new TrialAnswer(order.Number);
        try
        {
            _loop.Clock.IsAhead += order.Clock - _loop.Clock.GetUtcNow();
            answer = await Do(order, answer);
        }
        catch (Exception ex)
        {
            answer = answer with { Error = ex.ToString() };
        }

        _working--;
        answer = answer with { Clock = _loop.Clock.GetUtcNow().UtcDateTime, EditClock = RemoteDateTime.UtcNow };
        Console.Out.WriteLine(answer.ToJson());
    }

    private async Task<TrialAnswer> Do(TrialOrder order, TrialAnswer answer)
    {
        switch (order.What)
        {
            case TrialWork.Open:
                await Open(order);
                break;
            case TrialWork.Close:
                await Close();
                return answer;
            case TrialWork.Edit:
                return answer with { Written = Edit(order) };
            case TrialWork.SetStart:
                return answer with { Written = SetStart(order) };
            case TrialWork.Delete:
                await Delete(order);
                break;
            case TrialWork.TakeIn:
                await TakeIn(order);
                break;
            case TrialWork.LearnTime:
                await LearnTime();
                return answer;
            case TrialWork.Sync:
                CommitCounter.KillBefore(order.Copy);
                answer = answer with { Error = await Sync() };
                CommitCounter.KillBefore(0);
                break;
            case TrialWork.Look:
                break;
            default:
                throw new NotSupportedException($"{order.What}");
        }

        return answer with { State = await Look() };
    }

    private async Task Open(TrialOrder order)
    {
        InstalledLine.Name = order.DeviceId!;
        Environment.SetEnvironmentVariable("TZ", order.TimeZone);
        TimeZoneInfo.ClearCachedData();
        PersistentData.Folder = order.Folder!;
        RemoteDateTime.SetOffsetMs(0);
        Directory.CreateDirectory(order.Folder!);
        _log = new(Path.Combine(order.Folder!, "log.txt"), append: true) { AutoFlush = true };
        LogManager.Sink = (_, line) =>
        {
            lock (_loop) _log?.WriteLine(line);
        };
        Preferences.Open(order.Folder);
        Preferences.SetText(SettingDefinitions.DEVICE_UNIQUE_ID_KEY, order.DeviceId!);
        Settings.Initialize();
        UserAccount.UniqueDeviceId = Settings.DeviceUniqueIdentifier;

        _cloud = CloudClient.Start(order.Cloud!);
        var accounts = new UserAccounts();
        var account = accounts.GetLocalAccount(Account) ?? accounts.CreateAccount(Account, Account, "ines@example.com");
        account.Config.Change(config => (config.IdentityId, config.AuthWebToken, config.WorkOnline) = (order.IdentityId, order.WebToken!, true));

        _file = new();
        var store = new DataService(_file);
        _cache = new(store);
        var selection = new SelectionState();
        _profile = new(_cache, _file, selection, accounts);
        _runs = new(selection);
        _profile.Sync = new SyncController(_runs, _cache, store, new SyncCloud(_cloud!.Login));
        await _profile.SwitchProfileToActive(account);
        await _profile.Care;
    }

    private async Task Close()
    {
        if (_profile is null) return;
        await _profile.CloseAsync();
        KeepReport();
        _profile.Dispose();
        _file!.Dispose();
        _profile = null;
        lock (_loop)
        {
            _log?.Dispose();
            _log = null;
        }
    }

    private Dictionary<string, TextState> Edit(TrialOrder order)
    {
        var (id, field) = (FindKey(order.Dive), order.Field!);
        if (TextState.Gases.Contains(field)) EditTank(id, TextState.TankOf(field), tank => tank.SetGas(_cache!, order.Copy % tank.Gases.Count));
        else if (field == nameof(DiveLogDetails.TankProfileData)) EditTank(id, order.Copy, tank => tank.SetPressure(_cache!, isStart: true, order.Text!));
        else DiveEdits.Apply(_cache!, [id], details => (XMLNode)typeof(DiveLogDetails).GetProperty(field)!.GetValue(details)!, order.Text);
        string[] written = field == nameof(DiveLogDetails.TankProfileData) && order.Copy == TextState.TypedTank ? [nameof(DiveLogDetails.Tank4PressureStart)] : [field];
        return _cache!.GetDiveLog(id) is { } dive ? written.ToDictionary(name => name, name => TextState.Of(name, dive.DiveLogDetails)) : [];
    }

    private void EditTank(string id, int tank, Action<TankView> edit)
    {
        if (_cache!.GetDiveLog(id) is { } dive && TankView.ReadProfile(dive) is { } profile)
            edit(new(dive, profile, tank, isRebreatherTank: false));
    }

    private Dictionary<string, TextState> SetStart(TrialOrder order)
    {
        var id = FindKey(order.Dive);
        if (_cache!.GetDiveLog(id)?.DiveLogDetails is not { } details) return [];
        // The screen sets day and time one after the other, which would be two words.
        DiveStart.Edit(details, order.Start);
        _cache.UpdateDiveLogDetails(details);
        return new() { [Word.Start] = new($"{details.DiveDate:s}", details.DateAndTime.Timestamp) };
    }

    private Task Delete(TrialOrder order) => _cache!.DeleteAsync([FindKey(order.Dive)]);

    /// <summary>The dive's own log comes first.</summary>
    private string FindKey(int dive)
        => _cache!.GetDiveLogList().Select(DiveLogSerialNumberUtil.GetDiveID).Where(key => TrialDives.NameOf(key) == TrialDives.NameOf(dive)).Min(StringComparer.Ordinal) ?? "";

    private async Task TakeIn(TrialOrder order)
    {
        var import = await _cache!.UpsertLogDataAsync([order], order => [TrialDives.Log(order.Dive, order.Copy)], DiveOrigin.File);
        if ((import.StoreError ?? import.Failures.Select(failure => failure.Error).FirstOrDefault()) is { } error) throw error;
    }

    private Task LearnTime() => _cloud!.Guests.GetServerStatusAsync(_loop.Clock.GetUtcNow().ToUnixTimeMilliseconds());

    /// <summary>Answers why it has failed.</summary>
    private async Task<string?> Sync()
    {
        KeepReport();
        var end = new TaskCompletionSource<SyncProcessContext>();
        _runs!.OnSyncFlowSuccess += end.SetResult;
        _runs.OnSyncFlowError += end.SetResult;
        try
        {
            if (!_profile!.PerformSync(_profile.Session!.Account)) return "It did not begin.";
            var run = await end.Task;
            if (run.SyncV3Result is { StatusCode: not SyncV3Result.STATUS_SUCCESS } result) return $"Status {result.StatusCode}: {result.SyncFailReason}";
            // Here are no others to be told of it.
            await UserSyncPersistentState.Complete(run);
            return null;
        }
        finally
        {
            _runs.OnSyncFlowSuccess -= end.SetResult;
            _runs.OnSyncFlowError -= end.SetResult;
        }
    }

    /// <summary>Saves the report of the sync before this one, as the program itself keeps only the last.</summary>
    private static void KeepReport()
    {
        var report = Path.Combine(UserAccountsPersistence.DefaultUsersPath, Account, SyncDiagnosticUtil.ReportFileName);
        if (File.Exists(report)) File.AppendAllText(Path.Combine(PersistentData.Folder, "reports.txt"), File.ReadAllText(report));
    }

    private async Task<LogBookState> Look()
    {
        await _cache!.FlushAsync();
        var file = _file!.Connection!;
        return await Task.Run(() => LogBookState.Read(file));
    }
}
