namespace Corvane.LogBook.Accounts;

/// <summary>The e-mail with the link by which a diver confirms their address.</summary>
public static class VerificationEmail
{
    /// <summary>For a diver who was not let in without it: offers to send it again, and tells how that went.</summary>
    public static async Task OfferToSendAgain(string email)
    {
        var offer = new Alert(
            "profile/resend_verification_body", "profile/not_yet_verified", AlertIcon.Info, "profile/resend_verification_title", "profile/resend_verification_cancel");
        if (await MachinePorts.Dialogs.Show(offer) != AlertAnswer.Affirmed) return;
        while (await UserAccountUtils.SendVerification(email) is { } failure)
        {
            LogManager.Trace(failure.Reason, LogManager.LOGLEVEL.ERROR);
            var alert = new Alert(
                $"\n{Explain(failure.Code)}\n[Error Code: {failure.Code}]",
                "dc_bt/send_verification_response_error_title",
                AlertIcon.Error,
                "common/ok",
                "profile/resend_verification_title");
            if (await MachinePorts.Dialogs.Show(alert) != AlertAnswer.Dismissed) return;
        }

        await MachinePorts.Dialogs.Show(new Alert("profile/resend_verification_response_body", "profile/send_verification_response_title"));
    }

    private static string Explain(int code) => code switch
    {
        SendVerificationEmailResponse.ERROR_USER_ALREADY_VERIFIED => LocalizeHelper.Get("profile/user_already_verified_error"),
        SendVerificationEmailResponse.ERROR_THROTTLED => LocalizeHelper.Format("profile/f_send_verification_throttled_error_0", UrlSource.SupportEmail),
        SendVerificationEmailResponse.ERROR_UNABLE_TO_SEND
            or SendVerificationEmailResponse.EXCEPTION_PARSING_JSON
            or SendVerificationEmailResponse.RESULT_NULL_AFTER_PARSING_JSON
            => LocalizeHelper.Format("profile/f_send_verification_unable_to_send_error_0", UrlSource.SupportEmail),
        SendVerificationEmailResponse.SERVER_CANNOT_BE_CONTACTED_ERROR_CODE => LocalizeHelper.Get("file/contact_server_error"),
        _ => "",
    };
}
