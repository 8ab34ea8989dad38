/*
 * Sends the account with the given address a link for setting a new password, and answers false
 * when there is no such account. An unverified account gets its link too.
 */
using Corvane.LogBook.Accounts;

namespace Corvane.TestKit;

public sealed class LambdAuthLostPassword_v2 : CloudFunction
{
    public override IReadOnlyList<string> Names => ["LambdAuthLostPassword_v2:PROD", "LambdAuthLostPassword_v2"];

    public override bool IsForGuests => true;

    public override object Answer(FunctionCall call)
    {
        if (call.Cloud.Users.Find((string)call.Json["email"]!) is not { } user) return new ForgotPasswordResponse(false);
        call.Cloud.Users.SendLink(user, LinkHost.NewPassword, "Here you can set a new password:");
        return new ForgotPasswordResponse(true);
    }
}
