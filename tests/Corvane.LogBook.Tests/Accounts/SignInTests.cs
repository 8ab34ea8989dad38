using Corvane.LogBook.Accounts;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Accounts;

public sealed class SignInTests : AccountTests
{
    private const string Address = "ines@example.org";

    private readonly StandInCloud _cloud = new();
    private readonly List<string> _events = [];

    public SignInTests()
    {
        Profile.OnProfileLoggedInOnline += account => _events.Add($"{account.Username} is online");
        Profile.OnLoginOnlineFail += (account, response) => _events.Add($"{account.Username} is refused with {response.failureCode}");
    }

    public override void Dispose()
    {
        base.Dispose();
        _cloud.Dispose();
    }

    [Fact]
    public void A_new_diver_registers_confirms_the_address_and_signs_in()
    {
        Assert.Null(Loop.PumpUntil(UserAccountUtils.RegisterOnlineUserProfile("Ines@Example.org", "Nitrox32!")));
        Assert.Equal(1, Loop.PumpUntil(UserAccountUtils.RegisterOnlineUserProfile(Address, "Nitrox32!"))?.Code);

        var account = UserAccountFunctions.GetAccountForSignIn(Profile.UserAccounts, " Ines@Example.org");
        Assert.Equal(4, Loop.PumpUntil(Profile.LoginWithPassword(account, "Nitrox32!")).failureCode);
        Assert.Null(Loop.PumpUntil(UserAccountUtils.SendVerification(Address)));
        _cloud.Users[Address].IsVerified = true;
        Assert.Equal(2, Loop.PumpUntil(Profile.LoginWithPassword(account, "Nitrox31!")).failureCode);
        Assert.False(Directory.Exists(Folder.File("users")));

        Assert.True(Loop.PumpUntil(Profile.LoginWithPassword(account, "Nitrox32!")).login);
        var stored = UserAccountFunctions.UpsertAccount(Profile.UserAccounts, account);

        Assert.Same(stored, Profile.UserAccounts.GetLocalAccount(Address));
        Assert.Same(stored.Config, UserAccountsPersistence.LoadUserProfile(Address));
        Assert.Equal(("Ines", "identity of " + Address, "token 1", true), (stored.Config.DisplayName, stored.Config.IdentityId, stored.Config.AuthWebToken, stored.IsCloudLoggedInAndValid));
        Assert.DoesNotContain(Log.Lines, line => line.Contains("Nitrox") || line.Contains("token 1"));
    }

    [Fact]
    public void A_known_account_keeps_its_record_when_a_sign_in_is_refused_or_succeeds()
    {
        var known = CreateOnline(Address, "old token");
        _cloud.Users[Address].Token = null;

        var account = UserAccountFunctions.GetAccountForSignIn(Profile.UserAccounts, Address);
        Assert.False(Loop.PumpUntil(Profile.LoginWithPassword(account, "wrong")).login);
        Assert.Equal((known, "old token"), (account, known.Config.AuthWebToken));
        Assert.True(Loop.PumpUntil(Profile.LoginWithPassword(account, "right")).login);
        Assert.Same(known, UserAccountFunctions.UpsertAccount(Profile.UserAccounts, account));
    }

    /// <param name="rubbish">None: the call is lost. Empty: there is no network.</param>
    [Theory]
    [InlineData(null, -1, 10, -1)]
    [InlineData("", -1, null, -1)]
    [InlineData("{oops", 3, 4, 3)]
    [InlineData("null", 4, 5, 4)]
    [InlineData("""{"created":false,"sent":false,"failureCode":2,"reason":"Busy"}""", 2, 2, 0)]
    public void Each_call_has_its_own_codes_for_what_goes_wrong(string? rubbish, int register, int? verify, int recover)
    {
        _cloud.Users[Address] = new("right");
        Assert.Equal(register, Call(() => UserAccountUtils.RegisterOnlineUserProfile("new@example.org", "x")));
        Assert.Equal(verify, Call(() => UserAccountUtils.SendVerification(Address)));
        Assert.Equal(recover, Call(() => UserAccountUtils.ForgotPassword(Address)));

        int? Call(Func<Task<CloudFailure?>> call)
        {
            _cloud.HasNetwork = rubbish != "";
            _cloud.IsLost = rubbish is null;
            _cloud.Rubbish = rubbish is "" ? null : rubbish;
            return Loop.PumpUntil(call())?.Code;
        }
    }

