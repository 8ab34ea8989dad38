using Corvane.LogBook.Accounts;
using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

// Signing in, registering and getting a password back. The cloud is asked as a guest, and the diver waits for it.
internal sealed partial class LambdAuthLogin : ILambdAuthLogin
{
    private const string SendVerificationFunctionName = "SendVerificationEmail:PROD";

    /// <summary>The cloud has accepted a sign-in. There may be no keys for it yet.</summary>
    public event Action<LoginResponse>? OnSuccessLogin;

    /// <summary>The cloud has refused a sign-in.</summary>
    public event Action<LoginResponse>? OnFailedLogin;

    public event Action<LoginResponse>? LoginOnlineTimeoutCallback;

    /// <summary>A registration takes the place of an earlier one with the same address.</summary>
    public bool AllowRecreateAccount { get; set; }

    public string LoginFunctionName => UseLambdaDevFunctions ? "LambdAuthLogin_v2" : "LambdAuthLogin_v2:LALogin_v2_PROD";

    public string CreateUserFunctionName => UseLambdaDevFunctions ? "LambdAuthCreateUser_v2" : "LambdAuthCreateUser_v2:PROD";

    public string LostPasswordFunctionName => UseLambdaDevFunctions ? "LambdAuthLostPassword_v2" : "LambdAuthLostPassword_v2:PROD";

    public Task<LoginResponse> InvokeLoginWithPassword(string email, string password, string deviceId, CancellationToken cancellation = default)
        => InvokeLogin(email, password, token: null, deviceId, cancellation);

    public Task<LoginResponse> InvokeLoginWithToken(string email, string jwtAuthToken, string deviceId, CancellationToken cancellation = default)
        => InvokeLogin(email, password: null, jwtAuthToken, deviceId, cancellation);

    /// <summary>Gets keys for a web token that is known already.</summary>
    public async Task<LoginResponse> InvokeSessionLogin(string email, string webToken, CancellationToken cancellation = default)
    {
        var response = await RefreshTemporaryCredentials(email, webToken, cancellation);
        if (!response.login) LogManager.Trace($"LambdAuthLogin.InvokeSessionLogin(fail): {response.ToJson(Formatting.Indented)}", LogManager.LOGLEVEL.DEBUG);
        return response;
    }

    public async Task<LambdaResult> InvokeRegister(string email, string password, CancellationToken cancellation = default)
    {
        await RefreshAwsClockCorrection(cancellation);
        return await InvokeForDiver(CreateUserFunctionName, new { email, password, recreate = AllowRecreateAccount }, cancellation);
    }

    public async Task<LambdaResult> InvokeRecover(string email, CancellationToken cancellation = default)
    {
        await RefreshAwsClockCorrection(cancellation);
        return await InvokeForDiver(LostPasswordFunctionName, new { email }, cancellation);
    }

    public Task<LambdaResult> InvokeSendVerification(string email, CancellationToken cancellation = default)
        => InvokeForDiver(SendVerificationFunctionName, new { email }, cancellation);

    /// <summary>Tells that a sign-in has taken too long, unless it is cancelled before.</summary>
    public async Task<LoginResponse> WaitForLoginTimeout(TimeSpan longest, CancellationToken cancellation = default)
    {
        await MachinePorts.MainLoop.Delay(longest, cancellation);
        var response = new LoginResponse { failureCode = LoginResponse.LOGIN_TIMEOUT };
        LoginOnlineTimeoutCallback.Raise(response);
        return response;
    }

    private async Task<LoginResponse> InvokeLogin(string email, string? password, string? token, string deviceid, CancellationToken cancellation)
    {
        await RefreshAwsClockCorrection(cancellation);
        var clientTime = MachinePorts.Clock.GetUtcNow().ToUnixTimeMilliseconds();
        var call = (await InvokeForDiver(LoginFunctionName, new { email, password, token, deviceid, clientTime }, cancellation)).Call!;
        if (!call.IsAnswered) return Lost(call.Reason);
        LoginResponse? answer;
        try
        {
            // A function that has failed answers without a sign-in, which is a refusal.
            answer = call.Text.FromJson<LoginResponse>();
        }
        catch (JsonException ex)
        {
            return Lost(ex.Message);
        }

        if (answer is null) return Lost("The answer is empty.");
        if (!answer.login)
        {
            OnFailedLogin.Raise(answer);
            return answer;
        }

        OnSuccessLogin.Raise(answer);
        return await InvokeSessionLogin(email, answer.token ?? "", cancellation) with { identityId = answer.identityId };

        LoginResponse Lost(string reason)
        {
            LogManager.Trace($"LambdAuthLogin.InvokeLogin.callback: Error {reason}\n", LogManager.LOGLEVEL.ERROR);
            return new() { username = email, failureCode = LoginResponse.CALL_FAILED, reason = reason };
        }
    }

    private Task<LambdaResult> InvokeForDiver(string function, object question, CancellationToken cancellation)
        => InvokeLambdaUnauth(function, question.ToJson(Formatting.Indented), CloudRequest.LongestSilenceForDiver, cancellation);
}
