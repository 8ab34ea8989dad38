using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.Cloud;

/// <summary>Calls of the cloud for the account of a session, whichever is active by then. They end with the session.</summary>
internal sealed class SessionCalls(LambdAuthLogin login, AccountSession session)
{
    private readonly CredentialSource _credentials = login.CredentialsOf(session.Account);

    /// <summary>The id by which the cloud knows the account.</summary>
    public string? UserId => session.Account.Config.IdentityId;

    /// <summary>Runs work that takes several calls, on other threads than the caller's.</summary>
    public async Task<T> Run<T>(Func<CancellationToken, Task<T>> work, CancellationToken cancellation)
    {
        T result = default!;
        await session.Run(async end =>
        {
            using var either = CancellationTokenSource.CreateLinkedTokenSource(end, cancellation);
            result = await Task.Run(() => work(either.Token), either.Token);
        });
        return result;
    }

    /// <param name="credentials">Those of the account unless given.</param>
    public Task<LambdaResult> Invoke(string function, string payload, CancellationToken cancellation, ServiceCredentials? credentials = null)
        => login.InvokeLambdaAsync(function, payload, credentials is null ? _credentials : login.CredentialsOf(credentials), cancellation);
}
