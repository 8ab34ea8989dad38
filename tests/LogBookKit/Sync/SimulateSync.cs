using System.Diagnostics;
using System.Globalization;

namespace Corvane.TestKit;

/// <summary>The program behind ./simulate-sync: many trials, on as many cores as it may have.</summary>
internal static class SimulateSync
{
    public const string Argument = "simulate-sync";
    private const string OneWorld = "one-world";
    private const int FailuresShown = 10;

    /// <summary>Orders of requests, so that a seed that has failed runs again as it did.</summary>
    private static readonly string Kept = Path.Combine("artifacts", "simulate-sync");

    public static async Task<int> Run(string[] args)
    {
        if (args is [OneWorld])
        {
            await RunSeedsFromInput();
            return 0;
        }

        var (seed, jobs) = (Random.Shared.Next(1_000_000), Environment.ProcessorCount);
        int? runs = null;
        var hasSeed = false;
        for (var i = 0; i < args.Length; i++)
        {
            if (args[i] == "--seed") (seed, hasSeed) = (Number(args[++i]), true);
            else if (args[i] == "--jobs") jobs = Number(args[++i]);
            else runs = Number(args[i]);
        }

        return hasSeed && runs is null ? await RunOne(seed) : await RunMany(runs ?? 100, seed, jobs);
    }

    private static int Number(string text) => int.Parse(text, CultureInfo.InvariantCulture);

    /// <summary>Runs one seed, and keeps the log books and logs of its installations.</summary>
    private static async Task<int> RunOne(int seed)
    {
        var folder = Path.GetFullPath(Path.Combine(Kept, $"{seed}"));
        if (Directory.Exists(folder)) Directory.Delete(folder, recursive: true);
        using var world = new TrialWorld();
        var report = await world.Run(seed, folder, ReadRequests(seed));
        Keep(report);
        Console.WriteLine(report);
        Console.WriteLine($"The log books and logs of the installations are in {folder}.");
        return report.Losses.Count == 0 ? 0 : 1;
    }

    private static async Task<int> RunMany(int runs, int seed, int jobs)
    {
        Console.WriteLine($"{runs} runs from seed {seed} on, {jobs} at a time.");
        var (next, done, failed, watch) = (seed, 0, 0, Stopwatch.StartNew());
        await Task.WhenAll(Enumerable.Range(0, Math.Min(jobs, runs)).Select(_ => Task.Run(() =>
        {
            while (Volatile.Read(ref next) < seed + runs)
            {
                using var world = Process.Start(new ProcessStartInfo(DoomedProcess.ProgramPath, [Argument, OneWorld]) { RedirectStandardInput = true, RedirectStandardOutput = true })!;
                while (Interlocked.Increment(ref next) - 1 is var mine && mine < seed + runs)
                {
                    world.StandardInput.WriteLine(mine);
                    var report = world.StandardOutput.ReadLine()?.FromJson<TrialReport>();
                    Note(report ?? new(mine, ["The simulation itself broke off."], [], []));
                    if (report is null) break;
                }

                world.StandardInput.Close();
                world.WaitForExit();
            }
        })));
        Console.WriteLine($"{done} runs in {watch.Elapsed.TotalSeconds:0} s, {failed} with a loss.");
        return failed == 0 ? 0 : 1;

        void Note(TrialReport report)
        {
            lock (watch)
            {
                done++;
                if (report.Losses.Count > 0)
                {
                    failed++;
                    Keep(report);
                    Console.WriteLine(failed <= FailuresShown ? $"{report}\n" : $"Seed {report.Seed}: {report.Losses[0]}");
                }

                if (done % 100 == 0) Console.WriteLine($"{done} runs, {failed} with a loss, {watch.Elapsed.TotalSeconds:0} s");
            }
        }
    }

    private static async Task RunSeedsFromInput()
    {
        using var world = new TrialWorld();
        while (Console.In.ReadLine() is { } line) Console.Out.WriteLine((await world.Run(Number(line))).ToJson());
    }

    private static string[] ReadRequests(int seed) => File.Exists(PathOf(seed)) ? File.ReadAllLines(PathOf(seed)) : [];

    private static void Keep(TrialReport report)
    {
        Directory.CreateDirectory(Kept);
        File.WriteAllLines(PathOf(report.Seed), report.Requests);
    }

    private static string PathOf(int seed) => Path.Combine(Kept, $"{seed}.txt");
}
