using Corvane.LogBook.Accounts;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Corvane.LogBook.DiveSync;

/// <summary>Asks the cloud's GraphQL endpoint for an account.</summary>
internal sealed class AppSyncService(IStatusCloud cloud)
{
    private const string ContentType = "text/plain; charset=utf-8";

    /// <summary>Answers the service's text. After a failure it has the same form, with an error and no data.</summary>
    /// <param name="payloadJson">An object with the "query".</param>
    public Task<string> InvokeUserAuth(string payloadJson, ServiceCredentials credentials) => Request(payloadJson, cloud.CredentialsOf(credentials), default);

    /// <inheritdoc cref="InvokeUserAuth(string, ServiceCredentials)"/>
    /// <summary>Answers the data; none when the service was not reached, refuses, or says nothing of use.</summary>
    public async Task<T?> InvokeUserAuth<T>(string payloadJson, UserAccount account, CancellationToken cancellation = default) where T : class
    {
        var answer = await Request(payloadJson, cloud.CredentialsOf(account), cancellation);
        string reason;
        try
        {
            var payload = answer.FromJson<Payload<T>>();
            if (payload?.data is { } data) return data;
            reason = string.Join(", ", payload?.errors?.Select(error => error.message) ?? []);
        }
        catch (JsonException ex)
        {
            reason = ex.Message;
        }

        LogManager.Trace($"The status records answer without data, which may mean that the account lacks the right to ask: {reason}", LogManager.LOGLEVEL.ERROR);
        return null;
    }

    private async Task<string> Request(string payloadJson, CredentialSource credentials, CancellationToken cancellation)
    {
        var url = Utils.ParseUrlParts(cloud.Address.AbsoluteUri, cloud.Region);
        var answer = await new CloudRequest(cloud.Address, ContentType, payloadJson) { SignedFor = (url.Service, url.Region) }.Send(credentials, cancellation);
        return answer.IsAnswered
            ? answer.Text
            : new Payload<object>(null, [new($"[{answer.Status}] {answer.Reason}", null, null)]).ToJson();
    }

    public sealed record Payload<T>(T? data, IReadOnlyList<Error>? errors) where T : class;

    /// <param name="path">A text, or the steps to the field as a list.</param>
    public sealed record Error(string? message, JToken? path, IReadOnlyList<Location>? locations);

    public sealed record Location(int line, int column, string? sourceName);

    public sealed record SubscriptionMessage<T>(string? id, string? type, T? payload) where T : class;
}
