namespace Corvane.LogBook.Accounts;

/// <summary>
/// The cloud functions behind signing in. Each call ends once, whatever happens, and is never thrown out of but by its
/// cancellation. Passwords and tokens are in no log.
/// </summary>
public interface ILambdAuthLogin
{
    /// <summary>A call of any kind got fresh credentials for an account.</summary>
    event Action<LoginResponse>? OnSessionRefreshSuccess;

    event Action<LoginResponse>? OnSessionRefreshFailed;

    Task<LoginResponse> InvokeLoginWithPassword(string email, string password, string deviceId, CancellationToken cancellation = default);

    Task<LoginResponse> InvokeLoginWithToken(string email, string jwtAuthToken, string deviceId, CancellationToken cancellation = default);

    // The cloud's answers to these are texts in JSON.
    Task<LambdaResult> InvokeRegister(string email, string password, CancellationToken cancellation = default);

    Task<LambdaResult> InvokeRecover(string email, CancellationToken cancellation = default);

    Task<LambdaResult> InvokeSendVerification(string email, CancellationToken cancellation = default);
}
