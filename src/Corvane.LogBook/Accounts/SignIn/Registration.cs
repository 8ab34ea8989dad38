namespace Corvane.LogBook.Accounts;

/// <summary>Makes a new account out of what the diver has typed: one in the cloud, or one that never leaves this device.</summary>
public sealed class Registration(UserAccounts userAccounts)
{
    public const int MINIMUM_LOCAL_ACCOUNT_NAME_LENGTH = 5;

    public AccountOutcome CreateLocal(string name)
    {
        if (name.Trim().Length < MINIMUM_LOCAL_ACCOUNT_NAME_LENGTH)
            return new(null, LocalizeHelper.Format("validation/f_minimum_number_of_chars", MINIMUM_LOCAL_ACCOUNT_NAME_LENGTH));
        // Two that read the same in the list would be taken for each other.
        if (userAccounts.KnownAccounts.Values.Any(account => name.Trim().Equals(account.Config.DisplayName, StringComparison.OrdinalIgnoreCase)))
            return new(null, LocalizeHelper.Format("profile/f_account_name_taken_0", name.Trim()));
        return new(UserAccountFunctions.ConfirmCreateAccount(userAccounts, name, email: null, isOnlineAccount: false));
    }

    /// <summary>What still speaks against an account in the cloud, for the diver; empty when nothing does.</summary>
    public static string Check(string password, string confirmPassword, bool agreesToTerms)
        => CloudValidation.ValidatePasswordMessage(password, confirmPassword) is { Length: > 0 } weakness ? weakness
            : agreesToTerms ? ""
            : LocalizeHelper.Get("profile/decline_terms_of_service");

    /// <summary>Without a name the account gets one from its address.</summary>
    public async Task<AccountOutcome> RegisterOnline(string name, string email, string password)
    {
        var address = email.Trim().ToLowerInvariant();
        if (userAccounts.GetProfileByEmail(address) is not null) return new(null, LocalizeHelper.Format("profile/f_account_name_taken_0", address));
        if (await UserAccountUtils.RegisterOnlineUserProfile(address, password.Trim()) is { } failure)
        {
            var prefix = $"[{LocalizeHelper.Get("common/error")}] : {failure.Code}]";
            LogManager.Trace($"RegisterPanelController.OnRegisterFailure: {prefix} {failure.Reason}", LogManager.LOGLEVEL.DEBUG);
            return new(null, prefix + Explain(failure.Code, address));
        }

        var displayName = name.Trim() is { Length: > 0 } typed ? typed : EmailUtil.GenerateDisplayNameFromEmail(address);
        return new(UserAccountFunctions.ConfirmCreateAccount(userAccounts, displayName, address, isOnlineAccount: true));
    }

    private static string Explain(int code, string email) => code switch
    {
        RegistrationResponse.USER_ALREADY_CREATED_ERROR_CODE => LocalizeHelper.Format("profile/f_user_already_exists_0", email),
        RegistrationResponse.VERIFICATION_EMAIL_COULD_NOT_BE_SENT_ERROR_CODE
            or RegistrationResponse.EXCEPTION_PARSING_JSON
            or RegistrationResponse.RESULT_NULL_AFTER_PARSING_JSON
            => LocalizeHelper.Format("profile/generic_verify_error", UrlSource.SupportEmail),
        RegistrationResponse.SERVER_CANNOT_BE_CONTACTED_ERROR_CODE => LocalizeHelper.Get("profile/server_could_not_be_reached"),
        _ => "",
    };
}
