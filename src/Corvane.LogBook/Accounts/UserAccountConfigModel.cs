using System.Globalization;
using Newtonsoft.Json;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// One account's file: who it is, and the state of its online life. There is one object per account in the process,
/// so that nobody writes an older copy over another's change; any thread may read and set its values.
/// </summary>
[JsonObject(MemberSerialization.OptIn)]
public sealed class UserAccountConfigModel
{
    public const int CURRENT_VERSION = 1;
    public const string WORK_ONLINE = "WorkOnline";
    public const string AUTO_SYNC = "AutoSync";
    public const string LAST_MODIFIED_SYNC_TIMESTAMP = "LastModifiedSyncTimeStamp";
    public const string LAST_SYNCED_STATUS = "LastSyncedStatus";
    public const string LAST_SUCCESSFUL_SYNC = "LastSuccessfulSync";
    public const string SYNC_CHANGE_COUNT = "SyncChangeCount";
    public const string UNFINISHED_SYNCS = "UnfinishedSyncs";
    public const string DISPLAY_NAME_UNSENT = "DisplayNameUnsent";
    public const string MONTHLY_CREDENTIAL_TOKEN = "WebAuthToken";
    public const string KNOWN_REMOTE_DIVE_COUNT = "KnownRemoteDiveCount";
    public const string LAST_SIGNIN_TIMESTAMP = "LastSignInTimeStamp";
    public const string SYNCING_STATE = "SyncingState";
    public const string LAST_RESET_TIMESTAMP = "LastResetTimeStamp";
    public const string BACKUPS_OF_DELETED_DIVES = "BackupsOfDeletedDives";
    public const string ANALYTICS_AGREEMENT = "AnalyticsAgreement";
    public const string AVELO_AGREEMENT = "AveloAgreement";
    public const string AVELO_TOKEN = "AveloToken";
    public const string AVELO_STATE = "AveloState";

    private const string IconFileName = "icon.png";

    private readonly Lock _lock = new();

    /// <summary>Several values are being set, and will be written together.</summary>
    private bool _isChanging;

    [JsonConstructor]
    public UserAccountConfigModel(string accountName) => AccountName = UserAccountsPersistence.ToAccountName(accountName);

    [JsonProperty(Order = 1)]
    public int Version { get; set; } = CURRENT_VERSION;

    /// <summary>Key of the account: its entry in the registry, its file and its folder.</summary>
    [JsonProperty(Order = 2)]
    public string AccountName { get; }

    [JsonProperty(Order = 3)]
    public string? DisplayName { get; set => Set(ref field, value); }

    [JsonProperty(Order = 4)]
    public string? Email { get; set => Set(ref field, value); }

    /// <summary>The account's identity in the cloud.</summary>
    [JsonProperty(Order = 5)]
    public string? IdentityId { get; set => Set(ref field, value); }

    [JsonProperty(Order = 6)]
    public string DatabaseFileName { get; set => field = string.IsNullOrEmpty(value) ? ProfileDirectory.DATABASE_FILE_NAME : value; } = ProfileDirectory.DATABASE_FILE_NAME;

    /// <summary>Made to keep the remains of a damaged database.</summary>
    [JsonProperty(Order = 7)]
    public bool IsCorruptAccount { get; set => Set(ref field, value); }

    [JsonProperty(Order = 8)]
    private Dictionary<string, object?> OnlineData { get; set => field = value ?? []; } = [];

    [JsonProperty(Order = 9)]
    public string? LastAnalyticsUpdateInUnix { get; set => Set(ref field, value); }

    [JsonProperty(Order = 10)]
    public bool HasSubmittedDetailsAnalytics { get; set => Set(ref field, value); }

    /// <summary>An account that signs in for the first time has no file until it is let in.</summary>
    internal bool IsStored { get; set; }

    public bool IsCloudAccount => !string.IsNullOrEmpty(Email);
    public bool IsLocalAccount => !IsCloudAccount;
    public string DataPath => Path.Combine(UserAccountsPersistence.DefaultUsersPath, AccountName);
    public string DatabaseFilePath => Path.Combine(DataPath, DatabaseFileName);