    [Fact]
    public void An_account_that_is_opened_signs_in_by_itself_and_forgets_a_token_only_when_the_cloud_refuses_it()
    {
        var ines = CreateOnline(Address, "good");
        Assert.True(Loop.PumpUntil(Profile.SetActiveAccount(Address)));
        Loop.PumpUntil(() => _events.Count == 1);
        Assert.True(ines.IsCloudLoggedInAndValid);

        _cloud.IsLost = true;
        Loop.PumpUntil(Profile.LoginWithToken(ines));
        Assert.Equal("good", ines.Config.AuthWebToken);
        _cloud.Users[Address].Token = "another";
        Loop.PumpUntil(Profile.LoginWithToken(ines));

        Assert.Equal([$"{Address} is online", $"{Address} is refused with 5003", $"{Address} is refused with 5001"], _events);
        Assert.True(UserAccountFunctions.IsLoginUpdateNeeded(ines.Config));
    }

    [Fact]
    public void Fresh_credentials_go_to_the_account_that_they_are_for()
    {
        var (ines, tomasz) = (CreateOnline(Address, "ines 1"), CreateOnline("tomasz@example.org", "tomasz 1"));
        Loop.PumpUntil(Profile.SwitchProfileToActive(tomasz));

        _cloud.Users[Address].Token = "ines 2";
        _cloud.Refresh(Address);
        _cloud.IsLost = true;
        _cloud.Refresh("tomasz@example.org");
        Loop.PumpAll();
        Assert.Equal(("ines 2", "tomasz 1"), (ines.Config.AuthWebToken, tomasz.Config.AuthWebToken));

        _cloud.IsLost = false;
        _cloud.Users[Address].Token = null;
        _cloud.Refresh(Address);
        Loop.PumpAll();
        Assert.Equal(("", "tomasz 1"), (ines.Config.AuthWebToken, tomasz.Config.AuthWebToken));
    }

    [Fact]
    public void The_cloud_is_asked_to_delete_until_nothing_is_left()
    {
        var ines = CreateOnline(Address, "good");
        Loop.PumpUntil(UserAccountFunctions.WipeOnlineData(ines));
        Assert.Empty(_cloud.Calls);

        Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _cloud.Deletions.Enqueue(500);
        _cloud.Deletions.Enqueue(2);
        Wipe();
        Assert.Equal(("common/label_complete", 3), (Ports.Alerts[^1].Title, _cloud.Calls.Count));

        Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        for (var i = 0; i < 1000; i++) _cloud.Deletions.Enqueue(500);
        Wipe();
        Assert.Equal("common/error", Ports.Alerts[^1].Title);

        void Wipe()
        {
            var wipe = UserAccountFunctions.WipeOnlineData(ines);
            for (var i = 0; i < 200 && !wipe.IsCompleted; i++) Loop.Advance(TimeSpan.FromSeconds(1));
            Loop.PumpUntil(wipe);
        }
    }

    [Theory]
    [InlineData("Passw0rd!", "Passw0rd!", "")]
    [InlineData("", "", "profile/password_cannot_be_empty")]
    [InlineData(" Passw0rd!", " Passw0rd!", "profile/passwords_different")]
    [InlineData("abc", "abc", "validation/f_minimum_number_of_chars profile/password_req_uppercase profile/password_req_number profile/password_req_specialChar")]
    [InlineData("Pässw0rd!", "Pässw0rd!", "validation/contains_invalid_characters")]
    public void A_password_is_told_all_that_it_lacks_in_order(string password, string again, string expected)
    {
        var message = CloudValidation.ValidatePasswordMessage(password, again);
        Assert.Equal(expected.Length == 0, message.Length == 0);
        var places = expected.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(term => message.IndexOf(LocalizeHelper.Format(term, 8), StringComparison.Ordinal)).ToList();
        Assert.DoesNotContain(-1, places);
        Assert.Equal(places.Order(), places);
    }

    [Theory]
    [InlineData(1, "There is no account for ines@example.org. Check the address, or create an account.")]
    [InlineData(2, "The password is wrong. Try again, or set a new one.")]
    [InlineData(3, "")]
    [InlineData(5, "Sign-in failed. Please try again. If this keeps happening, write to support@corvane.example.")]
    [InlineData(7, "This account is not on this device yet. Connect to the internet and sign in to add it.")]
    [InlineData(9, "There is no internet connection. Connect to the internet and try again.")]
    [InlineData(11, "[11] Data integrity error. Unable to use database")]
    [InlineData(5003, "The server did not answer. Everything on this device is kept. Please try again later.")]
    public void A_refused_sign_in_says_why_with_its_code(int code, string reason)
    {
        _cloud.Refusal = code;
        var outcome = Loop.PumpUntil(new PasswordSignIn(Profile).LogIn(Address, "Nitrox32!", allowsAnalytics: true));
        Assert.Equal((null, $"\n{reason}[Error Code: {code}]"), (outcome.Account, outcome.Message));
    }

