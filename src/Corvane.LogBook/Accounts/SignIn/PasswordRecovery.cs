namespace Corvane.LogBook.Accounts;

/// <summary>Has the cloud send the e-mail with which a diver sets a new password.</summary>
public static class PasswordRecovery
{
    /// <summary>None when the e-mail is on its way; otherwise why not, for the diver.</summary>
    public static async Task<string?> Recover(string email)
    {
        if (await UserAccountUtils.ForgotPassword(email.ToLowerInvariant()) is not { } failure) return null;
        LogManager.Trace($"[Error: {failure.Code}] ForgotPassword callback OnFailure: {failure.Reason}", LogManager.LOGLEVEL.WARNING);
        return failure.Code switch
        {
            ForgotPasswordResponse.GENERIC_ERROR_CODE
                or ForgotPasswordResponse.VERIFICATION_EMAIL_COULD_NOT_BE_SENT_ERROR_CODE
                or ForgotPasswordResponse.EXCEPTION_PARSING_JSON
                or ForgotPasswordResponse.RESULT_NULL_AFTER_PARSING_JSON
                => LocalizeHelper.Format("profile/f_recover_password_generic_error_0", UrlSource.SupportEmail),
            ForgotPasswordResponse.USER_DOES_NOT_EXIST_ERROR_CODE => LocalizeHelper.Format("profile/f_user_does_not_exist_string_0", email),
            ForgotPasswordResponse.SERVER_CANNOT_BE_CONTACTED_ERROR_CODE => LocalizeHelper.Get("profile/server_could_not_be_reached"),
            _ => "",
        };
    }
}
