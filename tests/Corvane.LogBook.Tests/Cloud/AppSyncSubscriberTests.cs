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
        var name = string.Concat(Enumerable.Repeat("Müller, 潜水 ", 6_000));
        Assert.Equal(name, (string?)Write(name)["data"]!["updateUserSyncStatus"]!["DisplayName"]);
        Write("Ines");
        foreach (var installation in new[] { boat, home })
        {
            _loop.PumpUntil(() => installation.Heard("data").Count == 2);
            Assert.Equal([name, "Ines"], installation.Heard("data").Select(data => (string?)data["payload"]!["data"]!["onUpdateUserSyncStatus"]!["DisplayName"]));
            Assert.Empty(installation.Failures);
        }
    }

    private Listener Listen()
    {
        var listener = new Listener(_cloud, _ines.IdentityId!, _loop.PumpUntil(_credentials.Get()).Credentials!);
        listener.Connect();
        _loop.PumpUntil(() => listener.Heard("start_ack").Count == 1);
        return listener;
    }

    private JObject Write(string displayName)
    {
        var query = $$"""mutation updateStatus{ updateUserSyncStatus(input: {id:"{{_ines.IdentityId}}", DisplayName:"{{displayName}}"}) { id,DisplayName } }""";
        var request = new CloudRequest(_cloud.Deployment.GraphQL!, "text/plain; charset=utf-8", new { query }.ToJson()) { SignedFor = ("appsync", "us-east-1") };
        return _loop.PumpUntil(request.Send(_credentials)).Text.FromJson<JObject>()!;
    }

    /// <summary>An installation that subscribes to the status record as soon as it is connected.</summary>
    private sealed class Listener : IDisposable
    {
        private readonly ConcurrentQueue<string> _heard = new();
        private readonly string _identityId;
        private readonly TemporaryCredentials _keys;
        private int _ends;

        public Listener(LocalCloud cloud, string identityId, TemporaryCredentials keys)
        {
            (_identityId, _keys) = (identityId, keys);
            Subscriber = new(cloud.Deployment.GraphQL!.AbsoluteUri);
            Subscriber.onMessage += _heard.Enqueue;
            Subscriber.onException += Failures.Enqueue;
            Subscriber.onSocketDisconnect += () => Interlocked.Increment(ref _ends);
            Subscriber.onWebSocketStateChange += States.Enqueue;
        }

        public AppSyncSubscriber Subscriber { get; }

        public ConcurrentQueue<Exception> Failures { get; } = new();

        public ConcurrentQueue<WebSocketState> States { get; } = new();

        public int Ends => _ends;

        public string SubscriptionId { get; private set; } = "";

        public IReadOnlyList<JObject> Heard(string type) => [.. _heard.Where(text => text.Length > 0).Select(text => text.FromJson<JObject>()!).Where(message => (string?)message["type"] == type)];

        public void Connect() => Subscriber.ConnectAuthorizationHeader(
            SubscriptionAuthorizationHeaderUtil.CreateBase64IAMAuthorizationHeader(_keys.AccessKeyId, _keys.SecretKey, _keys.SessionToken, Subscriber.ApiUrl + "/connect"),
            Subscribe,
            Failures.Enqueue);

        public void Dispose() => Subscriber.Dispose();

        private void Subscribe()
        {
            var query = "subscription subToUpdate($userId:String){ onUpdateUserSyncStatus(id:$userId){ id, DisplayName } }";
            var data = new { query, variables = new { userId = _identityId } }.ToJson();
            var authorization = IAMV4Signer.ComputeYourWantedAuthorizationHeaders(
                new() { ["X-Amz-Security-Token"] = _keys.SessionToken, ["accept"] = "application/json, text/javascript", ["Content-Type"] = "application/json; charset=UTF-8", ["Content-Encoding"] = "amz-1.0" },
                _keys.AccessKeyId, _keys.SecretKey, "POST", Subscriber.ApiUrl, data);
            SubscriptionId = Subscriber.Subscribe(new { data, extensions = new { authorization } }.ToJson());
        }
    }
}
