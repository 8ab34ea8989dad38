using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

/// <summary>Reads and writes an account's status record. A call that failed answers none.</summary>
internal sealed class AppSyncServiceSync(AppSyncService service)
{
    /// <summary>What the cloud has answered, before the caller gets it. The record says whose it is, and need not be that of the open account.</summary>
    public event Action<ResponseDto<UserStatusModel>>? onUserStatusUpdate;

    /// <summary>An account that has never been synced has an answer without a record.</summary>
    public async Task<ResponseDto<UserStatusModel>?> AppSyncGetStatus(UserAccount account, CancellationToken cancellation = default)
    {
        if (string.IsNullOrEmpty(account.Config.IdentityId))
        {
            LogManager.Trace("GetAppSyncStatus: _currentProfile.IdentityId is null or empty", LogManager.LOGLEVEL.DEBUG);
            return null;
        }

        var answer = await Ask<DataResponseUserSyncStatusFromGetStatus>(UserStatusModel.GraphQLQuery(account.Config.IdentityId), account, cancellation);
        return answer is null ? null : Tell(answer.getUserSyncStatus);
    }

    /// <summary>Tells the account's other installations what this one has synced.</summary>
    /// <param name="lastDateTime">UTC.</param>
    public Task<UserStatusModel?> AppSyncLastTimeUpdate(UserAccount account, DateTime lastDateTime, int totalStoredLogCount, CancellationToken cancellation = default)
        => Write(new() { DeviceId = account.DeviceId, LastModifiedDateTime = lastDateTime, StoredOnlineDiveLogs = totalStoredLogCount }, account, cancellation);

    /// <summary>The installation that has synced last takes only what others have written for news.</summary>
    public Task<UserStatusModel?> UpdateDisplayName(UserAccount account, string displayName, CancellationToken cancellation = default)
        => Write(new() { DeviceId = account.DeviceId, DisplayName = displayName }, account, cancellation);

    private async Task<UserStatusModel?> Write(UserStatusModel change, UserAccount account, CancellationToken cancellation)
    {
        var mutation = (change with { id = account.Config.IdentityId }).ToGraphQLMutation();
        var answer = await Ask<DataResponseUserSyncStatusFromTimeUpdate>(mutation, account, cancellation);
        return answer?.updateUserSyncStatus is { } written ? Tell(written).data : null;
    }

    private Task<T?> Ask<T>(string query, UserAccount account, CancellationToken cancellation) where T : class
        => service.InvokeUserAuth<T>(new { query }.ToJson(), account, cancellation);

    private ResponseDto<UserStatusModel> Tell(UserStatusModel? status)
    {
        var response = new ResponseDto<UserStatusModel> { data = status };
        onUserStatusUpdate.Raise(response);
        return response;
    }

    private sealed record DataResponseUserSyncStatusFromGetStatus(UserStatusModel? getUserSyncStatus);

    private sealed record DataResponseUserSyncStatusFromTimeUpdate(UserStatusModel? updateUserSyncStatus);
}
