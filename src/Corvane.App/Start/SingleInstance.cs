using System.Globalization;
using System.IO.Pipes;
using System.Text;

namespace Corvane.App.Start;

/// <summary>
/// The one running application on a data folder: two would write over each other's work. It keeps a file of the folder
/// locked, whatever path led there. A second start brings the window of the first to the front, hands over the link that led to
/// it, and ends.
/// </summary>
public sealed class SingleInstance : IDisposable
{
    private const int LongestLink = 64 * 1024;
    private static readonly TimeSpan TimeForTheFirstToEnd = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan TimeForALink = TimeSpan.FromSeconds(2);

    private readonly FileStream? _guard;
    private readonly long _id = Random.Shared.NextInt64();
    private readonly CancellationTokenSource _ended = new();

    /// <param name="guard">None where the folder takes no files.</param>
    private SingleInstance(string dataFolder, FileStream? guard)
    {
        _guard = guard;
        try
        {
            // Not in the locked file, which nobody else can read.
            File.WriteAllText(IdPath(dataFolder), _id.ToString(CultureInfo.InvariantCulture));
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"A second start will not find this window: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    /// <summary>None when another one runs; it has been told then.</summary>
    /// <param name="link">What the application was started with.</param>
    public static SingleInstance? TryBecome(string dataFolder, string? link = null)
    {
        for (var start = Environment.TickCount64; Environment.TickCount64 - start < TimeForTheFirstToEnd.TotalMilliseconds; Thread.Sleep(50))
        {
            if (LockFile.TryTake(Path.Combine(dataFolder, "program.lock"), out var guard)) return new SingleInstance(dataFolder, guard);
            if (TellTheFirst(dataFolder, link)) return null;
        }

        LogManager.Trace($"Another program has the log book in {dataFolder} open, and doesn't answer.", LogManager.LOGLEVEL.ERROR);
        return null;
    }

    /// <summary>Runs <paramref name="onSecondStart"/> on the main thread whenever somebody starts the application again.</summary>
    /// <param name="onLink">Gets the link that was the reason, if there is one.</param>
    public async Task Listen(Action onSecondStart, Action<string>? onLink = null)
    {
        try
        {
            while (true)
            {
                await using var pipe = new NamedPipeServerStream(
                    PipeName(_id), PipeDirection.In, 1, PipeTransmissionMode.Byte, PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
                await pipe.WaitForConnectionAsync(_ended.Token);
                MachinePorts.MainLoop.Post(onSecondStart);
                if (await ReadLink(pipe) is { Length: > 0 } link) MachinePorts.MainLoop.Post(() => onLink?.Invoke(link));
            }
        }
        catch (OperationCanceledException)
        {
        }
        catch (IOException ex)
        {
            LogManager.Trace($"A second start will not find this window: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    public void Dispose()
    {
        _ended.Cancel();
        _guard?.Dispose();
    }

    private static string IdPath(string dataFolder) => Path.Combine(dataFolder, "program.id");

    private static string PipeName(long id) => $"Corvane-{id:x}";

    /// <summary>Empty when none comes.</summary>
    private async Task<string> ReadLink(NamedPipeServerStream pipe)
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(_ended.Token);
        end.CancelAfter(TimeForALink);
        var link = new byte[LongestLink];
        try
        {
            return Encoding.UTF8.GetString(link, 0, await pipe.ReadAtLeastAsync(link, link.Length, throwOnEndOfStream: false, end.Token));
        }
        catch (Exception ex) when (ex is IOException or OperationCanceledException && !_ended.IsCancellationRequested)
        {
            return "";
        }
    }

    /// <summary>False when the first one doesn't answer, because it is about to open its window or to end.</summary>
    private static bool TellTheFirst(string dataFolder, string? link)
    {
        try
        {
            var id = long.Parse(File.ReadAllText(IdPath(dataFolder)), CultureInfo.InvariantCulture);
            using var pipe = new NamedPipeClientStream(".", PipeName(id), PipeDirection.Out, PipeOptions.CurrentUserOnly);
            pipe.Connect(250);
            if (link is not null) pipe.Write(Encoding.UTF8.GetBytes(link));
            return true;
        }
        catch (Exception ex) when (ex is TimeoutException or IOException or UnauthorizedAccessException or FormatException or OverflowException)
        {
            return false;
        }
    }
}
