/*
 * Checks the way from a password or token to temporary keys, and what faults in the cloud do to
 * it. LambdAuthLogin calls the sign-in function and tells whether it accepted or refused; after an
 * acceptance it asks for keys with AssumeRoleWithWebIdentity and tells when it has them. The
 * constructor notes these events in one list, which shows how far a call came. Faults are staged
 * by the name of the call, and waiting is measured on the main loop's clock.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

public sealed class SignInCallTests : IDisposable
{
    private const string Address = "ines@example.org";
    private const string Password = "Nitrox32!";

    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly LocalCloud _cloud;
    private readonly LambdAuthLogin _login;
    /// <summary>
    /// Holds the events in the order they were raised. xUnit makes a new instance for each case, so
    /// none are left from another.
    /// </summary>
    private readonly List<string> _events = [];

    public SignInCallTests()
    {
        _cloud = new LocalCloud(_folder.Path);
        _cloud.Users.Add(Address, Password);
        _login = new LambdAuthLogin(_cloud.Deployment);
        _login.OnSuccessLogin += response => _events.Add("accepted");
        _login.OnFailedLogin += response => _events.Add($"refused with {response.failureCode}");
        _login.OnSessionRefreshSuccess += response => _events.Add("has keys");
    }

    public void Dispose()
    {
        _cloud.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void A_sign_in_is_made_with_a_password_or_a_token_and_names_the_account_s_device()
    {
        var function = _cloud.Record(_login.LoginFunctionName);
        var first = SignIn();
        var second = _loop.PumpUntil(_login.InvokeLoginWithToken(Address, first.token!, "device of Ines"));

        Assert.Equal((true, first.token, _cloud.Users.Find(Address)!.IdentityId), (second.login, second.token, second.identityId));
        // Both ways send the same members in the same order. The one that is not used, password or
        // token, is sent as null and not left out.
        Assert.All(function.Payloads, payload => Assert.Equal(
            "netversion osversion os appversion email password token deviceid clientTime", string.Join(' ', payload.Properties().Select(member => member.Name))));
        Assert.Equal(
            [(Password, null, "device of Ines"), (null, first.token, "device of Ines")],
            function.Payloads.Select(payload => ((string?)payload["password"], (string?)payload["token"], (string)payload["deviceid"]!)));
        Assert.Equal(["accepted", "has keys", "accepted", "has keys"], _events);
    }

    /// <summary>While the time server is silent, too.</summary>
    [Theory]
    [InlineData(CloudFaults.LoginPage, 5003)]
    [InlineData(CloudFaults.Redirect, 5003)]
    [InlineData(CloudFaults.Cut, 5003)]
    [InlineData("500", 5003)]
    [InlineData("503", 0)]
    [InlineData("429", 0)]
    [InlineData(CloudFaults.Slow, 0)]
    [InlineData(CloudFaults.ExpiredKeys, 0)]
    [InlineData(CloudFaults.ClockAhead, 0)]
    [InlineData(CloudFaults.ClockBehind, 0)]
    public void Whatever_goes_wrong_the_next_sign_in_works(string fault, int code)
    {
        _cloud.TimeServer.IsSilent = true;
        // The fault meets the first call. Rows with code 0, such as 503, expect the same sign-in
        // to get over it; rows with 5003, such as 500, expect it to be reported and the second
        // sign-in to work.
        _cloud.Faults.Stage("LambdAuthLogin_v2", fault, call: 1);
        Assert.Equal([code, 0], new[] { Try(), Try() });

        int Try() => _loop.PumpUntil(_login.InvokeLoginWithPassword(Address, Password, "device of Ines"), longestPause: TimeSpan.FromSeconds(10)).failureCode;
    }

    [Theory]
    [InlineData("500", 5003)]
    [InlineData(CloudFaults.LoginPage, 5003)]
    [InlineData(CloudFaults.WithdrawnToken, 5001)]
    public void An_accepted_sign_in_may_still_get_no_keys(string fault, int code)
    {
        _cloud.Faults.Stage("AssumeRoleWithWebIdentity", fault, call: 1);
        // The pattern matches whatever comes back, so the first element is response.login itself,
        // and the other two read the same response without signing in again.
        Assert.Equal((false, code, Address), (SignIn() is var response && response.login, response.failureCode, response.username));
        // The acceptance is told before the keys are asked for, so a failure at that second step
        // leaves it without "has keys" behind it.
        Assert.Equal(["accepted"], _events);
        Assert.True(SignIn().login);
    }

    /// <summary>A function that has failed lets nobody in. What is no answer at all counts as lost.</summary>
    [Theory]
    [InlineData("""{"errorMessage":"Out of memory","errorType":"Runtime"}""", 0, "refused with 0")]
    [InlineData("""{"login":false,"failureCode":4}""", 4, "refused with 4")]
    [InlineData("[1]", 5003, "")]
    [InlineData("null", 5003, "")]
    public void Whatever_the_sign_in_answers_has_a_code(string answer, int code, string told)
    {
        _cloud.Record(_login.LoginFunctionName).OtherAnswer = answer;
        // Tuple elements are evaluated from left to right, so the sign-in has ended before the
        // events are joined. An error object is told as a refusal with 0, while an array or null
        // gives 5003 and raises no event.
        Assert.Equal((code, told), (SignIn().failureCode, string.Join(' ', _events)));
        Assert.DoesNotContain(_cloud.Calls, call => call.StartsWith("AssumeRole", StringComparison.Ordinal));
    }

    [Fact]
    public void A_cloud_and_a_time_server_that_say_nothing_are_given_up_after_21_seconds()
    {
        // Shows that the account and the cloud work, so the failure below comes from the silence
        // staged next.
        Assert.True(SignIn().login);
        _cloud.TimeServer.IsSilent = true;
        // The star stands for each function, and without a call number repeated calls get no
        // answer either.
        _cloud.Faults.Stage("*", CloudFaults.NoAnswer);
        var start = _loop.Clock.GetUtcNow();
        var response = _loop.PumpUntil(_login.InvokeLoginWithPassword(Address, Password, "device"), longestPause: TimeSpan.FromSeconds(20));
        Assert.Equal((5003, "The cloud did not answer in time."), (response.failureCode, response.reason));
        // Taken from the loop's clock, not from real time. The range leaves some room around the
        // 21 seconds.
        Assert.InRange(_loop.Clock.GetUtcNow() - start, TimeSpan.FromSeconds(20), TimeSpan.FromSeconds(24));
    }

    [Fact]
    public void The_test_forms_of_the_functions_are_called_but_for_the_e_mail()
    {
        _login.UseLambdaDevFunctions = true;
        // The constructor has already added this account, so registering the address again has to
        // be allowed.
        _login.AllowRecreateAccount = true;
        Assert.Contains("\"created\":true", Answer(_login.InvokeRegister(Address, Password)));
        Assert.Contains("\"sent\":true", Answer(_login.InvokeSendVerification(Address)));
        Assert.Contains("\"sent\":true", Answer(_login.InvokeRecover(Address)));
        // The expected subset comes first: these three must be among the calls, and others may be
        // there too. Only the e-mail function keeps its PROD suffix.
        Assert.Superset(
            new HashSet<string>(["LambdAuthCreateUser_v2: answered", "LambdAuthLostPassword_v2: answered", "SendVerificationEmail:PROD: answered"]), _cloud.Calls.ToHashSet());

        string Answer(Task<LambdaResult> call) => _loop.PumpUntil(call).responseObject;
    }

    [Fact]
    public void A_sign_in_that_takes_too_long_is_told()
    {
        var told = new List<int>();
        _login.LoginOnlineTimeoutCallback += response => told.Add(response.failureCode);
        using var cancellation = new CancellationTokenSource();
        // Cancelled before the clock moves. If it still ran, its 5 seconds would also be over
        // after the advance, and the callback would be told twice.
        _ = _login.WaitForLoginTimeout(TimeSpan.FromSeconds(5), cancellation.Token);
        var wait = _login.WaitForLoginTimeout(TimeSpan.FromSeconds(10));
        cancellation.Cancel();
        _loop.Advance(TimeSpan.FromSeconds(10));
        Assert.Equal((10, 10), (_loop.PumpUntil(wait).failureCode, Assert.Single(told)));
    }

    /// <summary>
    /// Pumps the main loop until the call has ended, so that tests can use it like an ordinary
    /// method. A refusal comes back as a response, not as an exception.
    /// </summary>
    private LoginResponse SignIn() => _loop.PumpUntil(_login.InvokeLoginWithPassword(Address, Password, "device of Ines"));
}
