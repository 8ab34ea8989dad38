namespace Corvane.Foundation;

/// <summary>New keys, or the failed call that should have brought them.</summary>
public sealed record Renewal(TemporaryCredentials? Credentials, CloudAnswer? Failure = null);
