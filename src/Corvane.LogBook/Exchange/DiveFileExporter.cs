using System.Diagnostics.CodeAnalysis;
using System.Text;
using Corvane.Dives;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Exchange;

/// <summary>
/// One export: writes dives of a log book into files, one dive after the other. A dive that cannot be read stops no other; a
/// disk that cannot be written ends the export.
/// </summary>
/// <param name="dives">The dives from the cache, with the diver's details but without samples.</param>
/// <param name="progress">Called with the number and the name of each dive before it is read.</param>
[SuppressMessage("Design", "CA1001", Justification = "A stream in memory holds nothing that must be let go.")]
internal sealed class DiveFileExporter(
    ExportFormat format, IDiveExport exporter, IReadOnlyList<DiveLog> dives, ExportTarget target, Action<int, string> progress, CancellationToken cancellation)
{
    private readonly ExportReport _report = new(dives);
    private readonly MemoryStream _content = new();

    public ExportReport Export(string databasePath)
    {
        try
        {
            using var logBook = new DatabaseConnection(databasePath, SqliteOpenMode.ReadWrite);
            FileExportUtil.RefuseOpenLogBook(logBook, target.Path);
            if (exporter.StartTable(dives.Count) is var (fileName, heading)) WriteTable(logBook, fileName, heading);
            else WriteFiles(logBook);
        }
        catch (OperationCanceledException)
        {
            _report.IsCancelled = true;
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            _report.StoreError = ex;
        }

        return _report;
    }

    private void WriteFiles(DatabaseConnection logBook)
    {
        foreach (var dive in Read(logBook))
        {
            var path = dive.FileName is null
                ? target.GetPath($"{DiveLogFileNameUtils.GetExportName(dive.Cached)}.{format.ToString().ToLowerInvariant()}")
                : target.GetPathInFolder(dive.FileName);
            Save(path, [dive.Cached]);
            _content.SetLength(0);
        }
    }

    private void WriteTable(DatabaseConnection logBook, string fileName, string heading)
    {
        _content.Write(Encoding.UTF8.GetBytes(heading));
        DiveLog[] written = [.. Read(logBook).Select(dive => dive.Cached)];
        if (written.Length > 0) Save(target.GetPath(fileName), written);
    }

    /// <summary>Adds one dive after the other to the content, and hands out those that could be read.</summary>
    private IEnumerable<ExportedDive> Read(DatabaseConnection logBook)
    {
        foreach (var (index, cached) in dives.Index())
        {
            cancellation.ThrowIfCancellationRequested();
            progress(index + 1, DiveLogFileNameUtils.GetExportName(cached));
            var dive = new ExportedDive(logBook, cached);
            if (TryAdd(dive)) yield return dive;
        }
    }

    private bool TryAdd(ExportedDive dive)
    {
        var end = _content.Length;
        try
        {
            exporter.ExportDive(dive, _content);
            return true;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The dive {dive.Cached.DiveID} is not exported: {ex}", LogManager.LOGLEVEL.WARNING);
            _content.SetLength(end);
            _report.Failures.Add((dive.Cached, ex));
            return false;
        }
    }

    private void Save(string path, DiveLog[] written)
    {
        // The files are not flushed to the disk one by one, which would take longer than all the rest.
        WholeFile.Replace(path, beside =>
        {
            using var file = File.Create(beside);
            _content.WriteTo(file);
        });
        _report.Files.Add(path);
        _report.Written.AddRange(written);
    }
}
