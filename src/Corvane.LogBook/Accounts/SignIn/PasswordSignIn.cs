namespace Corvane.LogBook.Accounts;

/// <summary>Signs a diver in with address and password, and keeps what they agree to. Without a known account it may be any.</summary>
public sealed class PasswordSignIn(ProfileController profileController, UserAccount? known = null)
{
    /// <summary>Empty when the diver has to type it.</summary>
    public string Email => known?.Config.Email ?? "";

    /// <summary>Who has agreed already is not asked when signing in again.</summary>
    public bool AsksForConsent => known?.Config.AnalyticsAgreement?.IsGranted() != true;

    /// <summary>What the answer is unless the diver changes it: nobody agrees without having said so.</summary>
    public bool ProposesConsent(string email)
        => (known ?? profileController.UserAccounts.GetProfileByEmail(email.ToLowerInvariant()))?.Config.AnalyticsAgreement?.IsGranted() == true;

    /// <summary>The same rules as for a new password, as a text for the diver; empty when it is good.</summary>
    public static string CheckPassword(string password)
        => string.IsNullOrWhiteSpace(password) ? LocalizeHelper.Get("profile/enter_password") : CloudValidation.ValidatePasswordMessage(password, password);

    /// <param name="cancellation">Who has left by then finds nothing stored.</param>
    public async Task<AccountOutcome> LogIn(string email, string password, bool allowsAnalytics, CancellationToken cancellation = default)
    {
        if (CheckPassword(password) is { Length: > 0 } weakness) return new(null, weakness);
        if (known is null && !EmailUtil.IsAddress(email.Trim())) return new(null, LocalizeHelper.Get("profile/must_be_valid_email"));
        var account = known ?? UserAccountFunctions.GetAccountForSignIn(profileController.UserAccounts, email);
        var response = await profileController.LoginWithPassword(account, password.Trim(), cancellation);
        if (response.failureCode == LoginResponse.PROFILE_NOT_VERIFIED_ERROR_CODE) return new(null) { IsUnverified = true };
        if (!response.login) return new(null, $"\n{Explain(response.failureCode, account.Config.Email)}\n[Error Code: {response.failureCode}]");

        var stored = UserAccountFunctions.UpsertAccount(profileController.UserAccounts, account);
        if (AsksForConsent)
            stored.Config.AnalyticsAgreement = ConsentRecordFactory.FromSwitch(allowsAnalytics, ConsentRecordFactory.AnalyticsDescription, ConsentRecordFactory.MethodLogin);
        return new(stored);
    }

    private static string Explain(int code, string? email) => code switch
    {
        LoginResponse.USER_NOT_FOUND_ERROR_CODE => LocalizeHelper.Format("profile/f_user_does_not_exist_string_0", email),
        LoginResponse.INCORRECT_PASSWORD_ERROR_CODE => LocalizeHelper.Get("profile/incorrect_password_error"),
        LoginResponse.ERROR_REFRESHING_TOKEN_ERROR_CODE or LoginResponse.OFFLINE_ACCOUNT_LOGIN_ERROR_CODE or LoginResponse.DATA_SERVICE_PATH_ERROR_CODE
            => LocalizeHelper.Format("profile/f_login_error_default_error_0", UrlSource.SupportEmail),
        LoginResponse.PROFILE_DOES_NOT_EXIST_LOCALLY_ERROR_CODE => LocalizeHelper.Get("profile/profile_does_not_exist_locally"),
        LoginResponse.INTERNET_DISCONNECTED_ERROR_CODE => LocalizeHelper.Get("profile/internet_not_on_string"),
        LoginResponse.DATA_SERVICE_INVALID_DATA => $"[{code}] Data integrity error. Unable to use database",
        LoginResponse.CALL_FAILED => LocalizeHelper.Get("file/contact_server_error"),
        _ => "",
    };
}
