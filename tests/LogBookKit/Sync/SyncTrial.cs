using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Accounts;

namespace Corvane.TestKit;

/// <summary>
/// One run of the simulation: some installations of one account live through whatever the seed draws, then all sync until nothing
/// moves, and the <see cref="SyncJudge"/> looks whether anything got lost.
/// </summary>
internal sealed partial class SyncTrial
{
    private const int MostRounds = 12;

    /// <summary>
    /// Texts that came later than the older installation. A new one takes the place of another here: with as many as before,
    /// each seed goes on as it did.
    /// </summary>
    private static readonly string[] UnknownToOlder = [nameof(DiveLogDetails.BreathingGas), nameof(DiveLogDetails.Decompression), nameof(DiveLogDetails.IssueNotes)];

    /// <summary>Short texts and long ones, those of the newest installations too, and the tanks, which are one text.</summary>
    private static readonly string[] Fields =
    [
        nameof(DiveLogDetails.Notes), nameof(DiveLogDetails.Buddy), nameof(DiveLogDetails.Site), nameof(DiveLogDetails.DiveNumber),
        .. UnknownToOlder, nameof(DiveLogDetails.TankProfileData),
    ];

    private static readonly string[] TimeZones = ["UTC", "Pacific/Honolulu", "Asia/Tokyo", "Europe/Rome", "America/New_York", "Pacific/Auckland"];

    private readonly LocalCloud _cloud;
    private readonly TestClock _clock;
    private readonly TrialProcesses _processes;
    private readonly string _folder;
    private readonly Random _random;

    /// <summary>Of its own for the dive that came later, so that known seeds go on as they did.</summary>
    private readonly Random _copiedRandom;

    /// <summary>Likewise for gases, which came later still.</summary>
    private readonly Random _gasRandom;

    private readonly ServiceCredentials _account;
    private readonly TrialDoor _door;
    private readonly SyncJudge _judge = new();
    private readonly List<TrialInstallation> _installations = [];
    private readonly List<string> _steps = [];
    private readonly DateTimeOffset _began;

    /// <param name="clock">The true time, by which the cloud goes.</param>
    /// <param name="folder">Of its own, and empty.</param>
    /// <param name="requests">In the order to which the cloud keeps: that of an earlier run of this seed.</param>
    public SyncTrial(int seed, LocalCloud cloud, TestClock clock, TrialProcesses processes, string folder, IReadOnlyList<string>? requests = null)
    {
        (Seed, _cloud, _clock, _processes, _folder, _random) = (seed, cloud, clock, processes, folder, new Random(seed));
        (_copiedRandom, _gasRandom) = (new(~seed), new(seed ^ 0x3FFFFFFF));
        _account = cloud.SignIn("ines@example.com");
        _door = new(requests ?? []) { Arriving = Arrive };
        cloud.Door = _door;
        _began = clock.GetUtcNow();
        for (var dive = 0; dive < Ids.Length; dive++)
        {
            _judge.HearOwn(Ids[dive], Word.Start, $"{TrialDives.StartOf(dive):s}");
            _judge.HearOwn(Ids[dive], nameof(DiveLogDetails.DiveNumber), TrialDives.NumberOf(dive));
        }
    }

    public int Seed { get; }

    /// <summary>What has happened.</summary>
    public IReadOnlyList<string> Steps => _steps;

    /// <summary>In the order in which the cloud has let them in.</summary>
    public IReadOnlyList<string> Requests => _door.Order;

    private DateTime Now => _clock.GetUtcNow().UtcDateTime;

    /// <summary>Answers what got lost.</summary>
    public async Task<IReadOnlyList<string>> Run()
    {
        try
        {
            for (var i = _random.Next(3, 5); i > 0; i--) await Install();
            for (var i = _random.Next(10, 30); i > 0; i--) await TakeStep();
            _steps.Add("All sync until nothing moves.");
            return await Rest() is { } unrest ? [unrest] : [.. _judge.Judge(LogBooks()), .. await RunOnceMore()];
        }
        catch (TrialFailure failure)
        {
            return [failure.Message];
        }
        finally
        {
            foreach (var installation in _installations)
            {
                if (!installation.Process.IsDead) await installation.Process.Ask(Order(installation, TrialWork.Close));
                _processes.GiveBack(installation.Process);
            }

            _cloud.Door = null;
        }
    }

