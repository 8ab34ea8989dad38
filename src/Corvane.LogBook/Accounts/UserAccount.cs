namespace Corvane.LogBook.Accounts;

/// <summary>What a cloud call needs to know of the account that it works for.</summary>
public sealed record ServiceCredentials(string UserName, string? IdentityId, string Token, TemporaryCredentials? TemporaryCredentials)
{
    public override string ToString() => $"{nameof(ServiceCredentials)} of {UserName}";
}

/// <summary>One known account: its file, and what it needs while the application runs.</summary>
public sealed class UserAccount(string username, UserAccountConfigModel config)
{
    /// <summary>The installation's device id; set before the accounts are loaded.</summary>
    public static string UniqueDeviceId { get; set; } = "UniqueDeviceId";

    /// <summary>Key in the registry.</summary>
    public string Username { get; } = username;

    public UserAccountConfigModel Config { get; } = config;

    /// <summary>How this account on this installation is called in the cloud.</summary>
    public string DeviceId { get; } = UniqueDeviceId + username;

    public TemporaryCredentials? TemporaryCredentials { get; set; }

    public bool IsCloudAccount => Config.IsCloudAccount;
    public bool IsLocalAccount => Config.IsLocalAccount;
    public bool IsWorkingOnline { get => Config.WorkOnline; set => Config.WorkOnline = value; }

    public bool IsCloudAccountAuthenticated
        => IsCloudAccount && Config.HasAuthWebToken && !string.IsNullOrEmpty(Config.IdentityId) && TemporaryCredentials is not null;

    public bool IsCloudLoggedInAndValid => IsCloudAccountAuthenticated && IsWorkingOnline;

    /// <summary>Server time of the last complete sync, UTC.</summary>
    public DateTime SyncLastKnownModifiedDateTimeAssumeUtc
    {
        get => DateTime.UnixEpoch.AddSeconds(Config.LastModifiedSyncTimeStamp);
        set => Config.LastModifiedSyncTimeStamp = DateTime.SpecifyKind(value, DateTimeKind.Utc).ToUnixTimeStamp();
    }

    /// <summary>
    /// Whether the syncs here have seen everything of which the cloud's status record tells with this time. That of the latest
    /// change which was moved here doesn't say so: its sender may have been at work still. It counts only where no sync has noted
    /// another yet.
    /// </summary>
    public bool HasSynced(DateTime? status)
        => status?.ToUnixTimeStamp() == (Config.LastSyncedStatus > 0 ? Config.LastSyncedStatus : Config.LastModifiedSyncTimeStamp);

    /// <summary>The next time online the log book is compared with the cloud, whatever the syncs have seen.</summary>
    public void ForgetLastSync() => Config.Change(config => (config.LastModifiedSyncTimeStamp, config.LastSyncedStatus) = (0, 0));

    /// <summary>The cloud lets the account in with the password alone then.</summary>
    public void ForgetSignIn() => (Config.AuthWebToken, TemporaryCredentials) = ("", null);

    /// <summary>
    /// What the diver reads as the time of the last sync: that of the latest change which one has moved, and of the sync itself
    /// while none has moved any. None when no sync has succeeded.
    /// </summary>
    public DateTime? LastSynced => (Config.LastModifiedSyncTimeStamp, Config.LastSuccessfulSync) switch
    {
        (0, 0) => null,
        (0, var sync) => DateTimeExtensions.FromUnixTime(sync).ToLocalTime(),
        _ => SyncLastKnownModifiedDateTimeAssumeUtc.ToLocalTime(),
    };

    /// <summary>Whether the diver may mean this account by a part of its name or address.</summary>
    public bool Matches(string text)
        => new[] { Config.DisplayName, Config.Email, Username }.Any(name => name.IsFoundBy(text.Trim()));

    public ServiceCredentials Credentials => new(Username, Config.IdentityId, Config.AuthWebToken, TemporaryCredentials);
}
