using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

/// <summary>By what the cloud knows somebody who has not signed in: an identity of the pool, with keys of its own.</summary>
internal sealed class GuestIdentity(CloudDeployment deployment, Func<string> pool)
{
    private string? _identityId;

    /// <summary>Keys for the identity, which stays the same as long as the application runs.</summary>
    public async Task<Renewal> Renew(CancellationToken cancellation)
    {
        if (_identityId is null)
        {
            var found = await Call("GetId", new { IdentityPoolId = pool() }, cancellation);
            if (Read<Identity>(found) is not { IdentityId: { Length: > 0 } id }) return Failed(found);
            _identityId = id;
        }

        var answer = await Call("GetCredentialsForIdentity", new { IdentityId = _identityId }, cancellation);
        return Read<Identity>(answer)?.Credentials is { AccessKeyId: { } key, SecretKey: { } secret, SessionToken: { } token } keys
            ? new(new(key, secret, token, DateTime.UnixEpoch.AddSeconds(keys.Expiration)))
            : Failed(answer);
    }

    private static T? Read<T>(CloudAnswer answer) where T : class
    {
        try
        {
            return answer.IsAnswered ? answer.Text.FromJson<T>() : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private static Renewal Failed(CloudAnswer answer) => new(null, answer.IsAnswered ? answer with { Outcome = CallOutcome.Refused, Text = "" } : answer);

    private Task<CloudAnswer> Call(string operation, object question, CancellationToken cancellation)
        => new CloudRequest(deployment.Identities, "application/x-amz-json-1.1", question.ToJson())
        {
            Headers = new Dictionary<string, string> { ["X-Amz-Target"] = "AWSCognitoIdentityService." + operation },
            // Signing in begins with it.
            LongestSilence = CloudRequest.LongestSilenceForDiver,
        }.Send(cancellation: cancellation);

    private sealed record Identity(string? IdentityId, Keys? Credentials);

    private sealed record Keys(string? AccessKeyId, string? SecretKey, string? SessionToken, double Expiration);
}
