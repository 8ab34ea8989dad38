/*
 * Tests the calls to the cloud's query and resolver functions without a network. Functions plays
 * both the server and the payload injector: it records each call as the function's name and its
 * payload, and hands out the answers that a test has queued. The tests compare the exact payloads,
 * then check how failed or unreadable answers show in the response. The constructor registers the
 * fake with OrrerySync before any query is made.
 */
using Corvane.TestKit;

namespace Corvane.SyncFramework.Tests;

public sealed class RemoteTableTests : IDisposable
{
    private static readonly TableMapInfo Table = TableMapInfo.From<TestSite>("user_sites", "user_id");

    private readonly CapturedLog _log = new();
    private readonly Functions _functions = new();
    private readonly AccessCredentials _credentials = new();

    /// <summary>
    /// Short names for the two functions make it visible in the recorded calls which was invoked: q
    /// for queries and r for the resolver.
    /// </summary>
    public RemoteTableTests()
        => OrrerySync.Init(new(_functions, _functions, typeof(StoreDelta), new Dictionary<string, string> { [SyncConfig.SYNC_TABLE_RESOLVER_ID] = "r", [SyncConfig.SYNC_QUERY_TABLE_ID] = "q" }));

    public void Dispose() => _log.Dispose();

    [Fact]
    public async Task Changes_are_asked_for_page_by_page()
    {
        // Each page names the token for the next one, and the empty token of the third ends the
        // paging.
        _functions.Answers = new([Page("1", "A"), Page("2", "B"), Page("3", "")]);
        var response = await UserTableQueries.QueryRemoteTableChangesSince(_credentials, ["x", "y"], 100, Table);
        Assert.Equal(["1", "2", "3"], response.Items!.Select(row => row.NId));
        Assert.Equal(
            """q {"basics":1,"tableName":"user_sites","primeKeyName":"user_id","keyName":"guid","ids":null,"selectFields":["guid"],"conditions":[{"op":"GTE","args":["modified_at",100]},{"op":"LT","args":["_deleted_at","modified_at"]},{"op":"NIN","args":["guid",["x","y"]]}],"nextToken":""}""",
            _functions.Calls[0]);
        // The token is the last value in the payload, so what follows the last colon is the token
        // and the closing brace. The first call sends an empty one, the next two send A and B from
        // the pages before.
        Assert.Equal(["\"\"}", "\"A\"}", "\"B\"}"], _functions.Calls.Select(call => call[(call.LastIndexOf(':') + 1)..]));

        _functions.Answers = new([Page("1", "")]);
        await UserTableQueries.QueryRemoteTableDeletedSince(_credentials, 100, Table);
        // Deleted rows are those with _deleted_at at or after modified_at, the opposite of the LT
        // condition for changed rows above.
        Assert.Contains("""[{"op":"GTE","args":["_deleted_at","modified_at"]},{"op":"GTE","args":["modified_at",100]}]""", _functions.Calls[^1]);
    }

    /// <summary>Otherwise what is in the cloud would count as missing there.</summary>
    [Theory]
    [InlineData(0, """{"ErrorCode":5,"ErrorMessage":"busy","Items":[{"nid":"2"}],"NextToken":"B"}""", 5, 2)]
    [InlineData(7, "", 7, 1)]
    [InlineData(7, """{"Items":[{"nid":"2"}]}""", 7, 2)]
    [InlineData(0, """{"message":"Forbidden"}""", -1, 1)]
    [InlineData(0, "<html>", -1, 1)]
    [InlineData(0, "", -1, 1)]
    public async Task A_page_that_fails_ends_the_paging_with_an_error(int code, string answer, int errorCode, int rows)
    {
        // The first page always succeeds with one row. Rows of a failing page are kept too, so a
        // count of 2 means that the second page brought one. In the first case token B is not
        // followed, as a third call would find the queue empty and throw.
        _functions.Answers = new([Page("1", "A"), new(code, "failed", answer)]);
        var response = await UserTableQueries.QueryRemoteTableChangesSince(_credentials, [], 0, Table);
        Assert.Equal((errorCode, rows), (response.ErrorCode, response.Items!.Count));
        Assert.NotEmpty(response.ErrorMessage!);
    }

