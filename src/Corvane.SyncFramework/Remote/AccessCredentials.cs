namespace Corvane.SyncFramework;

/// <summary>By what the cloud knows the diver. Never logged and never stored.</summary>
public sealed class AccessCredentials
{
    public string IdentityId { get; init; } = "";

    /// <summary>The cloud client's own object.</summary>
    public object? Credentials { get; init; }

    /// <summary>The cloud client's own object.</summary>
    public object? TemporaryCredentials { get; init; }

    // With these the framework signs a request by itself.
    public string? AccessKeyId { get; init; }
    public string? SecretAccessKey { get; init; }
    public string? SessionToken { get; init; }

    public T? CredentialsAs<T>() where T : class => (T?)Credentials;

    public T? TemporaryCredentialsAs<T>() where T : class => (T?)TemporaryCredentials;
}
