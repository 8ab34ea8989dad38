using System.Globalization;
using System.Net.WebSockets;
using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

/// <summary>
/// The line on which this installation hears that another one has written the account's status record. Lives on the main thread.
/// </summary>
internal sealed class AutoAppSync : IDisposable
{
    private static readonly TimeSpan LongestAcknowledgement = TimeSpan.FromSeconds(30);

    private readonly IStatusCloud _cloud;

    /// <summary>Gets the subscription's id from the server, or why there is none.</summary>
    private TaskCompletionSource<string> _acknowledged = new();

    /// <summary>Completes when the line is disconnected.</summary>
    private TaskCompletionSource _ended = new();

    public AutoAppSync(IStatusCloud cloud)
    {
        _cloud = cloud;
        Subscriber = cloud.NewSubscriber();
        Subscriber.onStartAcknowledge += json => _acknowledged.TrySetResult(SubscriptionValueJsonExtractor.SubscriptionId(json));
        Subscriber.onError += json => _acknowledged.TrySetException(new IOException(json));
        Subscriber.onConnectionError += json => _acknowledged.TrySetException(new IOException(json));
        // The server has ended the subscription, and says nothing more on this line.
        Subscriber.onComplete += _ => AppSyncCloseConnection();
        Subscriber.onSocketDisconnect += () => _ended.TrySetResult();
    }

    public IAppSyncSubscriber Subscriber { get; }

    /// <summary>Empty while nothing is heard.</summary>
    public string SubscriptionIdForUser { get; private set; } = "";

    /// <summary>Connects, and subscribes to the account's record. Answers what ends when nothing is heard any more.</summary>
    /// <exception cref="IOException">The cloud is not reached, or does not let the account in.</exception>
    /// <exception cref="OperationCanceledException">The line is closed then.</exception>
    public async Task<Task> Listen(UserAccount account, CancellationToken cancellation)
    {
        var credentials = _cloud.CredentialsOf(account);
        var renewal = await credentials.Get(cancellation);
        if (renewal.Credentials is not { } keys) throw new IOException($"There are no keys: {renewal.Failure?.Reason}");
        using var closing = cancellation.Register(AppSyncCloseConnection);
        await StartConnectionHandShake(keys);
        try
        {
            Subscribe(keys, account.Config.IdentityId ?? "");
            SubscriptionIdForUser = await _acknowledged.Task.WaitAsync(LongestAcknowledgement, MachinePorts.Clock, cancellation);
        }
        catch (Exception ex)
        {
            if (ex.Message.Contains("ExpiredToken", StringComparison.Ordinal)) credentials.Refuse(keys);
            AppSyncCloseConnection();
            await _ended.Task;
            if (ex is TimeoutException) throw new IOException("The subscription is not acknowledged.", ex);
            throw;
        }

        return UntilEnd(cancellation);
    }

    /// <summary>Ends the line, or its opening. What <see cref="Listen"/> has answered ends then, too.</summary>
    public void AppSyncCloseConnection()
    {
        if (Subscriber.SocketState == WebSocketState.Open) Subscriber.CloseSocket("GONE OFFLINE");
        else if (Subscriber.SocketState == WebSocketState.Connecting) Subscriber.CloseSocket("CANCEL CONNECTION PROCESS");
    }

    public void Dispose()
    {
        Subscriber.Dispose();
        _ended.TrySetResult();
    }

    private async Task StartConnectionHandShake(TemporaryCredentials keys)
    {
        (_acknowledged, _ended) = (new(TaskCreationOptions.RunContinuationsAsynchronously), new(TaskCreationOptions.RunContinuationsAsynchronously));
        var opened = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        var header = SubscriptionAuthorizationHeaderUtil.CreateBase64IAMAuthorizationHeader(
            keys.AccessKeyId, keys.SecretKey, keys.SessionToken, Subscriber.ApiUrl + "/connect", _cloud.Region);
        Subscriber.ConnectAuthorizationHeader(header, opened.SetResult, ex => opened.SetException(new IOException("The line cannot be opened.", ex)));
        await opened.Task;
    }

    private void Subscribe(TemporaryCredentials keys, string userId)
    {
        const string query = "subscription subToUpdate($userId:String){ onUpdateUserSyncStatus(id:$userId){ id, LastModifiedDateTime,DeviceId } }";
        var data = new { query, variables = new { userId } }.ToJson();
        var headers = new OrderedDictionary<string, string>
        {
            ["X-Amz-Security-Token"] = keys.SessionToken,
            ["accept"] = "application/json, text/javascript",
            ["Content-Type"] = "application/json; charset=UTF-8",
            ["Content-Encoding"] = "amz-1.0",
        };
        var authorization = IAMV4Signer.ComputeYourWantedAuthorizationHeaders(
            headers, keys.AccessKeyId, keys.SecretKey, "POST", Subscriber.ApiUrl, data, region: _cloud.Region);
        Subscriber.Subscribe(new { data, extensions = new { authorization } }.ToJson());
    }

    private async Task UntilEnd(CancellationToken cancellation)
    {
        await using var closing = cancellation.Register(AppSyncCloseConnection);
        await _ended.Task;
        SubscriptionIdForUser = "";
    }

    /// <summary>Reads what the server tells on the line.</summary>
    public static class SubscriptionValueJsonExtractor
    {
        public static string SubscriptionId(string json) => Utils.GetValueFromJson(json, "id");

        public static string DeviceId(string json) => Utils.GetValueFromJson(json, nameof(UserStatusModel.DeviceId));

        public static string LastModifiedDateTime(string json) => Utils.GetValueFromJson(json, nameof(UserStatusModel.LastModifiedDateTime));

        /// <summary>UTC; none when the record has no time.</summary>
        public static DateTime? LastModifiedTime(string json)
            => DateTime.TryParse(LastModifiedDateTime(json), CultureInfo.InvariantCulture, DateTimeStyles.AdjustToUniversal | DateTimeStyles.AssumeUniversal, out var time) ? time : null;
    }
}
