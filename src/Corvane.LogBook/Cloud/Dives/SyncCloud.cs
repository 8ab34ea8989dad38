/*
 * Makes the two cloud services for an account session, each a new object tied to that session,
 * over one shared login.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;

namespace Corvane.LogBook.Cloud;

/// <inheritdoc/>
internal sealed class SyncCloud(LambdAuthLogin login) : ISyncCloud
{
    public ISyncCloudService DivesOf(AccountSession session) => new SyncCloudService(login, session);

    public ISyncRawLogs RawLogsOf(AccountSession session) => new CloudServiceLogDataLambda(login, session);
}
