using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;

namespace Corvane.LogBook.Cloud;

/// <inheritdoc/>
internal sealed class StatusCloud(LambdAuthLogin login, Uri address, string region) : IStatusCloud
{
    public Uri Address => address;

    public string Region => region;

    public CredentialSource CredentialsOf(UserAccount account) => login.CredentialsOf(account);

    public CredentialSource CredentialsOf(ServiceCredentials credentials) => login.CredentialsOf(credentials);

    public IAppSyncSubscriber NewSubscriber() => new AppSyncSubscriber(address.AbsoluteUri);
}
