using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

/// <summary>Reads from a log book, as soon as other programs let it be read.</summary>
internal static class PatientRead
{
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(0.5);

    /// <param name="read">Runs on a worker thread, and again while another program holds the log book.</param>
    /// <param name="onWait">Called once, when it is clear that this takes longer.</param>
    /// <param name="cancellation">Nobody wants it any more.</param>
    public static async Task<T> Run<T>(Func<T> read, Action onWait, CancellationToken cancellation)
    {
        for (var isFirst = true; ; isFirst = false)
        {
            try
            {
                return await Task.Run(read, cancellation);
            }
            catch (SqliteException ex) when (ex.IsInUse())
            {
                cancellation.ThrowIfCancellationRequested();
                if (isFirst) onWait();
            }

            await Task.Delay(Pause, MachinePorts.Clock, cancellation);
        }
    }
}
