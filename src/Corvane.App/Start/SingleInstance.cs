using System.Buffers.Binary;
using System.Globalization;
using System.IO.Pipes;
using System.Runtime.InteropServices;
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
    private const int AnyProcess = -1;
    private static readonly TimeSpan TimeForTheFirstToEnd = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan TimeForALink = TimeSpan.FromSeconds(2);
    private static readonly byte[] Heard = [1];

    private readonly FileStream? _guard;
    private readonly long _id = Random.Shared.NextInt64();
    private readonly CancellationTokenSource _ended = new();
    private NamedPipeServerStream? _pipe;

    /// <param name="guard">The locked file. None where the folder can't be written to.</param>
    private SingleInstance(string dataFolder, FileStream? guard)
    {
        _guard = guard;
        try
        {
            // The id has a file of its own, since no other program can read the locked one.
            File.WriteAllText(IdPath(dataFolder), _id.ToString(CultureInfo.InvariantCulture));
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"A second start will not find this window: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    /// <summary>Locks the folder. The answer is none when another instance has it, which is then told of this start.</summary>
    /// <param name="link">The link that the application was started with, if any.</param>
    /// <param name="hasAnswer">False when the program that has the folder doesn't answer.</param>
    public static SingleInstance? TryBecome(string dataFolder, string? link, out bool hasAnswer)
    {
        hasAnswer = true;
        for (var start = Environment.TickCount64; Environment.TickCount64 - start < TimeForTheFirstToEnd.TotalMilliseconds; Thread.Sleep(50))
        {
            if (LockFile.TryTake(Path.Combine(dataFolder, "program.lock"), out var guard)) return new SingleInstance(dataFolder, guard);
            if (TellTheFirst(dataFolder, link)) return null;
        }

        hasAnswer = false;
        LogManager.Trace($"Another program has the log book in {dataFolder} open, and doesn't answer.", LogManager.LOGLEVEL.ERROR);
        return null;
    }

    /// <summary>Runs <paramref name="onSecondStart"/> on the main thread whenever somebody starts the application again.</summary>
    /// <param name="onLink">Gets the link that such a start has brought, if any.</param>
    public async Task Listen(Action onSecondStart, Action<string>? onLink = null)
    {
        try
        {
            while (true)
            {
                await using var pipe = _pipe = new NamedPipeServerStream(
                    PipeName(_id), PipeDirection.InOut, 1, PipeTransmissionMode.Byte, PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
                await pipe.WaitForConnectionAsync(_ended.Token);
                if (await ReadLink(pipe) is not { } link) continue;
                MachinePorts.MainLoop.Post(onSecondStart);
                if (link.Length > 0) MachinePorts.MainLoop.Post(() => onLink?.Invoke(link));
            }
        }
        catch (Exception) when (_ended.IsCancellationRequested)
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
        // The main thread, on which Listen would close it, may do nothing more.
        _pipe?.Dispose();
        _guard?.Dispose();
    }

    private static string IdPath(string dataFolder) => Path.Combine(dataFolder, "program.id");

    private static string PipeName(long id) => $"Corvane-{id:x}";

    /// <summary>Reads what a second start sends: a length, and a link of that length. None when the message is incomplete.</summary>
    private async Task<string?> ReadLink(NamedPipeServerStream pipe)
    {
        using var end = CancellationTokenSource.CreateLinkedTokenSource(_ended.Token);
        end.CancelAfter(TimeForALink);
        try
        {
            var head = new byte[sizeof(int)];
            await pipe.ReadExactlyAsync(head, end.Token);
            var length = BinaryPrimitives.ReadInt32LittleEndian(head);
            if (length is < 0 or > LongestLink) return null;
            var link = new byte[length];
            await pipe.ReadExactlyAsync(link, end.Token);
            await pipe.WriteAsync(Heard, end.Token);
            // The other side has to close the pipe first, or the answer might be lost before it is read.
            Task closed = pipe.ReadAtLeastAsync(head, 1, throwOnEndOfStream: false, end.Token).AsTask();
            await closed.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ContinueOnCapturedContext);
            return Encoding.UTF8.GetString(link);
        }
        catch (Exception ex) when (ex is IOException or OperationCanceledException && !_ended.IsCancellationRequested)
        {
            return null;
        }
    }

    /// <summary>
    /// Tells the first instance of this start. False when it doesn't answer, as while it is about to open its window or to end.
    /// </summary>
    private static bool TellTheFirst(string dataFolder, string? link)
    {
        try
        {
            var id = long.Parse(PatientFile.ReadText(IdPath(dataFolder)).Value, CultureInfo.InvariantCulture);
            using var pipe = new NamedPipeClientStream(".", PipeName(id), PipeDirection.InOut, PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
            pipe.Connect(250);
            // The system lets the first instance come to the front only if this one, which the diver has just started, allows it.
            if (OperatingSystem.IsWindows()) AllowSetForegroundWindow(AnyProcess);
            var bytes = Encoding.UTF8.GetBytes(link ?? "");
            var length = new byte[sizeof(int)];
            BinaryPrimitives.WriteInt32LittleEndian(length, bytes.Length);
            pipe.Write([.. length, .. bytes]);
            // Only this answer is proof: the first instance may drop a connection unread while it turns to the next caller.
            using var end = new CancellationTokenSource(TimeForALink);
            return pipe.ReadAsync(new byte[1], end.Token).AsTask().GetAwaiter().GetResult() == 1;
        }
        catch (Exception ex) when (ex is OperationCanceledException or TimeoutException or IOException or UnauthorizedAccessException or FormatException or OverflowException)
        {
            return false;
        }
    }

    [DllImport("user32.dll")]
    private static extern bool AllowSetForegroundWindow(int process);
}
