using System.Diagnostics;
using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.TestKit;

/// <summary>Does work on a log book in a process of its own, which may be killed at any moment.</summary>
public static class DoomedProcess
{
    private static readonly Dictionary<string, Func<DataService, Task>> Works = new()
    {
        ["upgrade"] = _ => Task.CompletedTask,
        ["import"] = Import,
        ["delete"] = async store => await store.RemoveDiveLogsByIdsAsync(await store.GetAllIdsAsync()),
    };

    /// <summary>Begins the work on the log book at the path, and answers whether it was done before the end came.</summary>
    public static async Task<bool> Run(string work, string path, TimeSpan life)
    {
        using var process = Start(work, path);
        await process.StandardOutput.ReadLineAsync();
        await Task.Delay(life);
        if (process is { HasExited: true, ExitCode: not 0 }) throw new InvalidOperationException($"The work \"{work}\" has failed by itself.");
        process.Kill();
        await process.WaitForExitAsync();
        return await process.StandardOutput.ReadLineAsync() is not null;
    }

    /// <summary>Lets the work come to its end, and answers what it said.</summary>
    /// <param name="wrapper">A program that starts the process, with its arguments.</param>
    public static async Task<string> Run(string work, string path, params string[] wrapper)
    {
        using var process = Start(work, path, wrapper);
        return await process.StandardOutput.ReadToEndAsync();
    }

    public static async Task Main(string[] args)
    {
        LogManager.Sink = (_, _) => { };
        Console.WriteLine("begins");
        using var store = LogBookFile.Open(args[1]);
        await Works[args[0]](store);
        Console.WriteLine("done");
    }

    private static Process Start(string work, string path, params string[] wrapper)
    {
        var program = Path.ChangeExtension(typeof(DoomedProcess).Assembly.Location, OperatingSystem.IsWindows() ? "exe" : null);
        string[] command = [.. wrapper, program, work, path];
        return Process.Start(new ProcessStartInfo(command[0], command[1..]) { RedirectStandardOutput = true })!;
    }

    /// <summary>1,000 dives after those that are there.</summary>
    private static async Task Import(DataService store)
    {
        var firstDay = (await store.GetAllIdsAsync()).Length;
        var import = await store.UpsertLogDataAsync([.. SampleDives.Daily(1000, firstDay)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]);
        var code = import.Failures is [(_, SqliteException error), ..] ? error.SqliteErrorCode : 0;
        var (loaded, _) = await store.GetDiveLogsAsync(await store.GetAllIdsAsync());
        Console.WriteLine($"{import.Ids.Count} stored, {import.Failures.Count} failed with code {code}, {loaded.Count} in the log book");
    }
}
