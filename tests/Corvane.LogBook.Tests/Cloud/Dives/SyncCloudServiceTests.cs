/*
 * Tests how SyncCloudService moves dives, details and deletions between the device and a
 * LocalCloud in a temporary folder. A sync first asks for the metadata since a time, which also
 * brings a token, then uploads batches with that token or fetches records by id. Uploads of dives
 * get them one by one from a function, here Reader, which gives out copies. Outcomes come back as
 * a CloudResult with a code and a message, which AssertDone expects to be 0 and null; leaving the
 * account is the case that throws. Batch limits are checked by counting the payloads the cloud
 * recorded.
 */
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

public sealed class SyncCloudServiceTests : IDisposable
{
    /// <summary>
    /// Marked as UTC because the kind decides whether the time is written with a "Z" at its end,
    /// which the test of deletions compares as text.
    /// </summary>
    private static readonly DateTime Noon = new(2026, 5, 3, 12, 0, 0, DateTimeKind.Utc);

    private readonly TemporaryFolder _folder = new();
    private readonly LocalCloud _cloud;
    private readonly AccountSession _session;
    private readonly SyncCloudService _service;

    public SyncCloudServiceTests()
    {
        _cloud = new LocalCloud(_folder.Path);
        _session = _cloud.SignIn("ines@example.com").OpenSession();
        _service = new(new(_cloud.Deployment), _session);
    }

