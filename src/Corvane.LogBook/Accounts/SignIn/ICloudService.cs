namespace Corvane.LogBook.Accounts;

/// <summary>What else accounts ask of the cloud. Each call ends once and is thrown out of only by its cancellation.</summary>
public interface ICloudService
{
    /// <summary>What the maker tells all installations. Needs no account.</summary>
    Task<ResponseDto<StatusContainerResponse>> CheckServerStatus2(CancellationToken cancellation = default);

    /// <summary>Makes what the cloud knows about the changes of the account's dives anew.</summary>
    Task<LambdaResult> RepairServerSyncV3Metadata(UserAccount account, CancellationToken cancellation = default);

    /// <summary>Deletes a part of the account's dives in the cloud, and tells how many. Is called until none are left.</summary>
    Task<ResponseDto<DeleteUserDataDto>> DeleteUserDataAsync(
        string? userId, string? email, string token, TemporaryCredentials? credentials, CancellationToken cancellation = default);
}
