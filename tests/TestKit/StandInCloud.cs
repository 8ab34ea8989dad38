using Corvane.LogBook.Accounts;

namespace Corvane.TestKit;

/// <summary>
/// A cloud in memory for as long as the test runs. It knows users with their passwords, whether their address is confirmed,
/// and which tokens are good. A test can have it refuse, answer rubbish, wait, or lose a call.
/// </summary>
public sealed class StandInCloud : ILambdAuthLogin, ICloudService, IReachability, IDisposable
{
    private readonly (ILambdAuthLogin?, ICloudService?, IReachability) _former = (AccountCloud.Login, AccountCloud.Service, MachinePorts.Reachability);
    private int _tokens;

    public StandInCloud() => (AccountCloud.Login, AccountCloud.Service, MachinePorts.Reachability) = (this, this, this);

    public event Action<LoginResponse>? OnSessionRefreshSuccess;
    public event Action<LoginResponse>? OnSessionRefreshFailed;

    /// <summary>By address.</summary>
    public Dictionary<string, User> Users { get; } = [];

    /// <summary>Every call in short, without secrets.</summary>
    public List<string> Calls { get; } = [];

    public bool HasNetwork { get; set; } = true;

    /// <summary>The next call gets lost.</summary>
    public bool IsLost { get; set; }

    /// <summary>The code with which the next sign-in is refused, whoever it is.</summary>
    public int? Refusal { get; set; }

    /// <summary>What the next call that answers with a text answers.</summary>
    public string? Rubbish { get; set; }

    /// <summary>Calls end when this does.</summary>
    public Task Delay { get; set; } = Task.CompletedTask;

    /// <summary>How many dives each call of a deletion finds, until there are none.</summary>
    public Queue<int> Deletions { get; } = new();

    public Task<LoginResponse> InvokeLoginWithPassword(string email, string password, string deviceId, CancellationToken cancellation = default)
        => SignIn("password", email, user => user.Password == password ? 0 : LoginResponse.INCORRECT_PASSWORD_ERROR_CODE);

    public Task<LoginResponse> InvokeLoginWithToken(string email, string jwtAuthToken, string deviceId, CancellationToken cancellation = default)
        => SignIn("token", email, user => user.Token == jwtAuthToken ? 0 : LoginResponse.TOKEN_REFUSED);

    public async Task<LambdaResult> InvokeRegister(string email, string password, CancellationToken cancellation = default)
    {
        if (await Begin("register", email) is { } other) return other;
        var isNew = Users.TryAdd(email, new User(password));
        return new(true, new { created = isNew, failureCode = isNew ? 0 : RegistrationResponse.USER_ALREADY_CREATED_ERROR_CODE, reason = "" }.ToJson());
    }

    public Task<LambdaResult> InvokeRecover(string email, CancellationToken cancellation = default) => Send("recover", email);

    public Task<LambdaResult> InvokeSendVerification(string email, CancellationToken cancellation = default) => Send("verify", email);

    public async Task<ResponseDto<StatusContainerResponse>> CheckServerStatus2(CancellationToken cancellation = default)
    {
        await Begin("status", "");
        return new() { data = new() };
    }

    public async Task<LambdaResult> RepairServerSyncV3Metadata(UserAccount account, CancellationToken cancellation = default)
        => await Begin("repair", account.Username) ?? new(true, "{}");

    public async Task<ResponseDto<DeleteUserDataDto>> DeleteUserDataAsync(
        string? userId, string? email, string token, TemporaryCredentials? credentials, CancellationToken cancellation = default)
    {
        if (await Begin("delete", email ?? "") is not null) return new() { status = ResponseDto<DeleteUserDataDto>.RESPONSE_DESERIALIZE_FAIL };
        var found = Deletions.TryDequeue(out var count) ? count : 0;
        return new() { data = new() { WipeUserData = new() { TotalLogsDeleted = found }, DeleteCVUserLogData = new() } };
    }

    /// <summary>What happens when a call needs fresh credentials.</summary>
    public void Refresh(string email)
    {
        var user = Users[email];
        if (IsLost) OnSessionRefreshFailed?.Invoke(Failure(email, LoginResponse.CALL_FAILED, "Network Unavailable"));
        else if (user.Token is null) OnSessionRefreshFailed?.Invoke(Failure(email, LoginResponse.TOKEN_REFUSED, "The token has expired."));
        else OnSessionRefreshSuccess?.Invoke(new() { login = true, username = email, token = user.Token, TemporaryCredentials = NewCredentials() });
    }

    public void Dispose() => (AccountCloud.Login, AccountCloud.Service, MachinePorts.Reachability) = _former;

    private static LoginResponse Failure(string email, int code, string reason) => new() { username = email, failureCode = code, reason = reason };

    private static TemporaryCredentials NewCredentials() => new("key", "secret", "session", DateTime.UtcNow.AddHours(12));

    private async Task<LoginResponse> SignIn(string way, string email, Func<User, int> check)
    {
        if (await Begin(way, email) is { } lost) return Failure(email, LoginResponse.CALL_FAILED, lost.FailureMessage ?? "");
        var refusal = Refusal;
        Refusal = null;
        if (refusal is not null) return Failure(email, refusal.Value, "");
        if (!Users.TryGetValue(email, out var user)) return Failure(email, LoginResponse.USER_NOT_FOUND_ERROR_CODE, "");
        var code = user.IsVerified ? check(user) : LoginResponse.PROFILE_NOT_VERIFIED_ERROR_CODE;
        if (code != 0) return Failure(email, code, "");
        user.Token ??= $"token {++_tokens}";
        return new() { login = true, username = email, identityId = "identity of " + email, token = user.Token, TemporaryCredentials = NewCredentials() };
    }

    private async Task<LambdaResult> Send(string what, string email)
        => await Begin(what, email) ?? new(true, new { sent = Users.ContainsKey(email), failureCode = 0, reason = "" }.ToJson());

    /// <summary>Answers what goes wrong instead.</summary>
    private async Task<LambdaResult?> Begin(string call, string email)
    {
        Calls.Add($"{call} {email}".TrimEnd());
        await Delay;
        if (IsLost)
        {
            IsLost = false;
            return new(false, "", "Network Unavailable");
        }

        var rubbish = Rubbish;
        Rubbish = null;
        return rubbish is null ? null : new(true, rubbish);
    }

    public sealed class User(string password)
    {
        public string Password { get; set; } = password;

        /// <summary>Of a new user the address is not confirmed yet.</summary>
        public bool IsVerified { get; set; }

        /// <summary>The token that is good; none when it has expired.</summary>
        public string? Token { get; set; }
    }
}
