namespace Corvane.Foundation;

/// <summary>Keys to the cloud that soon expire. They are never written to a file.</summary>
public sealed record TemporaryCredentials(string AccessKeyId, string SecretKey, string SessionToken, DateTime Expiration)
{
    /// <summary>Keys that expire at this very moment count as expired.</summary>
    public bool HaveExpired => Expiration.ToUniversalTime() <= RemoteDateTime.UtcNow;

    public override string ToString() => $"{nameof(TemporaryCredentials)} until {Expiration:u}";
}
