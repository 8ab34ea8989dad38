using System.Runtime.CompilerServices;
using System.Text;
using Corvane.SyncFramework;

namespace Corvane.LogBook.Cloud;

/// <summary>Records that go up with one call.</summary>
/// <param name="Records">JSON.</param>
/// <param name="TooLarge">The ids of records that no call can carry. They were left out here.</param>
/// <param name="Missing">The ids of records of which there is nothing to send.</param>
/// <param name="IsCutBySize">There was room for more records, but not for their bytes.</param>
internal sealed record UploadBatch(IReadOnlyList<string> Records, IReadOnlyList<string> TooLarge, IReadOnlyList<string> Missing, bool IsCutBySize)
{
    public static readonly UploadBatch Empty = new([], [], [], false);

    /// <summary>Leaves room for what else a call has: sync records, and what is said of this installation.</summary>
    private const int LongestRecords = LambdaInvoker.LongestPayload - 64 * 1024;

    /// <summary>Writes the records on all cores, also while the caller sends a batch.</summary>
    public static async IAsyncEnumerable<UploadBatch> Cut<T>(
        IReadOnlyList<T> records, int mostRecords, Func<T, string> getId, Func<T, string?> write, [EnumeratorCancellation] CancellationToken cancellation = default)
    {
        var (batch, tooLarge, missing, size) = (new List<string>(), new List<string>(), new List<string>(), 0);
        await foreach (var (id, json, length) in records.SelectAhead(2 * mostRecords, Write, cancellation))
        {
            if (json is null)
            {
                missing.Add(id);
                continue;
            }

            if (length > LongestRecords)
            {
                LogManager.Trace($"{id} is too large for the cloud: it has {length} bytes.", LogManager.LOGLEVEL.ERROR);
                tooLarge.Add(id);
                continue;
            }

            if (size + length > LongestRecords) yield return Take(isCutBySize: true);
            batch.Add(json);
            size += length;
            if (batch.Count == mostRecords) yield return Take(isCutBySize: false);
        }

        if (batch.Count + tooLarge.Count + missing.Count > 0) yield return Take(isCutBySize: false);

        (string, string?, int) Write(T record)
        {
            // Asked for first: writing may change the record.
            var id = getId(record);
            var json = write(record);
            return (id, json, Encoding.UTF8.GetByteCount(json ?? ""));
        }

        UploadBatch Take(bool isCutBySize)
        {
            var taken = new UploadBatch(batch, tooLarge, missing, isCutBySize);
            (batch, tooLarge, missing, size) = ([], [], [], 0);
            return taken;
        }
    }
}
