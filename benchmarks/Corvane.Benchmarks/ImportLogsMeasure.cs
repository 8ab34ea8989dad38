/*
 * Times the import of 1,000 log files into an empty log book, with decoding the files in parallel
 * and inserting ready rows as the floor. The constructor writes the files and imports them once,
 * then keeps the rows that came of it for InsertByHand. Import and InsertByHand write to the same
 * database path, and each first copies the empty log book over it.
 */
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.Benchmarks;

/// <summary>
/// 1,000 log files into an empty log book, against inflating, decoding and compressing them once on all cores and
/// inserting the rows that they become, by hand and in one transaction.
/// </summary>
internal sealed class ImportLogsMeasure
{
    private const int Count = 1_000;

    private readonly TemporaryFolder _folder = new();
    private readonly string[] _logs;
    private readonly StoredRows[] _rows;

    private ImportLogsMeasure()
    {
        LogBookFile.Open(_folder.File("empty.db")).Dispose();
        _logs = [.. SampleDives.Daily(Count).Select(LogFile.Of).Select(log =>
        {
            var path = _folder.File(log.Name);
            File.WriteAllBytes(path, log.Content);
            return path;
        })];
        // Has to come before the rows are read on the next line, as it is what puts them into the
        // log book.
        Import();
        _rows = StoredRows.Read(LogBook);
    }

    private string LogBook => _folder.File("dives.db");

    public static Measure Create()
    {
        LogManager.Sink = (_, _) => { };
        var measure = new ImportLogsMeasure();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => measure._folder.Dispose();
        return new("import-logs", measure.Import, measure.InsertByHand);
    }

    private void Import()
    {
        File.Copy(_folder.File("empty.db"), LogBook, overwrite: true);
        using var store = new DataService(LogBook);
        var import = store.UpsertLogDataAsync(_logs, ImportDiveUtil.ReadCvLogFile).Result;
        // Files that fail are reported in the result and not thrown, so the count is checked and
        // the first error shown.
        if (import.Ids.Count != Count) throw new InvalidOperationException($"Only {import.Ids.Count} dives were imported: {import.Failures[0].Error}");
    }

    private void InsertByHand()
    {
        File.Copy(_folder.File("empty.db"), LogBook, overwrite: true);
        var blobs = new byte[Count][];
        // Each pass writes only its own element of blobs, so no lock is needed. The decoded dive
        // is only checked, and the compressed log is what gets stored.
        Parallel.For(0, Count, i =>
        {
            var log = DiveLogByteDecompression.DecompressLogBasedOnFileName(_logs[i]);
            if (RawDiveLogParserDecider.Decide(log).GetDiveLog(log) is null) throw new InvalidOperationException("A log does not decode.");
            blobs[i] = log.ToCompressedByteArray();
        });
        // Log i goes into row i, which ties the order of the files to that of the stored rows.
        for (var i = 0; i < Count; i++) _rows[0].SetLog(i, blobs[i]);

        // Without pooling the file is closed on disposal, so the next round can copy over it.
        using var connection = new SqliteConnection($"Data Source={LogBook};Pooling=False");
        connection.Open();
        using var transaction = connection.BeginTransaction();
        foreach (var rows in _rows) rows.Insert(connection);
        transaction.Commit();
    }
}
