/*
 * Sends raw logs through CloudServiceLogDataLambda to a LocalCloud in a temporary folder, reads
 * them back and compares. xUnit builds a new instance for each test case, so folder, cloud and
 * session are not shared between cases. Uploads go through Put, which hands the service the ids
 * and a function that finds a log by its id. A failed call or a refused log shows up as an error
 * in the list of answers, not as an exception.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

public sealed class CloudServiceLogDataLambdaTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly LocalCloud _cloud;
    private readonly AccountSession _session;
    private readonly CloudServiceLogDataLambda _logs;

    public CloudServiceLogDataLambdaTests()
    {
        _cloud = new LocalCloud(_folder.Path);
        _session = _cloud.SignIn("ines@example.com").OpenSession();
        _logs = new(new(_cloud.Deployment), _session);
    }

    public void Dispose()
    {
        // Reverse order of the constructor: the session belongs to the cloud, and the cloud works
        // in the folder, which goes last.
        _session.Dispose();
        _cloud.Dispose();
        _folder.Dispose();
    }

    /// <summary>Those of 400 KB fit into no call together, neither there nor back.</summary>
    [Theory]
    [InlineData(1000, 10_000)]
    [InlineData(20, 400 * 1024)]
    public async Task Raw_logs_come_back_as_they_went(int count, int length)
    {
        // Four digits make the ids sort as text the way they sort as numbers, since the lists
        // below are compared in order.
        log_data[] logs = [.. Enumerable.Range(1, count).Select(number => RawLog($"{number:0000}", length))];
        var answers = await Put([.. logs.Select(log => RawLogMapping.LogDataToDto(log, headerMode: 3))]);
        Assert.All(answers, answer => Assert.Equal(0, answer.ErrorCode));

        var known = RawLogMapping.MapSyncItemResponseToSyncItems(await _logs.GetLogDataSyncInfoAsync());
        Assert.Equal(logs.Select(log => (log.log_id, log.format, log.created_unixtime, log.modified_unixtime)),
            known.Select(log => (log.log_id, log.format, log.created_unixtime, log.modified_unixtime)));
        var received = (await _logs.GetLogDataAsyncTask([.. known.Select(log => log.log_id)])).SelectMany(answer => answer.Logs!).ToArray();
        Assert.Equal(logs.Select(log => log.ToJson()), received.Select(log => RawLogMapping.DTOToLogData(log).ToJson()));
        Assert.All(received, log => Assert.Equal((3, Settings.DeviceUniqueIdentifier), (log.header_mode, log.source_device)));
    }

    [Fact]
    public async Task A_failed_call_costs_no_other()
    {
        // The 41 logs go in calls of 20, 20 and 1, so this error hits logs 021 to 040.
        _cloud.Faults.Stage("PutLogdata", "500", call: 2);
        _cloud.Faults.Stage("GetLogData", "500", call: 2);
        var (sent, read) = (new List<(int, int)>(), new List<(int, int)>());
        LogDataDTO[] logs = [.. Enumerable.Range(1, 41).Select(number => Log($"{number:000}", 10))];
        var answers = await Put(logs, onProgress: (before, all) => sent.Add((before, all)));
        Assert.Equal([(0, null), (3030, "PUTLOGDATA_SERVER_ERROR[ServiceException: Staged.]"), (0, null)], answers.Select(answer => (answer.ErrorCode, answer.ErrorMessage)));
        // Progress is told before a call with the count already dealt with, and the 20 that failed
        // count too.
        Assert.Equal([(0, 41), (20, 41), (40, 41)], sent);

        var received = await _logs.GetLogDataAsyncTask([.. Enumerable.Range(1, 161).Select(number => $"{number:000}")], (_, before, all) => read.Add((before, all)));
        Assert.Equal([(0, null), (3030, "GETLOGDATA_SERVER_ERROR[ServiceException: Staged.]"), (0, null)], received.Select(answer => (answer.ErrorCode, answer.ErrorMessage)));
        Assert.Equal([(0, 161), (160, 161)], read);
        // Logs 001 to 020 and 041 were stored, which makes 21; 021 to 040 went down with the
        // failed upload.
        Assert.Equal(21, received[0].Logs!.Count);

        _cloud.Record("GetLogData:PROD-2-8-4").OtherAnswer = "rubbish";
        Assert.Equal((3020, "GETLOGDATA_PARSE_ERROR"), (await _logs.GetLogDataAsyncTask(["1"])).Select(answer => (answer.ErrorCode, answer.ErrorMessage)).Single());
        Assert.Equal("GETLOGDATA_PARSE_ERROR", (await _logs.GetLogDataSyncInfoAsync()).ErrorMessage);
        // The unreadable answer is still set, so a call made for the empty list would have brought
        // an error here.
        Assert.Empty(await _logs.GetLogDataAsyncTask([]));
    }

    [Fact]
    public async Task A_log_that_is_too_large_is_named_and_the_others_go()
    {
        var answers = await Put([Log("1", 10), Log("2", 5 * 1024 * 1024), Log("3", 10)]);
        // Two answers for three logs: one names the refused log, the other is for the call that
        // took 1 and 3 together.
        Assert.Equal(["PUTLOGDATA_TOO_LARGE[2]", null], answers.Select(answer => answer.ErrorMessage));
        Assert.Equal(["1", "3"], (await _logs.GetLogDataSyncInfoAsync()).Logs!.Select(log => log.log_id));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(21)]
    public async Task A_batch_of_an_impossible_size_is_refused(int batchSize)
        => await Assert.ThrowsAnyAsync<ArgumentException>(() => _logs.PutLogData(["1"], id => Log(id, 10), batchSize));

    [Fact]
    public void A_raw_log_tells_when_it_was_made_and_changed()
    {
        // Times are seconds since 1970 in UTC: 60 becomes one minute past the epoch, 3600 one
        // hour. The item names no device, so this one is entered for both.
        var metadata = RawLogMapping.MapLogDataSyncItemToSyncV3Metadata(new() { log_id = "7", created_unixtime = 60, modified_unixtime = 3600 });
        var device = Settings.DeviceUniqueIdentifier;
        Assert.Equal(
            new SyncV3Metadata
            {
                Id = "7",
                CreatedDevice = device,
                LastModifiedDevice = device,
                CreatedTime = DateTime.UnixEpoch.AddMinutes(1),
                LastModifiedServerTime = DateTime.UnixEpoch.AddHours(1),
            },
            metadata);
    }

    private Task<IReadOnlyList<PutLogDataResponse>> Put(LogDataDTO[] logs, Action<int, int>? onProgress = null)
        => _logs.PutLogData([.. logs.Select(log => log.log_id)], id => logs.FirstOrDefault(log => log.log_id == id), onProgress: onProgress);

    private static LogDataDTO Log(string id, int length) => RawLogMapping.LogDataToDto(RawLog(id, length), headerMode: 0);

    private static log_data RawLog(string id, int length)
    {
        var bytes = new byte[length];
        // The id as seed gives the same bytes on each run and different ones for different logs,
        // so a mix-up would show. It must be a whole number: "0007" seeds with 7.
        new Random(int.Parse(id)).NextBytes(bytes);
        return new() { log_id = id, format = "cv-qnf", file_name = "boat.qnf", created_unixtime = 1_777_800_000, modified_unixtime = 1_777_800_060, data_bytes_1 = bytes };
    }
}
