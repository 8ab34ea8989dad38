/*
 * Runs syncs of the installations and disturbs them with lost requests, kills, edits and other
 * syncs. Sync enters a Trouble under the device id, sends the order, and shows the cloud and the
 * outcome to the judge. Meanwhile the cloud's door calls Arrive for arriving requests, which
 * counts them, plays the event due at that number and answers a fault, or null for none. A process
 * that died is opened again before the sync counts as over.
 */
namespace Corvane.TestKit;

// Syncs, and what goes wrong with them.
internal sealed partial class SyncTrial
{
    private static readonly string[] AnyFault = [CloudFaults.LostRequest, CloudFaults.LostAnswer, CloudFaults.Cut, "500", "503"];
    private static readonly string[] FaultsOfReading = [.. AnyFault, CloudFaults.LeftOut];
    private static readonly string[] FaultsOfWriting = [.. AnyFault, CloudFaults.OldToken, CloudFaults.LeftOut];

    /// <summary>What is to go wrong with the syncs that run, by the installation's device id.</summary>
    private readonly Dictionary<string, Trouble> _troubles = [];

    private async Task SyncInTrouble(TrialInstallation installation)
    {
        var trouble = new Trouble { FaultRate = Draw([0, 0, 0, 0.05, 0.3]), Seed = _random.Next() };
        var (at, commit) = (_random.Next(1, 15), 0);
        // The numbers 6 to 9 add nothing, which leaves the fault rate alone to make trouble, and
        // that is 0 in three draws of five.
        switch (_random.Next(10))
        {
            case 0:
                trouble.Events.Add(at, () => Kill(installation));
                break;
            case 1:
                commit = _random.Next(1, 8);
                break;
            case 2 or 3:
                trouble.Events.Add(at, () => ActAsDiver(installation));
                break;
            // The condition always holds and only names the others. The installation itself must
            // not be among them: a nested sync would replace its trouble and end its IsSyncing too
            // early.
            case 4 or 5 when _installations.Where(one => one != installation).ToArray() is var others:
                trouble.Events.Add(at, () => Sync(Draw(others)));
                break;
        }

        await Sync(installation, trouble, commit);
    }

    private async Task SyncTogether()
    {
        _steps.Add("All sync at the same time.");
        await Task.WhenAll(_installations.Select(installation => Sync(installation)));
    }

    private Task Kill(TrialInstallation installation)
    {
        _steps.Add($"{installation.Name} is killed at a request.");
        installation.Process.Kill();
        return Task.CompletedTask;
    }

    private async Task Sync(TrialInstallation installation, Trouble? trouble = null, int killBeforeCommit = 0, bool mustSucceed = false)
    {
        // Entered before the order, because requests arrive while Ask still waits. Without a given
        // trouble, the rate is 0 and no event is due.
        lock (_troubles) _troubles[installation.DeviceId] = trouble ?? new();
        installation.IsSyncing = true;
        var answer = await Ask(installation, Order(installation, TrialWork.Sync) with { Copy = killBeforeCommit }, mayFail: !mustSucceed);
        installation.IsSyncing = false;
        lock (_troubles) _troubles.Remove(installation.DeviceId);
        // Syncs that run together may end at the same moment, and they share the steps and the
        // judge.
        lock (_judge)
        {
            _steps.Add($"{installation.Name} has synced{(answer.IsDead ? " and is dead" : answer.Error is { } error ? $" in vain: {error.Split('\n')[0]}" : "")}.");
            _judge.SeeCloud(ReadCloud());
            if (!answer.IsDead) _judge.See(installation.Name, installation.State);
        }

        if (!answer.IsDead) return;
        if (mustSucceed) throw new TrialFailure($"{installation.Name} has ended by itself.");
        // Opening takes a new process and asks it for its state. Until then, State is still that
        // from before the death.
        await Open(installation);
        _judge.SeeAfterKill(installation.Name, installation.State);
    }

    private async Task<string?> Arrive(string device, string function)
    {
        Trouble? trouble;
        lock (_troubles) trouble = _troubles.GetValueOrDefault(device);
        if (trouble is null) return null;
        var (number, ofFunction) = trouble.Count(function);
        if (trouble.Events.TryGetValue(number, out var happen)) await happen();
        // Seed, function and the count within that function decide the fault, so it does not
        // matter how requests of different functions mingle.
        var random = new Random(HashOf($"{trouble.Seed} {function} {ofFunction}"));
        if (random.NextDouble() >= trouble.FaultRate) return null;
        var faults = function.StartsWith("Put", StringComparison.Ordinal) && function != "PutLogdata" ? FaultsOfWriting
            : function.EndsWith("IDs", StringComparison.OrdinalIgnoreCase) ? FaultsOfReading : AnyFault;
        return faults[random.Next(faults.Length)];
    }

    /// <summary>A hash that is the same in every process.</summary>
    private static int HashOf(string text) => text.Aggregate(17, (hash, letter) => unchecked((hash * 31) + letter));

    private sealed class Trouble
    {
        private readonly Dictionary<string, int> _counts = [];

        /// <summary>How many of the requests go wrong.</summary>
        public double FaultRate { get; init; }

        public int Seed { get; init; }

        /// <summary>What happens when the sync makes its n-th request.</summary>
        public Dictionary<int, Func<Task>> Events { get; } = [];

        /// <summary>Numbers a request, among all and among those of its function.</summary>
        public (int OfAll, int OfFunction) Count(string function)
        {
            // Requests may come in parallel. Calls for A, B and A again give (1, 1), (2, 1) and
            // (3, 2), so events count from 1.
            lock (_counts)
            {
                _counts[function] = _counts.GetValueOrDefault(function) + 1;
                return (_counts.Values.Sum(), _counts[function]);
            }
        }
    }
}