    public void Dispose()
    {
        _session.Dispose();
        _cloud.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public async Task A_thousand_dives_come_back_as_they_went()
    {
        DiveLog[] dives = [.. SampleDives.Daily(1000)];
        // Letters outside ASCII show whether the text survives its encoding on the way there and
        // back.
        foreach (var dive in dives) dive.DiveLogDetails = new(dive.GetId()) { DiveDate = Noon, Notes = { Value = $"Müller, 潜水 {dive.DiveLogHeader.DiveNumber}", Timestamp = Noon } };
        var metadata = dives.Select(dive => MetadataOf(dive.GetId())).ToArray();
        // Fetched before the upload, which has to present the token; the details below go with
        // null instead, which is accepted too.
        var told = await _service.GetDiveLogSyncMetadataSinceAsync(default);

        AssertDone(await _service.SetDiveLogsAsync(told.Token, metadata, Reader(dives)));
        AssertDone(await _service.SetDiveLogDetailsAsync(null, metadata, [.. dives.Select(dive => dive.DiveLogDetails)]));

        // Compared as sets, because the order of the metadata is not what matters here; the
        // records below must come in the order of the ids asked for.
        Assert.Equal(metadata.ToHashSet(), (await _service.GetDiveLogSyncMetadataSinceAsync(default)).SyncV3Metadata!.ToHashSet());
        Assert.Equal(metadata.ToHashSet(), (await _service.GetDiveLogDetailsSyncMetadataSinceAsync(default)).SyncV3Metadata!.ToHashSet());
        string[] ids = [.. dives.Select(dive => dive.GetId())];
        var (received, details) = (await _service.GetDiveLogsByIdsAsync(ids), await _service.GetDiveLogDetailsByIdsAsync(ids));
        AssertDone(received);
        Assert.Equal(ids, received.DiveLogs.Select(dive => dive.GetId()));
        Assert.Equal(dives.Select(dive => dive.DiveLogHeader.ToJson()), received.DiveLogs.Select(dive => dive.DiveLogHeader.ToJson()));
        // They all have the same profile.
        Assert.Equal([dives[0].DiveLogSamples.ToJson()], received.DiveLogs.AsParallel().Select(dive => dive.DiveLogSamples.ToJson()).Distinct());
        Assert.Equal(ids, details.DiveLogDetails.Select(one => one.DiveID));
        Assert.All(dives.Zip(details.DiveLogDetails), pair => Assert.True(DetailsMerge.AreSame(pair.First.DiveLogDetails, pair.Second)));
    }

    [Fact]
    public async Task An_account_that_is_left_sends_nothing_more()
    {
        var put = _cloud.Record("PutDiveLogs:PROD-1-4-2");
        // Stops the upload in the middle: two calls are through, the third waits until LetGo.
        var third = _cloud.Faults.Hold("PutDiveLogs", call: 3);
        DiveLog[] dives = [.. SampleDives.Daily(200)];
        var upload = _service.SetDiveLogsAsync(null, [.. dives.Select(dive => MetadataOf(dive.GetId()))], Reader(dives));
        // Without this wait the session could end before the third call was made, and the count of
        // three below would depend on timing.
        await third.Ready;
        await _session.EndAsync();
        using var next = _cloud.SignIn("jo@example.com").OpenSession();
        // Released after the next account has signed in, so that the late answer arrives while
        // another session is open.
        third.LetGo();

        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => upload);
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => _service.GetDeletesByIdsAsync(["1"]));
        // The end of one session must not stop a service that was built on the next.
        AssertDone(await new SyncCloudService(new(_cloud.Deployment), next).GetDiveLogSyncMetadataSinceAsync(default));
        Assert.Equal(3, put.Payloads.Count);
        Assert.DoesNotContain(_cloud.Calls, call => call.Contains("mixed up", StringComparison.Ordinal));
    }

    /// <summary>How many records and how much of what sync knows about them go with each call.</summary>
    [Theory]
    [InlineData(0, 0, "0+0")]
    [InlineData(26, 26, "25+25 1+1")]
    [InlineData(10, 30, "10+25")]
    [InlineData(30, 10, "25+10 5+0")]
    public async Task Records_go_up_in_batches_each_with_the_token_of_the_last(int metadata, int records, string calls)
    {
        // Metadata and records are cut into batches of 25 separately and sent side by side. With
        // 30 and 10 the first call takes 25+10 and the second 5+0; with none of either, one empty
        // call still goes out.
        var put = _cloud.Record("PutDiveLogDetails:PROD-1-4-2");
        string[] ids = [.. Enumerable.Range(100, 30).Select(id => $"{id}")];
        var token = (await _service.GetDiveLogDetailsSyncMetadataSinceAsync(default)).Token;
        // Given in reverse, yet expected below in ascending order, so the upload has to sort by
        // id. The ids have three digits, which makes their order as text the same as by number.
        AssertDone(await _service.SetDiveLogDetailsAsync(token, [.. ids.Take(metadata).Reverse().Select(MetadataOf)], [.. ids.Take(records).Select(id => new DiveLogDetails(id))]));

        Assert.Equal(calls, string.Join(' ', put.Payloads.Select(call => $"{call["SyncV3MetaDatas"]!.Count()}+{call["DiveLogDetails"]!.Count()}")));
        Assert.Equal(ids.Take(metadata), put.Payloads.SelectMany(call => call["SyncV3MetaDatas"]!).Select(sent => (string)sent["Id"]!));
        // A token that is not the current one is refused with 102, the cloud's own code, under a
        // message that names the step.
        var refused = await _service.SetDiveLogDetailsAsync("old", [MetadataOf("1")], []);
        Assert.Equal((102, "SetDiveLogDetails failed to set a batch: The sync token is old."), (refused.ErrorCode, refused.FailureMessage));
    }

    /// <summary>The second of three calls goes wrong. Some faults are overcome at once, after others the next upload sends all.</summary>
    [Theory]
    [InlineData(CloudFaults.ExpiredKeys, 0)]
    [InlineData("429", 0)]
    [InlineData("500", 3026)]
    [InlineData(CloudFaults.Cut, 3026)]
    [InlineData(CloudFaults.LoginPage, 3026)]
    public async Task A_fault_in_the_middle_costs_no_record(string fault, int code)
    {
        // 60 records make calls of 25, 25 and 10, so the fault falls on ids 125 to 149.
        _cloud.Faults.Stage("PutDiveLogDetails", fault, call: 2);
        string[] ids = [.. Enumerable.Range(100, 60).Select(id => $"{id}")];
        Assert.Equal(code, (await Upload()).ErrorCode);
        // Code 0 means that the first upload got over the fault by itself; otherwise a second one
        // has to bring everything there.
        if (code != 0) AssertDone(await Upload());
        Assert.Equal(ids, (await _service.GetDiveLogDetailsByIdsAsync(ids)).DiveLogDetails.Select(details => details.DiveID));

        async Task<CloudResult> Upload()
        {
            // The token is read anew for each upload, because a broken one may already have stored
            // its first batch.
            var known = await _service.GetDiveLogDetailsSyncMetadataSinceAsync(default);
            return await _service.SetDiveLogDetailsAsync(known.Token, [.. ids.Select(MetadataOf)], [.. ids.Select(id => new DiveLogDetails(id))]);
        }
    }

    [Fact]
    public async Task Long_dives_go_in_smaller_batches_and_what_is_too_large_stays_here()
    {
        var put = _cloud.Record("PutDiveLogs:PROD-1-4-2");
        // Noise does not get smaller: two of the first three fit into a call.
        DiveLog[] dives = [.. new[] { 2, 2, 2, 5, 1 }.Select((megabytes, number) => NoisyDive($"{number + 1}", megabytes))];
        string[] ids = [.. dives.Select(dive => dive.GetId())];
        // The last id has metadata, but Reader finds no dive for it. It is left out of the calls
        // without being reported, and the upload still counts as done.
        var result = await _service.SetDiveLogsAsync(null, [.. ids.Select(MetadataOf), MetadataOf("unreadable")], Reader(dives));
        AssertDone(result);
        Assert.Equal(["4"], result.UnprocessedIds);
        Assert.Equal(["4"], result.TooLargeIds);
        // Dives 1 and 2 fill a call with 4 MB, as 3 would make it 6. Dive 4 with its 5 MB is too
        // large even alone and is passed over, so 3 and 5 share the next call.
        Assert.Equal(["1 2", "3 5"], put.Payloads.Select(call => string.Join(' ', call["SyncV3MetaDatas"]!.Select(sent => (string)sent["Id"]!))));

        // All four are too large for one answer.
        var received = await _service.GetDiveLogsByIdsAsync(ids);
        // Together they hold 7 MB, so they must be fetched in several answers and put together in
        // the order asked. Dive 4 was not stored, and its absence is no failure.
        AssertDone(received);
        Assert.Equal(["1", "2", "3", "5"], received.DiveLogs.Select(dive => dive.GetId()));
    }

    [Fact]
    public async Task A_dive_that_is_damaged_in_the_cloud_costs_no_other()
    {
        var dives = SampleDives.Daily(4).Select(CopyOf).ToArray();
        // One case per dive: good samples, text that cannot be unpacked, text that unpacks to an
        // object instead of a list, and no samples at all. The fourth has no dive either.
        string?[] samples = [dives[0].DiveLogSamples.ToJson().ToCompressedString(), "damaged", "{ }".ToCompressedString(), null];
        var responses = dives.Select((dive, i) => new { DiveLog = i == 3 ? null : dive, CompressedRecords = samples[i] });
        _cloud.Record("GetDiveLogsByIds:PROD-1-4-2").OtherAnswer = new { DiveLogResponses = responses, UnprocessedIds = new[] { "5" } }.ToJson();
        var received = await _service.GetDiveLogsByIdsAsync(["1", "2", "3", "4", "5"]);
        AssertDone(received);
        // The first two come through, the second in spite of its samples; the third and fourth are
        // left out and do not make the call fail.
        Assert.Equal(dives[..2].Select(dive => dive.GetId()), received.DiveLogs.Select(dive => dive.GetId()));
        Assert.Equal(["5"], received.UnprocessedIds);
    }

    [Theory]
    [InlineData("GetDiveLogSyncV3MetaDataSince:PROD-1-4-2", "null", 2021, "The response from Amazon was null :(")]
    [InlineData("GetDiveLogSyncV3MetaDataSince:PROD-1-4-2", "rubbish", 3011, "Unexpected character")]
    [InlineData("GetDiveLogSyncV3MetaDataSince:PROD-1-4-2", """{"Token":"1","errorMessage":""}""", 2011, "")]
    [InlineData("GetDiveLogSyncV3MetaDataSince:PROD-1-4-2", """{"errorMessage":"Broken"}""", 3021, """{"errorMessage":"Broken"}""")]
    [InlineData("GetDiveLogDetailsSyncV3MetaDataSince:PROD-1-4-2", "null", 2023, "The response from Amazon was null :(")]
    [InlineData("GetDeleteSyncV3MetaDataSince:PROD", "[]", 3016, "Cannot deserialize")]
    [InlineData("GetDiveLogsByIds:PROD-1-4-2", "null", 2022, "GetDiveLogsByIds failed to retrieve a batch: The response from Amazon was null :'(")]
    [InlineData("GetDiveLogDetailsByIDs:PROD-1-4-2", """{"ErrorCode":7,"ErrorMessage":"Busy"}""", 7, "GetDiveLogsByIds failed to retrieve a batch: Busy")]
    [InlineData("GetDeletesByIDs:PROD-1-4-2", "rubbish", 3017, "GetDeletesByIds failed to retrieve a batch: Unexpected character")]
    [InlineData("PutDiveLogs:PROD-1-4-2", "null", 3013, "SetDiveLogs failed to set a batch in CloudService: ")]
    [InlineData("PutDiveLogDetails:PROD-1-4-2", """{"errorMessage":"Broken"}""", 3026, """SetDiveLogDetails failed to set a batch: {"errorMessage":"Broken"}""")]
    [InlineData("PutDeletes:PROD-1-4-2", "rubbish", 3018, "SetDeletes failed to retrieve a batch: Unexpected character")]
    public async Task A_failure_has_the_code_of_its_call(string function, string answer, int code, string message)
    {
        // Replaces the cloud's answer: "null" and unreadable text lead to different codes, which
        // also differ from call to call. An errorMessage gives 2011 when empty and 3021 with text,
        // while an ErrorCode sent by the cloud, such as 7, is kept.
        _cloud.Record(function).OtherAnswer = answer;
        // The name before the colon picks the call. The uploads get empty lists, which is enough,
        // because an upload with nothing in it still makes one call.
        CloudResult result = function.Split(':')[0] switch
        {
            "GetDiveLogSyncV3MetaDataSince" => await _service.GetDiveLogSyncMetadataSinceAsync(default),
            "GetDiveLogDetailsSyncV3MetaDataSince" => await _service.GetDiveLogDetailsSyncMetadataSinceAsync(default),
            "GetDeleteSyncV3MetaDataSince" => await _service.GetDeleteSyncMetadataSinceAsync(default),
            "GetDiveLogsByIds" => await _service.GetDiveLogsByIdsAsync(["1"]),
            "GetDiveLogDetailsByIDs" => await _service.GetDiveLogDetailsByIdsAsync(["1"]),
            "GetDeletesByIDs" => await _service.GetDeletesByIdsAsync(["1"]),
            "PutDiveLogs" => await _service.SetDiveLogsAsync(null, [], Reader()),
            "PutDiveLogDetails" => await _service.SetDiveLogDetailsAsync(null, [], []),
            _ => await _service.SetDeletesAsync(null, [], []),
        };
        Assert.Equal(code, result.ErrorCode);
        // Compared by its start, since the parser's own message goes on with details after these
        // words.
        Assert.StartsWith(message, result.FailureMessage, StringComparison.Ordinal);
    }

    [Fact]
    public async Task Deletions_travel_with_whole_times()
    {
        var put = _cloud.Record("PutDeletes:PROD-1-4-2");
        var since = _cloud.Record("GetDeleteSyncV3MetaDataSince:PROD");
        // Has no id and an empty device, to show how both are written: the id as empty text, the
        // device as null.
        var unnamed = new SyncV3Metadata { LastModifiedDevice = "", LastModifiedServerTime = Noon };
        // The unnamed entry is given second but is expected first in the payload, as empty text
        // sorts before "12".
        AssertDone(await _service.SetDeletesAsync(null, [MetadataOf("12"), unnamed], [new() { DiveID = "12", DeletedAsOf = Noon }]));
        Assert.Equal(
            """[{"Id":"","LastModifiedDevice":null,"LastModifiedServerTime":"2026-05-03T12:00:00.0000000Z","CreatedDevice":null,"CreatedTime":"0001-01-01T00:00:00.0000000","Version":1}""",
            put.Payloads[0]["SyncV3MetaDatas"]!.ToJson().Split(",{")[0]);
        Assert.Equal("""[{"DiveID":"12","DeletedAsOf":"2026-05-03T12:00:00.0000000Z"}]""", put.Payloads[0]["Deletes"]!.ToJson());

        Assert.Equal(Noon, (await _service.GetDeletesByIdsAsync(["12", "13"])).Deletes.Single().DeletedAsOf);
        // A time to ask from is written in whole seconds, unlike the times inside records, which
        // carry seven decimals.
        await _service.GetDeleteSyncMetadataSinceAsync(Noon);
        Assert.Equal("2026-05-03T12:00:00Z", (string)since.Payloads[0]["since"]!);
    }

    [Fact]
    public void Progress_is_told_on_the_main_thread()
    {
        // Has to exist before the calls start, and the test is not async so that this very thread
        // can pump the loop as the main thread.
        using var loop = new PumpedMainLoop();
        var told = new List<string>();
        _service.Progress += (_, progress) => told.Add($"{loop.IsMainThread} {progress.ProgressText}{progress.numerator}/{progress.denominator}");
        // 101 ids are fetched in steps of 100 and 1, and progress gives the count reached so far:
        // 100/101, then 101/101.
        loop.PumpUntil(_service.GetDiveLogsByIdsAsync([.. Enumerable.Range(0, 101).Select(id => $"{id}")]));
        var dive = SampleDives.Daily(1).Single();
        loop.PumpUntil(_service.SetDiveLogsAsync(null, [MetadataOf(dive.GetId())], Reader(dive)));
        // Runs what is still queued, since a report may be waiting when its task is already
        // finished.
        loop.PumpAll();
        Assert.Equal(["True CloudSyncable:Receive:100/101", "True CloudSyncable:Receive:101/101", "True CloudSyncable:Send:1/1"], told);
    }

    /// <summary>
    /// Looks at code and message alone; ids that were left unprocessed do not make it fail, so
    /// tests check them separately.
    /// </summary>
    private static void AssertDone(CloudResult result) => Assert.Equal((0, null), (result.ErrorCode, result.FailureMessage));

    /// <summary>
    /// The two times differ by a minute, so that swapping them would show in a comparison.
    /// </summary>
    private static SyncV3Metadata MetadataOf(string id) => new() { Id = id, LastModifiedDevice = "boat", CreatedDevice = "boat", CreatedTime = Noon, LastModifiedServerTime = Noon.AddMinutes(1) };

    /// <summary>The upload takes samples and details off what it gets.</summary>
    private static Func<string, DiveLog?> Reader(params DiveLog[] dives) => id => dives.FirstOrDefault(dive => dive.GetId() == id) is { } dive ? CopyOf(dive) : null;

    /// <summary>
    /// Goes through JSON to get a separate dive, then takes over the sample list itself. Taking
    /// samples off the copy leaves the source whole, which the tests compare with afterwards.
    /// </summary>
    private static DiveLog CopyOf(DiveLog dive)
    {
        var copy = dive.ToJson().FromJson<DiveLog>()!;
        copy.DiveLogSamples = dive.DiveLogSamples;
        return copy;
    }

    private static DiveLog NoisyDive(string id, int megabytes)
    {
        var noise = new byte[megabytes * 1024 * 1024];
        // The fixed seed gives the same noise on each run, so dives of one size have equal samples
        // and differ by id.
        new Random(7).NextBytes(noise);
        var dive = CopyOf(SampleDives.Daily(1).Single());
        (dive.DiveID, dive.DiveLogSamples) = (id, [new() { RawBytes = noise }]);
        return dive;
    }
}

/// <summary>
/// Gives the tests of this assembly one short way to a dive's id, taken from
/// DiveLogSerialNumberUtil instead of being put together here.
/// </summary>
internal static class DiveIds
{
    public static string GetId(this DiveLog dive) => DiveLogSerialNumberUtil.GetDiveID(dive);
}
