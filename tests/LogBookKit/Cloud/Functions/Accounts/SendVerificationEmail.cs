/*
 * Sends the confirming link once more to an account that is not verified yet. An unknown address
 * and an account already verified each get a failure with a code of its own, and no link.
 */
using Corvane.LogBook.Accounts;

namespace Corvane.TestKit;

public sealed class SendVerificationEmail : CloudFunction
{
    public override IReadOnlyList<string> Names => ["SendVerificationEmail:PROD"];

    public override bool IsForGuests => true;

    public override object Answer(FunctionCall call)
    {
        var user = call.Cloud.Users.Find((string)call.Json["email"]!);
        if (user is null) return new SendVerificationEmailResponse(false, SendVerificationEmailResponse.ERROR_UNABLE_TO_SEND, "User does not exist.");
        if (user.IsVerified) return new SendVerificationEmailResponse(false, SendVerificationEmailResponse.ERROR_USER_ALREADY_VERIFIED, "User is confirmed.");
        call.Cloud.Users.SendLink(user, LinkHost.Confirm, "Please confirm your address:");
        return new SendVerificationEmailResponse(true, 0, null);
    }
}