    [Theory]
    [InlineData(1, "There is already an account for ines@example.org. Sign in, or set a new password.", "This email address is already confirmed. You can sign in.")]
    [InlineData(2, "The account could not be created.", "Too many emails were asked for.")]
    [InlineData(9, "", "")]
    public void Refused_registrations_and_e_mails_have_texts_of_their_own(int code, string registration, string email)
    {
        Refuse();
        var outcome = Loop.PumpUntil(new Registration(Profile.UserAccounts).RegisterOnline("", Address, "Nitrox32!"));
        Assert.StartsWith($"[Error] : {code}]{registration}", outcome.Message);

        Refuse();
        foreach (var answer in new[] { AlertAnswer.Affirmed, AlertAnswer.Dismissed }) Ports.Answers.Enqueue(answer);
        Loop.PumpUntil(VerificationEmail.OfferToSendAgain(Address));
        Assert.StartsWith("\n" + email, Ports.Alerts[1].Text);
        Assert.EndsWith($"[Error Code: {code}]", Ports.Alerts[1].Text);
        // It was sent again, to an address that nobody has.
        Assert.Equal((3, 2), (Ports.Alerts.Count, _cloud.Calls.Count(call => call.StartsWith("verify"))));

        void Refuse() => _cloud.Rubbish = $$"""{"created":false,"sent":false,"failureCode":{{code}},"reason":""}""";
    }

    [Fact]
    public void An_account_without_a_name_is_called_after_its_address_and_one_that_is_here_already_is_not_registered()
    {
        var registration = new Registration(Profile.UserAccounts);
        var ines = Loop.PumpUntil(registration.RegisterOnline(" ", " Ines.K@example.org ", "Nitrox32!")).Account!;
        Assert.Equal(("Ines K", "ines.k@example.org", true), (ines.Config.DisplayName, ines.Username, ines.IsWorkingOnline));
        Assert.Contains("already", Loop.PumpUntil(registration.RegisterOnline("", "ines.k@example.org", "Nitrox32!")).Message);
        Assert.Single(_cloud.Calls);
    }

    [Fact]
    public void A_new_address_has_the_account_sign_in_anew()
    {
        var (ines, _) = (CreateOnline(Address, "good"), CreateOnline("tomasz@example.org", "good"));
        ines.Config.IdentityId = "identity";
        Assert.Equal("Enter a valid email address", Change("Ines <ines@example.com>"));
        Assert.Equal("Enter a valid email address", Change(""));
        Assert.StartsWith("There is already an account", Change("Tomasz@example.org"));
        Assert.Equal(("", Address, "good"), (Change("ines@example.com"), ines.Config.Email, ines.Config.AuthWebToken));

        Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        Assert.Equal(("", "ines@example.com", "", null), (Change(" Ines@example.com"), ines.Config.Email, ines.Config.AuthWebToken, ines.Config.IdentityId));
        Assert.Equal("ines@example.com", new PasswordSignIn(Profile, ines).Email);

        string Change(string email) => Loop.PumpUntil(UserAccountFunctions.ChangeEmail(Profile, ines, email));
    }

    [Fact]
    public void Going_online_takes_the_stored_token_or_a_password()
    {
        var ines = CreateOnline(Address, "good");
        Loop.PumpUntil(Profile.SwitchProfileToActive(ines));
        Assert.True(Choose(AccountStatus.CloudOffline));
        Assert.Equal((false, AccountStatus.CloudOffline), (ines.IsWorkingOnline, ines.GetStatus()));
        Assert.True(Choose(AccountStatus.CloudOnlineAutoSyncOff));
        Assert.Equal(AccountStatus.CloudOnlineAutoSyncOff, ines.GetStatus());
        Assert.True(Choose(AccountStatus.CloudOnline));
        Assert.Equal((AccountStatus.CloudOnline, 2, 1), (ines.GetStatus(), _events.Count, _cloud.Calls.Count));
        _cloud.HasNetwork = false;
        Assert.Equal([AccountStatus.NoInternet], ines.GetStatus().GetChoices());

        (ines.TemporaryCredentials, _cloud.Users[Address].Token, _cloud.HasNetwork) = (null, "another", true);
        Assert.False(Choose(AccountStatus.CloudOnline));

        bool Choose(AccountStatus status) => Loop.PumpUntil(Profile.ChooseStatus(ines, status));
    }

    private UserAccount CreateOnline(string address, string token)
    {
        var account = Profile.UserAccounts.CreateAccount(address, address, address);
        account.Config.AuthWebToken = token;
        _cloud.Users[address] = new("right") { IsVerified = true, Token = token };
        return account;
    }
}
