using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

/// <summary>The cloud as sync reaches it. What it hands out belongs to one account session and ends with it.</summary>
internal interface ISyncCloud
{
    ISyncCloudService DivesOf(AccountSession session);

    ISyncRawLogs RawLogsOf(AccountSession session);
}
