using System.IO.Pipes;
using System.Security.Cryptography;
using System.Text;

namespace Corvane.App.Start;

/// <summary>
/// The one running application on a data folder: two would write over each other's work. A second start brings the
/// window of the first to the front and ends.
/// </summary>
public sealed class SingleInstance : IDisposable
{
    private static readonly TimeSpan TimeForTheFirstToEnd = TimeSpan.FromSeconds(10);

    private readonly Mutex _mutex;
    private readonly CancellationTokenSource _ended = new();
    private readonly string _name;

    private SingleInstance(Mutex mutex, string name) => (_mutex, _name) = (mutex, name);

    /// <summary>None when another one runs; it has been told then. Must be disposed of by the thread that called this.</summary>
    public static SingleInstance? TryBecome(string dataFolder)
    {
        var name = "Corvane-" + Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(Path.GetFullPath(dataFolder))))[..16];
        var mutex = CreateMutex($@"Global\{name}");
        var end = Environment.TickCount64 + (long)TimeForTheFirstToEnd.TotalMilliseconds;
        do
        {
            if (Acquire(mutex)) return new SingleInstance(mutex, name);
        }
        while (!TellTheFirst(name) && Environment.TickCount64 < end);

        mutex.Dispose();
        return null;
    }

    /// <summary>Runs <paramref name="onSecondStart"/> on the main thread whenever somebody starts the application again.</summary>
    public async Task Listen(Action onSecondStart)
    {
        try
        {
            while (true)
            {
                await using var pipe = new NamedPipeServerStream(
                    _name, PipeDirection.In, 1, PipeTransmissionMode.Byte, PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
                await pipe.WaitForConnectionAsync(_ended.Token);
                MachinePorts.MainLoop.Post(onSecondStart);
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
        _mutex.ReleaseMutex();
        _mutex.Dispose();
    }

    /// <summary>A machine that knows no mutex between processes still gets its log book.</summary>
    private static Mutex CreateMutex(string name)
    {
        try
        {
            return new Mutex(false, name);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException or WaitHandleCannotBeOpenedException)
        {
            LogManager.Trace($"A second start will not be noticed: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return new Mutex();
        }
    }

    private static bool Acquire(Mutex mutex)
    {
        try
        {
            return mutex.WaitOne(TimeSpan.Zero);
        }
        catch (AbandonedMutexException)
        {
            return true;
        }
    }

    /// <summary>False when the first one doesn't answer, because it is about to open its window or to end.</summary>
    private static bool TellTheFirst(string name)
    {
        try
        {
            using var pipe = new NamedPipeClientStream(".", name, PipeDirection.Out, PipeOptions.CurrentUserOnly);
            pipe.Connect(250);
            return true;
        }
        catch (Exception ex) when (ex is TimeoutException or IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }
}