    /// <summary>
    /// Success depends on the messages, not on errorCode: 3 with an empty list still succeeds, and
    /// so does an answer without the field. An explicit null, any message, a failed invocation or
    /// text that is not JSON makes it fail.
    /// </summary>
    [Theory]
    [InlineData(0, """{"errorCode":3,"messages":[],"deltas":[{"nid":"1","timestamps":{"Name":5},"updates":{"Name":"Reef"}}]}""", true, null)]
    [InlineData(0, "{}", true, null)]
    [InlineData(0, """{"messages":null}""", false, null)]
    [InlineData(0, """{"messages":["full"]}""", false, "full")]
    [InlineData(3, """{"Message":"Forbidden"}""", false, "LAMBDA_INVOKE_ERROR(failed)")]
    [InlineData(0, "<html>", false, "JSON Parse Error: ")]
    [InlineData(0, "", false, "JSON Parse Error: ")]
    public async Task Deltas_are_resolved_only_when_the_cloud_says_so(int code, string answer, bool isSuccess, string? message)
    {
        _functions.Answers = new([new(code, "failed", answer)]);
        // The null has to reach the cloud as a null. If it were left out of the payload, the
        // cleared field would have a timestamp but no update.
        var delta = new DeltaDTO { NId = "1", UnixTimeStamps = new() { ["Name"] = 5 }, Updates = new() { ["Name"] = null } };
        var response = await RemoteServiceResolver.SendToResolveTable<StoreDelta>(_credentials, Table, 100, [delta]);
        Assert.Equal(isSuccess, response.Success);
        Assert.StartsWith(message ?? "", response.Messages?.FirstOrDefault() ?? "");
        // The payload is sent indented, so line breaks, indentation and the space after each key
        // are removed before it is compared.
        Assert.Equal(
            """r {"basics":1,"syncedAt":100,"tableName":"user_sites","userKeyName":"user_id","keyName":"guid","deltas":[{"nid":"1","timestamps":{"Name":5},"updates":{"Name":null}}]}""",
            string.Concat(_functions.Calls.Single().Split('\n').Select(line => line.Trim())).Replace("\": ", "\":"));
    }

    [Fact]
    public async Task Rows_are_read_by_their_ids()
    {
        _functions.Answers = new([new(0, "", """{"Datas":[{"Name":"Reef"}]}"""), new(3, "failed"), new(0, "", "<html>")]);
        Assert.Equal("Reef", (await Read()).Datas!.Single().Name);
        // Single has to come before the next Read, which adds a second call.
        Assert.Equal("""r {"basics":1,"logIds":["1"],"selectFields":["Name"]}""", _functions.Calls.Single());
        // The pattern gives the response a name within the expression, so code and message come
        // from one call.
        Assert.Equal((3, "LAMBDA_INVOKE_ERROR(failed)"), await Read() is var failed ? (failed.Code, failed.Message) : default);
        Assert.Equal(790531, (await Read()).Code);

        Task<TableDataResponse<TestSite>> Read() => RemoteServiceResolver.GetTableDataAsyncTask<TestSite>(_credentials, ["1"], "Name");
    }

    private static InvokeResponse Page(string id, string nextToken) => new(0, "", new { ErrorCode = 0, Count = 1, Items = new[] { new { nid = id } }, NextToken = nextToken }.ToJson());

    private sealed class Functions : IServerInvoker, IPayloadInjector
    {
        public List<string> Calls { get; } = [];

        public Queue<InvokeResponse> Answers { get; set; } = new();

        public Task<InvokeResponse> Invoke(string apiFunction, AccessCredentials credentials, string payload)
        {
            // The call is recorded before an answer is taken. Dequeue throws when none is left, so
            // a test fails if more calls are made than it has queued answers for.
            Calls.Add($"{apiFunction} {payload}");
            return Task.FromResult(Answers.Dequeue());
        }

        /// <summary>
        /// Inserts right after the opening brace: {"a":1} becomes {"basics":1,"a":1}. This shows in
        /// the recorded payload that the injector was used; the other methods change nothing.
        /// </summary>
        public string InjectBasics(string payload) => payload.Insert(1, "\"basics\":1,");

        public string InjectAppVersion(string payload) => payload;

        public string InjectNetVersion(string payload, int netVersion) => payload;

        public string InjectDeviceId(string payload) => payload;

        public string InjectOs(string payload) => payload;

        public string InjectResponseType(string payload, int responseType) => payload;
    }
}
