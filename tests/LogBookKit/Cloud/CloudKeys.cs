using System.Security.Cryptography;

namespace Corvane.TestKit;

/// <summary>The keys and tokens that the cloud has given out, and whose they are.</summary>
public sealed class CloudKeys(LocalCloud cloud)
{
    private const string Keys = "keys";
    private const string WebTokens = "web tokens";

    private readonly CloudRecords _records = cloud.RecordsOf("");

    /// <summary>How long new keys are good at most.</summary>
    public TimeSpan Last { get; set; } = TimeSpan.FromHours(12);

    /// <param name="identityId">Empty for a guest.</param>
    public TemporaryCredentials Issue(string identityId, TimeSpan wanted)
    {
        var keys = new TemporaryCredentials("ASIA" + Random(16), Random(40), Random(200), cloud.UtcNow + (wanted < Last ? wanted : Last));
        _records.Put(Keys, keys.AccessKeyId, new Issued(keys, identityId));
        return keys;
    }

    public Issued? Find(string accessKeyId) => _records.Find(Keys, accessKeyId)?.Body.FromJson<Issued>();

    /// <summary>Refuses all keys given out so far from now on, even if their own expiry is still to come.</summary>
    public void ExpireAll()
    {
        foreach (var record in _records.All(Keys))
        {
            var issued = record.Body.FromJson<Issued>()!;
            _records.Put(Keys, record.Id, issued with { Credentials = issued.Credentials with { Expiration = DateTime.UnixEpoch } });
        }
    }

    /// <summary>What a sign-in brings: it can be exchanged for keys until it is withdrawn.</summary>
    public string IssueWebToken(string identityId)
    {
        var token = Random(300);
        _records.Put(WebTokens, token, identityId);
        return token;
    }

    /// <summary>None for a token that is no good.</summary>
    public string? FindIdentity(string webToken) => _records.Find(WebTokens, webToken)?.Body;

    public void WithdrawWebTokens() => _records.Clear(WebTokens);

    private static string Random(int length) => RandomNumberGenerator.GetString("ABCDEFGHIJKLMNOPQRSTUVWXYZ234567", length);

    public sealed record Issued(TemporaryCredentials Credentials, string IdentityId);
}