    private Dictionary<string, LogBookState> LogBooks() => _installations.ToDictionary(one => one.Name, one => one.State);

    /// <summary>Answers what still moved in the end, if anything.</summary>
    private async Task<string?> Rest()
    {
        for (var round = 1; round <= MostRounds; round++)
        {
            var before = Marks();
            foreach (var installation in _installations) await Sync(installation, mustSucceed: true);
            if (Marks() == before) return null;
        }

        return $"After {MostRounds} rounds the log books still change: {Marks()}";
    }

    private async Task<IReadOnlyList<string>> RunOnceMore()
    {
        var faults = new List<string>();
        foreach (var installation in _installations)
        {
            var before = Marks();
            await Sync(installation, mustSucceed: true);
            if (Marks() != before) faults.Add($"One more sync of {installation.Name} still changes something: {before} became {Marks()}");
        }

        return faults;
    }

    private string Marks() => string.Join(' ', _installations.Select(one => $"{one.Name} {one.State.Mark}").Append($"cloud {ReadCloud().Mark[..8]}"));

    private LogBookState ReadCloud() => LogBookState.Read(_cloud.RecordsOf(_account.IdentityId!));

    private async Task Install()
    {
        var name = "ABCD"[_installations.Count].ToString();
        var installation = new TrialInstallation(name, Path.Combine(_folder, name))
        {
            TimeZone = Draw(TimeZones),
            IsAhead = DrawClock(),
            Gains = TimeSpan.FromSeconds(Chance(0.3) ? _random.Next(-20, 20) : 0),
            Process = _processes.Take(),
        };
        _installations.Add(installation);
        _steps.Add($"{name} lives in {installation.TimeZone}, its clock is {installation.IsAhead} ahead and gains {installation.Gains.TotalSeconds} s a day.");
        await Open(installation);
    }

    private async Task Open(TrialInstallation installation)
    {
        if (installation.Process.IsDead)
        {
            _processes.GiveBack(installation.Process);
            installation.Process = _processes.Take();
        }

        var answer = await Ask(installation, Order(installation, TrialWork.Open) with
        {
            Folder = installation.Folder,
            TimeZone = installation.TimeZone,
            DeviceId = installation.DeviceId,
            IdentityId = _account.IdentityId,
            WebToken = _account.Token,
            Cloud = _cloud.Deployment,
        });
        if (answer.IsDead) throw new TrialFailure($"{installation.Name} ended by itself when it was opened.");
    }

    private TrialOrder Order(TrialInstallation installation, TrialWork what) => new(what) { Clock = Now + installation.IsAhead + (_clock.GetUtcNow() - _began).TotalDays * installation.Gains };

    /// <summary>The true time moves on by as much as the order took the installation.</summary>
    private async Task<TrialAnswer> Ask(TrialInstallation installation, TrialOrder order, bool mayFail = false)
    {
        var answer = await installation.Process.Ask(order);
        if (answer.IsDead) return answer;
        if (answer.Error is { } error && !mayFail) throw new TrialFailure($"{installation.Name} could not {order.What}: {error}");
        if (answer.Clock - order.Clock is { Ticks: > 0 } took && !_installations.Any(one => one.IsSyncing)) _clock.Advance(took);
        if (answer.State is { } state) installation.State = state;
        return answer;
    }

    private T Draw<T>(IReadOnlyList<T> from) => from[_random.Next(from.Count)];

    private bool Chance(double chance) => _random.NextDouble() < chance;

    private TimeSpan DrawClock() => _random.Next(10) switch
    {
        < 5 => TimeSpan.Zero,
        < 7 => TimeSpan.FromSeconds(_random.Next(-90, 90)),
        _ => TimeSpan.FromSeconds(_random.Next(-12 * 3600, 12 * 3600)),
    };

    private static string Show(DateTime time) => time.ToString("yyyy-MM-dd HH:mm:ss.fff", CultureInfo.InvariantCulture);
}
