/*
 * Times writing 1,000 stored dives to UDDF files, one file a dive, with a plain XML copy of those
 * files as the floor. The constructor fills a log book in a temporary folder and loads the dives,
 * so Export reads only their raw records from it. Copy reads what Export wrote, which is why the
 * two share the folder and file names.
 */
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.LogBook.Uddf;
using Corvane.TestKit;

namespace Corvane.Benchmarks;

/// <summary>1,000 dives of an hour out of a log book into a folder, against copying these files with the bare XML reader and writer.</summary>
internal sealed class ExportUddfMeasure
{
    private const int Count = 1_000;

    private readonly TemporaryFolder _folder = new();
    private readonly DataService _logBook;
    private readonly IReadOnlyList<DiveLog> _dives;

    private ExportUddfMeasure()
    {
        _logBook = LogBookFile.Open(_folder.File("dives.db"));
        _logBook.UpsertLogDataAsync([.. SampleDives.Daily(Count)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]).Wait();
        _dives = _logBook.GetDiveLogsAsync(_logBook.GetAllIdsAsync().Result).Result.Dives;
        Directory.CreateDirectory(_folder.File("copies"));
        // One export before any timing, so that Copy finds its 1,000 source files even if it is
        // the first to run.
        Export();
    }

    public static Measure Create()
    {
        LogManager.Sink = (_, _) => { };
        var measure = new ExportUddfMeasure();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => measure._folder.Dispose();
        return new("export-uddf", measure.Export, measure.Copy);
    }

    private void Export()
    {
        for (var i = 0; i < Count; i++)
        {
            WholeFile.Replace(_folder.File($"{i}.uddf"), beside =>
            {
                // The stream closes when this callback returns, before Replace goes on with the
                // finished file.
                using var file = File.Create(beside);
                UDDFDiveExportCreator.Write(file, _dives[i], _logBook.GetDiveLogRecordsWithRaw(_dives[i].DiveID));
            });
        }
    }

    private void Copy()
    {
        for (var i = 0; i < Count; i++)
        {
            using var from = File.OpenRead(_folder.File($"{i}.uddf"));
            using var to = File.Create(_folder.File("copies", $"{i}.uddf"));
            UddfFiles.Copy(from, to);
        }
    }
}
