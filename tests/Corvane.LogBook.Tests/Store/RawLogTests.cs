/*
 * Checks how a dive computer's bytes become a log_data row and are decoded again. CreateLogData
 * returns both the row and the dive it decoded, and GetDiveLog decodes a dive from a row alone, so
 * many tests compare the two. Others cover refused input, values filled in from the file name, the
 * displayed mode, access by id, creation of the table and the ranking of formats. The storage
 * tests share a connection to a temporary database, in which the constructor has already prepared
 * the table.
 */
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Store;

/// <summary>
/// The test framework makes a new instance for each test case, so each starts with its own folder
/// and an empty database.
/// </summary>
public sealed class RawLogTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly DatabaseConnection _connection;
    private readonly LogDataTablePersistence _logs;

    public RawLogTests()
    {
        _connection = new(_folder.File("dives.db"));
        _logs = new(_connection);
        LogDataTablePatcher.PatchTable(_connection);
    }

    public static TheoryData<string, byte[], string> Dives
    {
        get
        {
            var dives = new TheoryData<string, byte[], string>();
            foreach (var dive in (DiveLog[])[SampleDives.TrimixWreck(), SampleDives.RebreatherWall(), SampleDives.Freedives(), SampleDives.UnderIce()])
                dives.Add("cv-qnf", NativeLogWriter.Write(dive), DiveLogFileNameUtils.GetDiveLogFileName(dive));
            var old = SampleDives.LakeWeekend()[0];
            dives.Add("cv-brennic", MemoryImageWriter.WriteDive(old), DiveLogFileNameUtils.GetDiveLogFileName(old));
            // This case starts from database rows, not from a raw log: the dive is mapped to its
            // log and record rows, and the bytes are made from those.
            var derived = SampleDives.KelpForest();
            dives.Add(
                "cv-clouddb",
                CVLogCloudDBFormatHandler.GetStorableBytes(DiveLogMapping.ToDBLogs(derived), DiveLogMapping.ToDBRecords(derived)),
                DiveLogFileNameUtils.GetDiveLogFileName(derived));
            return dives;
        }
    }

    public void Dispose()
    {
        // The connection closes first, because its database file lies in the folder that is
        // removed next, and an open file can block that on Windows.
        _connection.Dispose();
        _folder.Dispose();
    }

    [Theory]
    [MemberData(nameof(Dives))]
    public void A_stored_dive_is_the_dive_that_arrived(string format, byte[] bytes, string fileName)
    {
        var (row, arrived) = LogDataCreation.CreateLogData(format, bytes, fileName, new ManifestRecord());
        // Runs before the write, on the row and the dive together, so whatever it changes is part
        // of both sides of the comparison.
        LogDataRecordPatcher.UpdateLogDataToMinVersion(row, arrived);
        _logs.WriteLogData(row);
        var stored = LogDataDiveLogRetrieval.GetDiveLog(_logs.GetLogData(row.log_id)!)!;

        Assert.Equal(arrived.ToJson(), stored.ToJson());
        Assert.Equal(arrived.InterpretedLogData.ToJson(), stored.InterpretedLogData.ToJson());
        Assert.Equal(arrived.DiveLogSamples.ToJson(), stored.DiveLogSamples.ToJson());
        Assert.Equal(arrived.DiveLogSamples.Select(sample => sample.TimeSinceStartInSeconds), stored.DiveLogSamples.Select(sample => sample.TimeSinceStartInSeconds));
        Assert.Equal((format, fileName), (stored.InterpretedLogData.DiveLogDataFormat, row.file_name));
    }

    /// <summary>A record of a freedive has four samples.</summary>
    [Theory]
    [InlineData(1, 200_000, false)]
    [InlineData(2, 50_000, false)]
    [InlineData(1, 200_000, true)]
    [InlineData(2, 49_000, false, false)]
    public void A_log_longer_than_any_dive_is_refused_before_it_takes_memory(byte type, int records, bool isBehindTheEnd, bool isRefused = true)
    {
        var log = NativeLogWriter.Write(SampleDives.UnderIce());
        // Each added record is 32 bytes: the type, then 31 zeros. At four samples a record, 50,000
        // records of type 2 make 200,000 samples and are refused, while 49,000 make 196,000 and
        // pass.
        byte[] more = [.. Enumerable.Repeat((byte[])[type, .. new byte[31]], records).SelectMany(record => record)];
        // The records go in either before the last 128 bytes or after the whole log. The last 128
        // bytes follow them in both cases, so the data still ends as a log does; in the second
        // case those bytes occur twice.
        var place = isBehindTheEnd ? log.Length : log.Length - 128;
        var error = Record.Exception(() => LogDataCreation.CreateLogData("cv-qnf", [.. log[..place], .. more, .. log[^128..]], "long"));
        Assert.Equal(isRefused ? "file/log_too_long" : null, error?.Message);
    }

    /// <summary>Logs of some firmware leave out who wrote them, and when.</summary>
    [Theory]
    [InlineData(8)]
    [InlineData(15)]
    public void What_a_log_leaves_out_is_taken_from_its_file_name(int logVersion)
    {
        var dive = SampleDives.TrimixWreck();
        // Number, times and serial numbers are zeroed below in each place the dive holds them, so
        // the values expected later can come only from the file name.
        dive.DiveLogHeader.LogVersion = dive.DiveLogFooter.LogVersion = logVersion;
        (dive.DiveLogHeader.DiveNumber, dive.DiveLogHeader.Timestamp, dive.DiveLogFooter.Timestamp) = (0, 0, 0);
        (dive.DiveLogHeader.ComputerSerialNumber, dive.FinalLog.ComputerSerialNum) = (0, 0);

        // The name carries the serial number in hexadecimal between brackets, the dive number
        // after #, then date and time. Read as UTC, 2023-5-7 9-3-1 is 1683450181.
        var (row, _) = LogDataCreation.CreateLogData("cv-qnf", NativeLogWriter.Write(dive), "Varrow 2[1A2B3C4D]#12 2023-5-7 9-3-1.cvlogzp");
        var stored = LogDataDiveLogRetrieval.GetDiveLog(row)!;

        Assert.Equal((12, 1683450181u, 0x1A2B3C4Du), (stored.DiveLogHeader.DiveNumber, stored.DiveLogHeader.Timestamp, DiveLogSerialNumberUtil.GetSerialNumber(stored)));
        // The id is the reduced serial number followed by the timestamp. The remainder is not a
        // bit mask: 0x1A2B3C4D becomes 0x0A2B3C4E, or 170605646, where masking would give one
        // less.
        Assert.Equal($"{0x1A2B3C4D % 0x0FFFFFFF}1683450181", row.log_id);
    }

    [Fact]
    public void A_log_without_a_name_gets_one()
    {
        var dive = SampleDives.TrimixWreck();
        Assert.Equal(DiveLogFileNameUtils.GetDiveLogFileName(dive), LogDataCreation.CreateLogData("cv-qnf", NativeLogWriter.Write(dive), "").Row.file_name);
    }

    [Fact]
    public void Bytes_that_do_not_decode_to_the_end_are_refused()
    {
        var log = NativeLogWriter.Write(SampleDives.UnderIce());
        Assert.ThrowsAny<Exception>(() => LogDataCreation.CreateLogData("cv-qnf", log[..^200], "cut.cvlogdata"));
        // The same bytes, uncut, under an unknown format name: the name alone causes the refusal.
        Assert.Throws<NotSupportedException>(() => LogDataCreation.CreateLogData("cv-new", log, "new.log"));

        var dive = SampleDives.UnderIce();
        var derived = CVLogCloudDBFormatHandler.GetStorableBytes(DiveLogMapping.ToDBLogs(dive), DiveLogMapping.ToDBRecords(dive));
        var refusal = Assert.Throws<InvalidDataException>(() => LogDataCreation.CreateLogData("cv-clouddb", derived[..^50], "derived"));
        Assert.StartsWith("LogDataTable.StoreLog: Unable to get samples ", refusal.Message);
        // The parser's own error is kept as the inner exception; types derived from JsonException
        // count too.
        Assert.IsType<Newtonsoft.Json.JsonException>(refusal.InnerException, exactMatch: false);
    }

    [Theory]
    [InlineData(DiveLogModeUtils.MODE_CC_BO_1, "oo", DiveLogModeUtils.MODE_OC_TEC)]
    [InlineData(DiveLogModeUtils.MODE_CC_BO_1, "ooco", DiveLogModeUtils.MODE_CC_BO_2)]
    [InlineData(DiveLogModeUtils.MODE_OC_TEC, "osc", DiveLogModeUtils.MODE_SC_BO)]
    [InlineData(DiveLogModeUtils.MODE_CC_BO_1, "", DiveLogModeUtils.MODE_CC_BO_1)]
    [InlineData(DiveLogModeUtils.MODE_GUAGE, "c", DiveLogModeUtils.MODE_GUAGE)]
    public void A_dive_is_shown_in_the_mode_in_which_it_was_breathed(int mode, string circuits, int shown)
    {
        var dive = SampleDives.UnderIce();
        dive.DiveLogHeader.Mode = mode;
        // Each letter makes one sample: o sets CircuitMode 1, s sets CircuitSwitchType 1, and c
        // leaves both at 0. So "oo" turns MODE_CC_BO_1 into open circuit, a single c among them
        // gives MODE_CC_BO_2, and no samples leave the mode alone.
        dive.DiveLogSamples = [.. circuits.Select(circuit => new DiveLogSample { CircuitMode = circuit == 'o' ? 1 : 0, CircuitSwitchType = circuit == 's' ? 1 : 0 })];
        var (row, arrived) = LogDataCreation.CreateLogData("cv-qnf", NativeLogWriter.Write(dive), "dive");

        Assert.Equal((shown, shown), (arrived.DiveLogHeader.DisplayMode, LogDataDiveLogRetrieval.GetDiveLog(row)!.DiveLogHeader.DisplayMode));
    }

    [Fact]
    public void Logs_are_read_and_deleted_by_any_number_of_ids()
    {
        // Ids 0 to 1199 are stored and 200 to 2199 asked for, so 1,000 match and 1,000 do not
        // exist. Older SQLite builds accept only 999 variables in a statement, which a list this
        // long exceeds.
        _logs.WriteLogData([.. Enumerable.Range(0, 1_200).Select(i => new log_data { log_id = $"{i}" })]);
        string[] ids = [.. Enumerable.Range(200, 2_000).Select(i => $"{i}")];

        // Sorted as numbers, since as text "1000" would come before "200".
        Assert.Equal(ids[..1_000], _logs.GetLogData(ids).Select(log => log.log_id).OrderBy(int.Parse));
        Assert.Equal(1_000, _logs.DeleteLogs(ids).Length);
        Assert.False(_logs.DeleteLog("200"));
        Assert.Equal(200, _logs.GetLogDataEnumerable().Count());
    }

    [Fact]
    public void A_file_without_raw_logs_gains_the_table()
    {
        _connection.DropTable<log_data>();
        // With the table gone, the ids come back empty instead of raising an error.
        Assert.Empty(_logs.GetAllLogIds());
        LogDataTablePatcher.PatchTable(_connection);
        // Indexes that SQLite makes itself for keys and unique columns have no sql text, so the
        // condition leaves only the one created explicitly.
        Assert.Equal(["index_for_log_data_log_id"], _connection.QueryValues<string>("SELECT name FROM sqlite_master WHERE type='index' AND sql IS NOT NULL"));
    }

    [Fact]
    public void The_copy_nearest_to_the_dive_computer_is_worth_most()
    {
        // Best first. Each of the ten pairs is compared in both directions, so the result must
        // follow the weight and not the argument position. The unknown "x" ranks below every known
        // format, and ties with an empty name.
        string[] best = ["cv-qnf", "cv-brennic", "cv-clouddb", "uddf", "x"];
        for (var left = 0; left < best.Length; left++)
        {
            for (var right = left + 1; right < best.Length; right++)
            {
                Assert.Equal(FormatWeight.WeightResult.Left, FormatWeight.Compare(best[left], best[right]));
                Assert.Equal(FormatWeight.WeightResult.Right, FormatWeight.Compare(best[right], best[left]));
            }
        }

        Assert.Equal(FormatWeight.WeightResult.Equals, FormatWeight.Compare("x", ""));
    }
}