    public bool WorkOnline { get => Get<bool>(WORK_ONLINE); set => Set(WORK_ONLINE, value); }
    public bool AutoSync { get => Get<bool>(AUTO_SYNC); set => Set(AUTO_SYNC, value); }
    public int SyncChangeCount { get => Get<int>(SYNC_CHANGE_COUNT); set => Set(SYNC_CHANGE_COUNT, value); }

    /// <summary>
    /// Syncs that were begun since one has done all its work, the running one too. While there are any, the cloud and the
    /// account's other installations may lack something, whatever <see cref="SyncChangeCount"/> says.
    /// </summary>
    public int UnfinishedSyncs { get => Get<int>(UNFINISHED_SYNCS); set => Set(UNFINISHED_SYNCS, value); }

    /// <summary>The diver has changed the name, and the cloud still has the former one.</summary>
    public bool IsDisplayNameUnsent { get => Get<bool>(DISPLAY_NAME_UNSENT); set => Set(DISPLAY_NAME_UNSENT, value); }

    public int KnownRemoteDiveCount { get => Get<int>(KNOWN_REMOTE_DIVE_COUNT); set => Set(KNOWN_REMOTE_DIVE_COUNT, value); }

    /// <summary>Not 0 while a sync of this account runs.</summary>
    public int SyncState { get => Get<int>(SYNCING_STATE); set => Set(SYNCING_STATE, value); }

    /// <summary>When the last sync that succeeded began, by the server's time in Unix seconds. It may have found nothing to do.</summary>
    public uint LastSuccessfulSync { get => Get<uint>(LAST_SUCCESSFUL_SYNC); set => Set(LAST_SUCCESSFUL_SYNC, value); }

    /// <summary>Server time of the latest change that a sync has moved, in Unix seconds.</summary>
    public uint LastModifiedSyncTimeStamp { get => Get<uint>(LAST_MODIFIED_SYNC_TIMESTAMP); set => Set(LAST_MODIFIED_SYNC_TIMESTAMP, value); }

    /// <summary>The time in the cloud's status record of which a sync has seen everything, in Unix seconds; 1 when there was none.</summary>
    public uint LastSyncedStatus { get => Get<uint>(LAST_SYNCED_STATUS); set => Set(LAST_SYNCED_STATUS, value); }

    public uint LastSignInTimeStamp { get => Get<uint>(LAST_SIGNIN_TIMESTAMP); set => Set(LAST_SIGNIN_TIMESTAMP, value); }

    /// <summary>
    /// When each backup was written that there was as the diver deleted all dives of the log book, in Unix seconds. None of them is
    /// repaired from any more.
    /// </summary>
    public IReadOnlyList<uint> BackupsOfDeletedDives
    {
        get => GetRecord<uint[]>(BACKUPS_OF_DELETED_DIVES) ?? [];
        set => SetRecord(BACKUPS_OF_DELETED_DIVES, value);
    }

    /// <summary>
    /// Earlier versions have noted when that was, in Unix seconds, by a clock that may have been wrong. Backups from before it are
    /// no longer repaired from. 0 for later deletions.
    /// </summary>
    public uint LastResetTimeStamp { get => Get<uint>(LAST_RESET_TIMESTAMP); set => Set(LAST_RESET_TIMESTAMP, value); }

    /// <summary>Whether the account has signed in. That needs no key, unlike the token itself.</summary>
    public bool HasAuthWebToken => Get<string>(MONTHLY_CREDENTIAL_TOKEN) is { Length: > 0 };

    public string AuthWebToken { get => GetSecret(MONTHLY_CREDENTIAL_TOKEN); set => SetSecret(MONTHLY_CREDENTIAL_TOKEN, value); }
    public string AveloToken { get => GetSecret(AVELO_TOKEN); set => SetSecret(AVELO_TOKEN, value); }
    public string? AveloState { get => Get<string>(AVELO_STATE); set => Set(AVELO_STATE, value); }

    /// <summary>The diver's answer about usage analytics; none while not asked.</summary>
    public ConsentRecord? AnalyticsAgreement
    {
        get => GetRecord<ConsentRecord>(ANALYTICS_AGREEMENT);
        set
        {
            SetRecord(ANALYTICS_AGREEMENT, value);
            MachinePorts.Usage.LearnConsent();
        }
    }

