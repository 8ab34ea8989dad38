/*
 * Answers a sign-in with a LoginResponse whose code comes from the first check that fails. A null
 * reason means that none did, and only then are login, identity and token filled in.
 */
using Corvane.LogBook.Accounts;

namespace Corvane.TestKit;

/// <summary>Lets somebody in with a password, or with the token of an earlier sign-in.</summary>
public sealed class LambdAuthLogin_v2 : CloudFunction
{
    public override IReadOnlyList<string> Names => ["LambdAuthLogin_v2:LALogin_v2_PROD", "LambdAuthLogin_v2"];

    public override bool IsForGuests => true;

    public override object Answer(FunctionCall call)
    {
        var (email, password, token, clientTime) = ((string)call.Json["email"]!, (string?)call.Json["password"], (string?)call.Json["token"], (long)call.Json["clientTime"]!);
        var user = call.Cloud.Users.Find(email);
        // The order counts: an unverified account is told so only after its password or token has
        // proved right. A password decides alone when there is one, and the token is then ignored.
        var (code, reason) = user is null ? (LoginResponse.USER_NOT_FOUND_ERROR_CODE, "User does not exist.")
            : password is not null && !user.Has(password) ? (LoginResponse.INCORRECT_PASSWORD_ERROR_CODE, "Incorrect password.")
            : password is null && call.Cloud.Keys.FindIdentity(token ?? "") != user.IdentityId ? (LoginResponse.ERROR_REFRESHING_TOKEN_ERROR_CODE, "The token is no good.")
            : !user.IsVerified ? (LoginResponse.PROFILE_NOT_VERIFIED_ERROR_CODE, "User is not confirmed.")
            : (LoginResponse.DEFAULT_ERROR_CODE, null);
        var serverTime = call.Cloud.UtcNowInMilliseconds;
        // The offset is what the client adds to its clock to get the cloud's: 5000 here and 3000
        // there give 2000.
        var answer = new LoginResponse { username = email, failureCode = code, reason = reason, clientTime = clientTime, serverTime = serverTime, timeOffset = serverTime - clientTime };
        // A password brings a new web token; who came with a token gets the same one back.
        return reason is not null ? answer : answer with
        {
            login = true,
            identityId = user!.IdentityId,
            token = password is null ? token : call.Cloud.Keys.IssueWebToken(user.IdentityId),
        };
    }
}
