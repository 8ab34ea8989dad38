using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.Benchmarks;

/// <summary>
/// 1,000 log files into an empty log book, against inflating, decoding and compressing them once on all cores and
/// inserting the rows by hand in one transaction.
/// </summary>
internal static class ImportLogsMeasure
{
    private const int Count = 1_000;

    public static Measure Create()
    {
        var folder = new TemporaryFolder();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => folder.Dispose();
        LogManager.Sink = (_, _) => { };
        LogBookFile.Open(folder.File("empty.db")).Dispose();
        var logs = SampleDives.Daily(Count).Select(dive =>
        {
            var log = LogFile.Of(dive);
            var path = folder.File(log.Name);
            File.WriteAllBytes(path, log.Content);
            return path;
        }).ToArray();
        return new("import-logs", () => Import(NewLogBook(folder), logs), () => InsertByHand(NewLogBook(folder), logs));
    }

    private static string NewLogBook(TemporaryFolder folder)
    {
        var path = folder.File("dives.db");
        File.Copy(folder.File("empty.db"), path, overwrite: true);
        return path;
    }

    private static void Import(string path, string[] logs)
    {
        using var store = new DataService(path);
        var import = store.UpsertLogDataAsync(logs, ImportDiveUtil.ReadCvLogFile).Result;
        if (import.Ids.Count != Count) throw new InvalidOperationException($"Only {import.Ids.Count} dives were imported: {import.Failures[0].Error}");
    }

    private static void InsertByHand(string path, string[] logs)
    {
        var rows = new (string Id, string Name, byte[] Blob)[logs.Length];
        Parallel.For(0, logs.Length, i =>
        {
            var log = DiveLogByteDecompression.DecompressLogBasedOnFileName(logs[i]);
            var dive = RawDiveLogParserDecider.Decide(log).GetDiveLog(log)!;
            rows[i] = (DiveLogSerialNumberUtil.GetDiveID(dive), Path.GetFileName(logs[i]), log.ToCompressedByteArray());
        });

        using var connection = new SqliteConnection($"Data Source={path};Pooling=False");
        connection.Open();
        using var transaction = connection.BeginTransaction();
        using var insert = connection.CreateCommand();
        insert.CommandText = "insert into log_data(log_id, file_name, format, data_bytes_1) values ($id, $name, 'cv-qnf', $blob)";
        var (id, name, blob) = (insert.Parameters.Add("$id", SqliteType.Text), insert.Parameters.Add("$name", SqliteType.Text), insert.Parameters.Add("$blob", SqliteType.Blob));
        foreach (var row in rows)
        {
            (id.Value, name.Value, blob.Value) = (row.Id, row.Name, row.Blob);
            insert.ExecuteNonQuery();
        }

        transaction.Commit();
    }
}
