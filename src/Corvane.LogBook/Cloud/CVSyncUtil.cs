using Corvane.LogBook.Accounts;
using Corvane.SyncFramework;

namespace Corvane.LogBook.Cloud;

internal static class CVSyncUtil
{
    /// <summary>An account as the sync framework hands it on to <see cref="CVCLambdaServerInvoker"/>.</summary>
    public static AccessCredentials FromServiceCredentials(LambdAuthLogin login, ServiceCredentials credentials)
        => new() { IdentityId = credentials.IdentityId ?? "", Credentials = login.CredentialsOf(credentials) };
}
