using System.Collections.Concurrent;
using System.Net.WebSockets;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.TestKit;
using Newtonsoft.Json.Linq;

namespace Corvane.LogBook.Tests.Cloud;

public sealed class AppSyncSubscriberTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly LocalCloud _cloud;
    private readonly ServiceCredentials _ines;
    private readonly CredentialSource _credentials;

    public AppSyncSubscriberTests()
    {
        _cloud = new LocalCloud(_folder.Path);
        _ines = _cloud.SignIn("ines@example.com");
        _credentials = new LambdAuthLogin(_cloud.Deployment).CredentialsOf(_ines);
    }

    public void Dispose()
    {
        _cloud.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    /// <summary>The clock stands still: nobody waits for a timer.</summary>
    [Fact]
    public void Two_installations_hear_of_each_write_at_once_and_whole()
    {
        using var boat = Listen();
        using var home = Listen();
        // Letters of two and three bytes lie across the ends of many buffers.
        var device = string.Concat(Enumerable.Repeat("Müller, 潜水 ", 6_000));
        Write(device);
        Write("boat");
        foreach (var installation in new[] { boat, home })
        {
            _loop.PumpUntil(() => installation.Devices.Count == 2);
            Assert.Equal([device, "boat"], installation.Devices);
            Assert.Empty(installation.Failures);
        }
    }

    [Fact]
    public void A_line_that_is_cut_inside_a_message_ends_once_and_the_next_one_works()
    {
        _cloud.Faults.Stage("Subscription", CloudFaults.Cut, call: 1);
        using var boat = Listen();
        Write("home");
        _loop.PumpUntil(() => boat.Ends == 1);
        Assert.Empty(boat.Devices);
        Assert.IsType<WebSocketException>(Assert.Single(boat.Failures));

        Connect(boat);
        Write("home again");
        _loop.PumpUntil(() => boat.Devices.Count == 1);
        Assert.Equal((1, "home again"), (boat.Ends, boat.Devices[0]));
        // It may be open before anybody was told that it opens.
        Assert.Equal([WebSocketState.Open, WebSocketState.Aborted, WebSocketState.Open], boat.States.Where(state => state != WebSocketState.Connecting));
    }

    [Fact]
    public void A_server_that_has_fallen_silent_is_left()
    {
        _cloud.Faults.Stage("Subscription", CloudFaults.NoAnswer, call: 2);
        using var home = Listen();
        using var boat = NewListener();
        boat.Connect();
        _loop.PumpUntil(() => boat.Heard("connection_ack").Count == 1 && _cloud.Calls.Any(call => call.EndsWith(CloudFaults.NoAnswer, StringComparison.Ordinal)));
        for (var minute = 1; minute <= 4; minute++)
        {
            _loop.Advance(TimeSpan.FromMinutes(1));
            _loop.PumpUntil(() => home.Heard("ka").Count == minute);
        }

        Assert.Equal((WebSocketState.Open, 0), (boat.Subscriber.SocketState, boat.Ends));
        _loop.Advance(TimeSpan.FromMinutes(1));
        _loop.PumpUntil(() => boat.Heard("_lostconnection").Count == 1);
        // It does not take leave either.
        _loop.PumpUntil(() => boat.Subscriber.SocketState == WebSocketState.CloseSent);
        Assert.Equal(0, boat.Ends);
        _loop.Advance(TimeSpan.FromSeconds(5));
        _loop.PumpUntil(() => boat.Ends == 1);
        Assert.Equal((WebSocketState.Open, 0), (home.Subscriber.SocketState, home.Ends));
    }

    [Fact]
    public void Only_the_last_line_is_left_open_and_none_in_the_end()
    {
        using var boat = Listen();
        Connect(boat);
        Write("home");
        _loop.PumpUntil(() => boat.Devices.Count == 1 && Left() == 1);
        Assert.Equal((1, WebSocketState.Open), (boat.Ends, boat.Subscriber.SocketState));

        boat.Subscriber.CloseSocket("GONE OFFLINE");
        _loop.PumpUntil(() => boat.Ends == 2);
        Write("home");
        Connect(boat);
        boat.Dispose();
        _loop.PumpUntil(() => Left() == 2);
        Assert.Equal((1, 2), (boat.Devices.Count, boat.Ends));
        Assert.Empty(boat.Failures);

        int Left() => _cloud.Calls.Count(call => call.StartsWith("Realtime: the line has broken", StringComparison.Ordinal));
    }

    [Fact]
    public void Who_is_not_let_in_is_told_why()
    {
        using var boat = NewListener();
        _cloud.Faults.Stage("Realtime", CloudFaults.LoginPage, call: 1);
        boat.Connect();
        _loop.PumpUntil(() => boat.Failures.Count == 1);
        Assert.Equal((WebSocketState.Closed, 0), (boat.Subscriber.SocketState, boat.Ends));

        _cloud.Keys.ExpireAll();
        boat.Connect();
        _loop.PumpUntil(() => boat.Ends == 1);
        Assert.Equal("ExpiredTokenException", (string?)Assert.Single(boat.Heard("connection_error"))["payload"]!["errors"]![0]!["errorType"]);
    }

    private Listener NewListener() => new(_cloud.Deployment.GraphQL!.AbsoluteUri, _ines.IdentityId!, _loop.PumpUntil(_credentials.Get()).Credentials!);

    private Listener Listen()
    {
        var listener = NewListener();
        Connect(listener);
        return listener;
    }

    private void Connect(Listener listener)
    {
        var former = listener.Heard("start_ack").Count;
        listener.Connect();
        _loop.PumpUntil(() => listener.Heard("start_ack").Count == former + 1);
    }

    private void Write(string device)
    {
        var query = $$"""mutation updateStatus{ updateUserSyncStatus(input: {id:"{{_ines.IdentityId}}", DeviceId:"{{device}}"}) { id,DeviceId } }""";
        var request = new CloudRequest(_cloud.Deployment.GraphQL!, "text/plain; charset=utf-8", new { query }.ToJson()) { SignedFor = ("appsync", "us-east-1") };
        var answer = _loop.PumpUntil(request.Send(_credentials));
        Assert.Equal(device, (string?)answer.Text.FromJson<JObject>()!["data"]!["updateUserSyncStatus"]!["DeviceId"]);
    }

    /// <summary>An installation that subscribes to the status record whenever it is connected.</summary>
    private sealed class Listener : IDisposable
    {
        private readonly ConcurrentQueue<string> _heard = new();
        private readonly string _identityId;
        private readonly TemporaryCredentials _keys;
        private int _ends;

        public Listener(string address, string identityId, TemporaryCredentials keys)
        {
            (_identityId, _keys) = (identityId, keys);
            Subscriber = new(address);
            Subscriber.onMessage += _heard.Enqueue;
            Subscriber.onException += Failures.Enqueue;
            Subscriber.onSocketDisconnect += () => Interlocked.Increment(ref _ends);
            Subscriber.onWebSocketStateChange += States.Enqueue;
        }

        public AppSyncSubscriber Subscriber { get; }

        public ConcurrentQueue<Exception> Failures { get; } = new();

        public ConcurrentQueue<WebSocketState> States { get; } = new();

        public int Ends => Volatile.Read(ref _ends);

        /// <summary>Which have written, as far as it was heard.</summary>
        public IReadOnlyList<string?> Devices => [.. Heard("data").Select(data => (string?)data["payload"]!["data"]!["onUpdateUserSyncStatus"]!["DeviceId"])];

        public IReadOnlyList<JObject> Heard(string type)
            => [.. _heard.Where(text => text.Length > 0).Select(text => text.FromJson<JObject>()!).Where(message => (string?)message["type"] == type)];

        public void Connect() => Subscriber.ConnectAuthorizationHeader(
            SubscriptionAuthorizationHeaderUtil.CreateBase64IAMAuthorizationHeader(_keys.AccessKeyId, _keys.SecretKey, _keys.SessionToken, Subscriber.ApiUrl + "/connect"),
            Subscribe,
            Failures.Enqueue);

        public void Dispose() => Subscriber.Dispose();

        private void Subscribe()
        {
            var query = "subscription subToUpdate($userId:String){ onUpdateUserSyncStatus(id:$userId){ id, LastModifiedDateTime,DeviceId } }";
            var data = new { query, variables = new { userId = _identityId } }.ToJson();
            var headers = new OrderedDictionary<string, string>
            {
                ["X-Amz-Security-Token"] = _keys.SessionToken,
                ["accept"] = "application/json, text/javascript",
                ["Content-Type"] = "application/json; charset=UTF-8",
                ["Content-Encoding"] = "amz-1.0",
            };
            var authorization = IAMV4Signer.ComputeYourWantedAuthorizationHeaders(headers, _keys.AccessKeyId, _keys.SecretKey, "POST", Subscriber.ApiUrl, data);
            Subscriber.Subscribe(new { data, extensions = new { authorization } }.ToJson());
        }
    }
}
