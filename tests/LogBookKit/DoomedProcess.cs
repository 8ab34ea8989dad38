using System.Diagnostics;
using Corvane.Dives;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Start;
using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.TestKit;

/// <summary>Does work on a log book in a process of its own, which may be killed at any moment.</summary>
public static class DoomedProcess
{
    /// <summary>Opens the account "ines" of the data folder at the path, as the application does when it starts.</summary>
    public const string OpenAccount = "open account";

    private static readonly Dictionary<string, Func<DataService, Task>> Works = new()
    {
        ["upgrade"] = _ => Task.CompletedTask,
        ["import"] = store => Import(store, 1000),
        // Another program that writes as much is kept waiting no longer than it has patience, on a busy machine too.
        ["import a few"] = store => Import(store, 200),
        ["fill disk"] = FillDisk,
        ["name sites"] = NameSites,
        ["delete"] = async store => await store.RemoveDiveLogsByIdsAsync(await store.GetAllIdsAsync()),
    };

    /// <summary>This kit as a program.</summary>
    public static string ProgramPath { get; } = Path.ChangeExtension(typeof(DoomedProcess).Assembly.Location, OperatingSystem.IsWindows() ? "exe" : null);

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

    public static async Task<int> Main(string[] args)
    {
        if (args is [InstalledProgram.Argument])
        {
            InstalledProgram.Run();
            return 0;
        }

        LogManager.Sink = (_, _) => { };
        if (args is [SimulateSync.Argument, .. var options]) return await SimulateSync.Run(options);
        Console.WriteLine("begins");
        if (args[0] == OpenAccount)
        {
            try
            {
                OpenAccountOf(args[1]);
            }
            catch (IOException ex)
            {
                // The window would tell the diver.
                Console.WriteLine(ex.Message);
                return 0;
            }
        }
        else
        {
            using var store = LogBookFile.Open(args[1]);
            await Works[args[0]](store);
        }

        Console.WriteLine("done");
        return 0;
    }

    private static void OpenAccountOf(string folder)
    {
        PersistentData.Folder = folder;
        using var loop = new PumpedMainLoop();
        using var ports = new ScriptedPorts();
        using var start = new LogBookStart();
        loop.PumpUntil(start.Run());
        if (loop.PumpUntil(start.Rooms!.Profile.SetActiveAccount("ines")))
        {
            loop.PumpUntil(start.Rooms!.Profile.Care);
            // An earlier process may have left dives to be converted.
            using var logBook = new DatabaseConnection(start.Rooms!.Profile.Session!.DatabasePath);
            loop.PumpUntil(() => ports.Notices.Count > 0 || logBook.QueryValues<int>("SELECT count(*) FROM dive_logs")[0] == 0);
        }

        foreach (var text in ports.Alerts.Select(alert => alert.Text).Concat(ports.Notices.Select(notice => notice.Text))) Console.WriteLine(text.ReplaceLineEndings(" "));
        loop.PumpUntil(start.Rooms!.Profile.CloseAsync());
    }

    private static Process Start(string work, string path, params string[] wrapper)
    {
        string[] command = [.. wrapper, ProgramPath, work, path];
        return Process.Start(new ProcessStartInfo(command[0], command[1..]) { RedirectStandardOutput = true })!;
    }

    /// <summary>Adds dives to those that are there.</summary>
    private static async Task<LogImport<DiveLog>> Import(DataService store, int count)
        => await store.UpsertLogDataAsync([.. SampleDives.Daily(count, firstDay: (await store.GetAllIdsAsync()).Length)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]);

    /// <summary>Gives ten dive sites beside the log book one name after the other.</summary>
    private static async Task NameSites(DataService store)
    {
        OrrerySyncSetup.InitOrrerySync();
        var sites = new SyncableDiveSiteStore(DiveSiteDBFactory.GetUserDiveSiteDBPath(store.Connection.DatabasePath));
        for (var i = 0; ; i++) await sites.SaveDiveSites([.. Enumerable.Range(0, 10).Select(site => new GeolocationSite { UniqueId = $"{site}", Name = $"Name {i}" })]);
    }

    /// <summary>Imports until the disk is full, and says what the log book is like then.</summary>
    private static async Task FillDisk(DataService store)
    {
        var stored = 0;
        while (true)
        {
            var import = await Import(store, 100);
            stored += import.Ids.Count;
            if (import.StoreError is not SqliteException error) continue;
            var (dives, report) = await store.GetDiveLogsAsync(await store.GetAllIdsAsync());
            Console.WriteLine($"error {error.SqliteErrorCode}, {stored} dives stored, {dives.Count - report.FailedCount} in the log book");
            return;
        }
    }
}
