using System.Diagnostics;
using Corvane.LogBook.Store;

namespace Corvane.TestKit;

/// <summary>Does work on a log book in a process of its own, which is killed at any moment.</summary>
public static class DoomedProcess
{
    private static readonly Dictionary<string, Func<DataService, Task>> Works = new()
    {
        ["upgrade"] = store => store.UpdateDbToMinVersionAsync(),
    };

    /// <summary>Begins the work on the log book at the path, and answers whether it was done before the end came.</summary>
    public static async Task<bool> Run(string work, string path, TimeSpan life)
    {
        var program = Path.ChangeExtension(typeof(DoomedProcess).Assembly.Location, OperatingSystem.IsWindows() ? "exe" : null);
        using var process = Process.Start(new ProcessStartInfo(program, [work, path]) { RedirectStandardOutput = true })!;
        await process.StandardOutput.ReadLineAsync();
        await Task.Delay(life);
        if (process is { HasExited: true, ExitCode: not 0 }) throw new InvalidOperationException($"The work \"{work}\" has failed by itself.");
        process.Kill();
        await process.WaitForExitAsync();
        return await process.StandardOutput.ReadLineAsync() is not null;
    }

    public static async Task Main(string[] args)
    {
        using var store = new DataService(args[1]);
        Console.WriteLine("begins");
        await Works[args[0]](store);
        Console.WriteLine("done");
    }
}