    /// <summary>None when what is stored cannot be read.</summary>
    public AveloUserData? AveloUserData
    {
        get
        {
            if (string.IsNullOrEmpty(Get<string>(AVELO_AGREEMENT))) SetRecord(AVELO_AGREEMENT, new AveloUserData());
            return GetRecord<AveloUserData>(AVELO_AGREEMENT);
        }
        set => SetRecord(AVELO_AGREEMENT, value);
    }

    /// <summary>The account's picture as PNG. Fails while it cannot be read.</summary>
    public byte[]? IconBytes
    {
        get => PatientFile.ReadBytes(IconPath).ValueOrDefault;
        set
        {
            if (value is not null) WholeFile.Write(IconPath, value);
        }
    }

    private string IconPath => Path.Combine(DataPath, IconFileName);

    public void DeleteIcon() => PatientFile.Delete(IconPath);

    public bool HasKey(string key)
    {
        lock (_lock) return OnlineData.ContainsKey(key);
    }

    /// <summary>The type's default when there is no such value, or one that the file has as something else.</summary>
    public T? Get<T>(string key)
    {
        lock (_lock)
        {
            try
            {
                return OnlineData.GetValueOrDefault(key) is { } value
                    ? (T)Convert.ChangeType(value, typeof(T), CultureInfo.InvariantCulture)
                    : default;
            }
            catch (Exception ex) when (ex is FormatException or InvalidCastException or OverflowException)
            {
                return default;
            }
        }
    }

    public void Set<T>(string key, T value)
    {
        lock (_lock)
        {
            OnlineData[key] = value;
            Save();
        }
    }

    /// <summary>Sets values that belong together, or depend on what stands there. The file is written once.</summary>
    public void Change(Action<UserAccountConfigModel> change)
    {
        lock (_lock)
        {
            _isChanging = true;
            try
            {
                change(this);
            }
            finally
            {
                _isChanging = false;
            }

            Save();
        }
    }

    /// <summary>Writes the account's file, if it has one.</summary>
    internal void Save()
    {
        lock (_lock)
        {
            if (!IsStored || _isChanging) return;
            // Older files hold these in the clear.
            foreach (var key in new[] { MONTHLY_CREDENTIAL_TOKEN, AVELO_TOKEN })
                if (OnlineData.GetValueOrDefault(key) is string token) OnlineData[key] = SecretText.EnsureProtected(token);
            KeptText.Write(UserAccountsPersistence.GetFilePath(AccountName), this.ToJson(Formatting.Indented));
        }
    }

    /// <summary>Takes what the account's file says now. Whoever holds this object would otherwise write its older state over that.</summary>
    internal UserAccountConfigModel Update(Func<UserAccountConfigModel> read)
    {
        lock (_lock)
        {
            var stored = read();
            _isChanging = true;
            (Version, DisplayName, Email, IdentityId) = (stored.Version, stored.DisplayName, stored.Email, stored.IdentityId);
            (DatabaseFileName, IsCorruptAccount, OnlineData) = (stored.DatabaseFileName, stored.IsCorruptAccount, stored.OnlineData);
            (LastAnalyticsUpdateInUnix, HasSubmittedDetailsAnalytics) = (stored.LastAnalyticsUpdateInUnix, stored.HasSubmittedDetailsAnalytics);
            _isChanging = false;
            return this;
        }
    }

    private void Set<T>(ref T field, T value)
    {
        lock (_lock)
        {
            field = value;
            Save();
        }
    }

    private string GetSecret(string key) => SecretText.Unprotect(Get<string>(key));

    private void SetSecret(string key, string? value) => Set(key, SecretText.Protect(value));

    private T? GetRecord<T>(string key) where T : class
        => Get<string>(key) is { Length: > 0 } json ? JsonSerializingUtil.DeserializeJsonStringToObject<T>(json) : null;

    private void SetRecord<T>(string key, T? value) where T : class
    {
        lock (_lock)
        {
            if (value is null) OnlineData.Remove(key);
            else OnlineData[key] = value.ToJson();
            Save();
        }
    }
}
