using Corvane.LogBook.Accounts;

namespace Corvane.TestKit;

public static class CloudSessions
{
    /// <summary>The session of an account that has signed in, for tests that need no accounts otherwise.</summary>
    public static AccountSession OpenSession(this ServiceCredentials account)
        => new(new UserAccount(account.UserName, new(account.UserName) { Email = account.UserName, IdentityId = account.IdentityId, AuthWebToken = account.Token }));
}
