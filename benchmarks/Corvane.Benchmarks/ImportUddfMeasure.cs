/*
 * Times the import of one UDDF file of 1,000 dives, with an XML copy of the file, compression of
 * each dive's text and insertion of ready rows as the floor. The constructor writes the file,
 * imports it once and keeps the resulting rows and the separate dive documents. Import and
 * CopyCompressAndInsert both start by copying the empty log book over the same path. Import also
 * removes the dive sites, which are kept in a database of their own.
 */
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Store;
using Corvane.LogBook.Uddf;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.Benchmarks;

/// <summary>
/// A UDDF file of 1,000 dives at 20 dive sites into an empty log book, against copying it with the bare XML reader and writer, compressing the
/// text of each dive on all cores, and inserting the rows that they become by hand and in one transaction.
/// </summary>
internal sealed class ImportUddfMeasure
{
    private const int Count = 1_000;

    private readonly TemporaryFolder _folder = new();
    private readonly StoredRows[] _rows;
    private readonly byte[][] _documents;

    private ImportUddfMeasure()
    {
        LogBookFile.Open(_folder.File("empty.db")).Dispose();
        UddfFiles.WriteAll(UddfFile, Count);
        Import();
        _rows = StoredRows.Read(LogBook);
        // Split once beforehand, so that the floor pays for compressing the documents but not for
        // cutting them out of the file.
        _documents = [.. new UDDFFormatSplitter(() => File.OpenRead(UddfFile)).Split().Select(dive => dive.Document)];
    }

    private string UddfFile => _folder.File("dives.uddf");

    private string LogBook => _folder.File("dives.db");

    public static Measure Create()
    {
        LogManager.Sink = (_, _) => { };
        OrrerySyncSetup.InitOrrerySync();
        var measure = new ImportUddfMeasure();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => measure._folder.Dispose();
        return new("import-uddf", measure.Import, measure.CopyCompressAndInsert);
    }

    private void Import()
    {
        File.Copy(_folder.File("empty.db"), LogBook, overwrite: true);
        // Sites from the round before would otherwise be found again, and the check of their
        // number would prove nothing. Nothing happens if the file does not exist yet.
        File.Delete(DiveSiteDBFactory.GetUserDiveSiteDBPath(LogBook));
        using var sites = new DiveSiteRepository();
        sites.UpdatePersistencePath(LogBook);
        // The store hands arriving sites to the repository. Being declared later, it is disposed
        // first, while the repository is still open.
        using var store = new DataService(LogBook) { KeepDiveSites = sites.KeepArrived };
        var import = store.UpsertLogDataAsync([UddfFile], path => ImportDiveUtil.ReadUDDF(path)).Result;
        if (import.Ids.Count != Count) throw new InvalidOperationException($"Only {import.Ids.Count} dives were imported: {import.Failures[0].Error}");
        // Dives can arrive without their sites, so these are counted separately. Task.Run keeps
        // the query's continuations off the blocked calling thread.
        if (Task.Run(() => sites.GetDiveSites(LogBook)).Result.Count != UddfFiles.SiteCount) throw new InvalidOperationException("Dive sites are missing.");
    }

    private void CopyCompressAndInsert()
    {
        File.Copy(_folder.File("empty.db"), LogBook, overwrite: true);
        // The block closes both files before the compression starts.
        using (var from = File.OpenRead(UddfFile))
        using (var to = File.Create(_folder.File("copy.uddf")))
            UddfFiles.Copy(from, to);

        var blobs = new byte[Count][];
        Parallel.For(0, Count, i => blobs[i] = _documents[i].ToCompressedByteArray());
        // Document i belongs to row i, so the order of the split has to match that of the stored
        // rows.
        for (var i = 0; i < Count; i++) _rows[0].SetLog(i, blobs[i]);

        using var connection = new SqliteConnection($"Data Source={LogBook};Pooling=False");
        connection.Open();
        using var transaction = connection.BeginTransaction();
        foreach (var rows in _rows) rows.Insert(connection);
        transaction.Commit();
    }
}
