/*
 * Registers an account by e-mail and password and sends the link that confirms it. The account
 * starts unverified, and LambdAuthLogin_v2 turns it away as long as it is.
 */
using Corvane.LogBook.Accounts;

namespace Corvane.TestKit;

public sealed class LambdAuthCreateUser_v2 : CloudFunction
{
    public override IReadOnlyList<string> Names => ["LambdAuthCreateUser_v2:PROD", "LambdAuthCreateUser_v2"];

    public override bool IsForGuests => true;

    public override object Answer(FunctionCall call)
    {
        var (email, password, recreate) = ((string)call.Json["email"]!, (string)call.Json["password"]!, (bool)call.Json["recreate"]!);
        // With recreate set, a known address goes on to Add instead of being refused.
        if (call.Cloud.Users.Find(email) is not null && !recreate) return new RegistrationResponse(false, RegistrationResponse.USER_ALREADY_CREATED_ERROR_CODE, "User exists.");
        var user = call.Cloud.Users.Add(email, password, isVerified: false);
        call.Cloud.Users.SendLink(user, LinkHost.Confirm, "Welcome to Corvane! Please confirm your address:");
        return new RegistrationResponse(true, 0, null);
    }
}
