/*
 * Checks that DamagedDatabase still gets the rows out of a file whose end is missing. The test
 * fills a table, cuts the file in the middle of a page and reads it with the help of a sound
 * database that has the same table. A second test gives DamagedRecord a header with absurd
 * lengths, which must yield null and not an exception.
 */
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Store;

public sealed class DamagedDatabaseTests : IDisposable
{
    private const int PageSize = 4096;

    private readonly TemporaryFolder _folder = new();

    public void Dispose() => _folder.Dispose();

    /// <summary>The end of the last page reads as zeros then, and no index tells how many rows there were.</summary>
    [Theory]
    [InlineData(1_000)]
    [InlineData(200_000)]
    public void Of_a_file_that_has_lost_its_end_each_row_before_that_is_read_once(int rows)
    {
        var path = _folder.File("dives.db");
        using (var file = new DatabaseConnection(path))
        {
            file.CreateTable<dive_log_records>();
            // The recursive query yields the ids 1 to rows, so the expected result is a plain
            // range.
            file.Execute("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?) INSERT INTO dive_log_records (id, diveLogId) SELECT i, 'dive' FROM n", rows);
        }

        // Nine tenths are kept, rounded down to whole pages, plus 300 bytes of the next one. A
        // file of 245 pages, for example, keeps 220 pages and 300 bytes.
        using (var file = File.OpenWrite(path)) file.SetLength(file.Length / 10 * 9 / PageSize * PageSize + 300);

        using var sound = new DatabaseConnection(_folder.File("new.db"));
        sound.CreateTable<dive_log_records>();
        using var damaged = new DamagedDatabase(path, sound, []);
        var read = damaged.Read(typeof(dive_log_records)).Select(row => ((dive_log_records)row.Record).id).ToList();

        // Only the first 80% are demanded exactly, since where the cut falls among the rows
        // depends on the layout of the file. The next line holds for all that was read: ascending
        // ids and none twice.
        Assert.Equal(Enumerable.Range(1, rows * 8 / 10), read.Take(rows * 8 / 10));
        Assert.Equal(read.Order().Distinct(), read);
    }

    [Fact]
    public void Rubbish_whose_lengths_are_beyond_all_numbers_is_no_record()
    {
        byte[] type = [0xBF, .. Enumerable.Repeat((byte)0xFF, 8)];
        // The record is 1 + 3 × 9 = 28 bytes long, the same number as its first byte and the last
        // argument, so nothing is left for the content.
        Assert.Null(DamagedRecord.Read(1, [28, .. type, .. type, .. type], 28));
    }
}
