using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

/// <summary>
/// The status records of the cloud, as sync reaches them. An account has one: its installations write there what they have
/// synced, and hear at once of what the others write.
/// </summary>
internal interface IStatusCloud
{
    /// <summary>Ends in "/graphql".</summary>
    Uri Address { get; }

    /// <summary>The cloud's region, as the signatures of requests name it.</summary>
    string Region { get; }

    /// <summary>The account's keys, renewed when they have expired.</summary>
    CredentialSource CredentialsOf(UserAccount account);

    /// <summary>For somebody who need not be an account of this installation.</summary>
    CredentialSource CredentialsOf(ServiceCredentials credentials);

    IAppSyncSubscriber NewSubscriber();
}
