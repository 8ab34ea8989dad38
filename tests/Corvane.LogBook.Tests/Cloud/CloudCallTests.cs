/*
 * Sends calls through LambdAuthLogin to a local cloud that can be told to fail, and checks how
 * each call ends, how often it is repeated and when keys are renewed. Most tests stage a fault,
 * send with Call, and let Await pump the main loop until the task is done. They then compare the
 * result with the cloud's log in Calls, which shows what really arrived. Time comes from the
 * loop's clock, so long waits are simulated by advancing it.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

public sealed class CloudCallTests : IDisposable
{
    /// <summary>
    /// The log names the function in full, while faults are staged under "Echo" alone.
    /// </summary>
    private const string Function = "Echo:PROD-1-4-2";

    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly LocalCloud _cloud;
    private readonly LambdAuthLogin _login;
    private readonly ServiceCredentials _ines;
    private readonly CredentialSource _credentials;

    public CloudCallTests()
    {
        _cloud = new LocalCloud(_folder.Path);
        _cloud.Functions.Add(new Echo());
        _login = new LambdAuthLogin(_cloud.Deployment);
        _ines = _cloud.SignIn("ines@example.com");
        _credentials = _login.CredentialsOf(_ines);
    }

    /// <summary>
    /// Some tests have disposed of the cloud already, so LocalCloud has to bear a second Dispose.
    /// </summary>
    public void Dispose()
    {
        _cloud.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    /// <summary>What the cloud does, what the caller reads of it, and how often the function has run by then.</summary>
    [Theory]
    [InlineData(CloudFaults.LoginPage, CallOutcome.NotReached, 0)]
    [InlineData(CloudFaults.Redirect, CallOutcome.NotReached, 0)]
    [InlineData(CloudFaults.Cut, CallOutcome.NotReached, 1)]
    [InlineData("500", CallOutcome.Refused, 0)]
    [InlineData("503", CallOutcome.Answered, 1)]
    [InlineData("429", CallOutcome.Answered, 1)]
    [InlineData(CloudFaults.ExpiredKeys, CallOutcome.Answered, 1)]
    [InlineData(CloudFaults.ClockAhead, CallOutcome.Answered, 1)]
    [InlineData(CloudFaults.ClockBehind, CallOutcome.Answered, 1)]
    [InlineData(CloudFaults.WithdrawnToken, CallOutcome.Refused, 0)]
    public void A_call_ends_once_whatever_goes_wrong_and_the_next_one_works(string fault, CallOutcome outcome, int runs)
    {
        // This call takes number 1, so the fault staged below for number 2 meets the next one.
        Assert.True(Await(Call()).succeeded);
        // The cases with a wrong clock have to get through without help from the time server.
        _cloud.TimeServer.IsSilent = true;
        _cloud.Faults.Stage("Echo", fault, call: 2);
        var answer = Await(Call());
        Assert.Equal((outcome, outcome == CallOutcome.Answered), (answer.Call!.Outcome, answer.succeeded));
        // Exactly one of the two holds: success, or a failure message that isn't empty. A null
        // message counts as empty, because a comparison with null is false.
        Assert.NotEqual(answer.succeeded, answer.FailureMessage?.Length > 0);
        // The 1 is the first call. With "503" the repeated attempt is answered, which makes 2;
        // with Cut it is also 2, because the function ran although its answer was lost.
        Assert.Equal(1 + runs, _cloud.Calls.Count(call => call == $"{Function}: answered"));
        // A withdrawn token stays withdrawn, so only the other faults leave a next call that can
        // succeed.
        if (fault != CloudFaults.WithdrawnToken) Assert.True(Await(Call()).succeeded);
    }

    [Theory]
    [InlineData("503")]
    [InlineData("429")]
    public void A_busy_cloud_is_asked_twice_and_no_more(string fault)
    {
        // Without a call number the fault meets the repeated attempts too.
        _cloud.Faults.Stage("Echo", fault);
        Assert.Equal((false, int.Parse(fault)), (Await(Call()).succeeded, Await(Call()).Call!.Status));
        // Two calls were made above, and each is tried twice: 2 × 2 = 4.
        Assert.Equal(4, _cloud.Calls.Count(call => call.EndsWith(fault, StringComparison.Ordinal)));
    }

    [Fact]
    public void A_cloud_that_says_nothing_is_given_up_after_a_while()
    {
        Assert.True(Await(Call()).succeeded);
        _cloud.Faults.Stage("Echo", CloudFaults.NoAnswer);
        var call = Call();
        // The clock may move only once the request has reached the cloud; otherwise the wait under
        // test might not have begun.
        _loop.PumpUntil(() => _cloud.Calls.Any(line => line.EndsWith(CloudFaults.NoAnswer, StringComparison.Ordinal)));
        _loop.Advance(TimeSpan.FromSeconds(99));
        // Real time for other threads, so that a call given up too early would show as completed
        // below.
        Thread.Sleep(100);
        _loop.PumpAll();
        Assert.False(call.IsCompleted);
        // Second 100 is the limit: 99 seconds were still too few.
        _loop.Advance(TimeSpan.FromSeconds(1));
        Assert.Equal(CallOutcome.TooLate, _loop.PumpUntil(call).Call!.Outcome);
    }

    [Fact]
    public void A_slow_line_is_no_silence()
    {
        // The 30 seconds passed below limit the silence between pieces, not the whole answer. An
        // answer that takes 40 seconds or more in ten-second pieces must therefore succeed.
        _cloud.Faults.Stage("SystemServerStatus", CloudFaults.Slow);
        var start = _loop.Clock.GetUtcNow();
        // Each piece comes after ten seconds, and all of them after more than the longest silence.
        var answer = Await(_login.InvokeLambdaUnauth("SystemServerStatus:PROD", """{"clientTime":5}""", TimeSpan.FromSeconds(30)));
        Assert.True(answer.succeeded, answer.FailureMessage);
        Assert.True(_loop.Clock.GetUtcNow() - start >= TimeSpan.FromSeconds(40));
    }

    [Fact]
    public void A_cloud_that_is_gone_is_not_reached()
    {
        _cloud.Dispose();
        Assert.Equal((CallOutcome.NotReached, "Network Unavailable"), (Await(Call()).Call!.Outcome, Await(Call()).FailureMessage));
    }

    [Fact]
    public void Calls_with_expired_keys_wait_for_one_renewal()
    {
        Assert.True(Await(Call()).succeeded);
        // Twelve hours outlast the keys that the first call obtained.
        _loop.Advance(TimeSpan.FromHours(12));
        var answers = Await(Task.WhenAll(Enumerable.Range(0, 20).Select(_ => Call())));
        Assert.All(answers, answer => Assert.True(answer.succeeded, answer.FailureMessage));
        // One renewal belongs to the first call and one is shared by all 20; a renewal for each
        // call would give 21.
        Assert.Equal(2, _cloud.Calls.Count(call => call.StartsWith("AssumeRoleWithWebIdentity", StringComparison.Ordinal)));
    }

    /// <summary>The first answer puts the clock right, while the others are still on their way. From then on edits have the right time, too.</summary>
    [Theory]
    [InlineData(7)]
    [InlineData(-7)]
    public void Calls_that_were_signed_together_by_a_wrong_clock_all_get_through(int hours)
    {
        Assert.True(Await(Call()).succeeded);
        // Only the cloud's clock is shifted, after a first call has succeeded, so the 20 calls
        // start out with a time that is hours off.
        _cloud.ClockIsAhead = TimeSpan.FromHours(hours);
        var answers = Await(Task.WhenAll(Enumerable.Range(0, 20).Select(_ => Call())));
        Assert.All(answers, answer => Assert.True(answer.succeeded, answer.FailureMessage));
        Assert.Equal(_cloud.UtcNow, RemoteDateTime.UtcNow, TimeSpan.FromSeconds(1));
    }

    [Fact]
    public void A_refused_web_token_is_told_before_the_call_ends_and_a_missing_network_is_something_else()
    {
        var told = new List<string>();
        // The event and the loop below write to the same list, so its order proves that the
        // refusal is told before the call ends.
        _login.OnSessionRefreshFailed += response => told.Add($"{response.username} {response.failureCode} {response.reason}");
        _cloud.Faults.Stage("AssumeRoleWithWebIdentity", "500", call: 1);
        _cloud.Faults.Stage("AssumeRoleWithWebIdentity", CloudFaults.LoginPage, call: 2);
        _cloud.Faults.Stage("AssumeRoleWithWebIdentity", CloudFaults.WithdrawnToken, call: 3);
        // No renewal succeeds, so each call has to ask for keys again and meets the next staged
        // fault. Only the withdrawn token gives 5001; the server error and the missing network
        // give 5003.
        for (var i = 0; i < 3; i++) told.Add($"failed {Await(Call()).FailureMessage}");

        Assert.Equal(
            [
                "ines@example.com 5003 ServiceException: Staged.", "failed ServiceException: Staged.",
                "ines@example.com 5003 Network Unavailable", "failed Network Unavailable",
                "ines@example.com 5001 ExpiredTokenException: Token expired or withdrawn.", "failed ExpiredTokenException: Token expired or withdrawn.",
            ],
            told);
    }

    [Fact]
    public void Nobody_works_for_another_account()
    {
        // The UserID in the payload differs from the identity the keys belong to, and the cloud
        // refuses the call for that.
        var answer = Await(_login.InvokeLambdaAsync(Function, new { UserID = "somebody else" }.ToJson(), _credentials));
        Assert.Equal("AccessDeniedException", answer.Call!.ErrorType);
        Assert.Contains(_cloud.Calls, call => call.Contains("mixed up", StringComparison.Ordinal));
    }

    [Fact]
    public void What_is_too_large_for_a_function_is_told_apart()
    {
        // The text alone has 6,291,456 characters and the JSON around it adds more, so the request
        // itself is refused with 413.
        var question = Await(_login.InvokeLambdaAsync(Function, new { text = new string('x', 6 * 1024 * 1024) }.ToJson(), _credentials));
        // Here the request is tiny but makes Echo return 7 MiB. The status is then 200, so
        // IsTooLarge is what tells this failure from a success.
        var answer = Await(_login.InvokeLambdaAsync(Function, new { answers = 7 * 1024 * 1024 }.ToJson(), _credentials));
        Assert.Equal((false, true, 413), (question.succeeded, question.Call!.IsTooLarge, question.Call.Status));
        Assert.Equal((false, true, 200), (answer.succeeded, answer.Call!.IsTooLarge, answer.Call.Status));
    }

    [Fact]
    public void A_cloud_that_was_started_again_goes_on()
    {
        Assert.True(Await(Call()).succeeded);
        _cloud.RecordsOf(_ines.IdentityId!).Put("dives", "1", new { depth = 12 });
        _cloud.Dispose();
        // The same folder brings back the address and the records, but functions have to be added
        // again.
        using var again = new LocalCloud(_folder.Path);
        again.Functions.Add(new Echo());
        Assert.Equal(_cloud.Address, again.Address);
        Assert.True(Await(Call()).succeeded);
        // The keys from before the restart are still accepted, so none are asked for.
        Assert.DoesNotContain(again.Calls, call => call.StartsWith("Assume", StringComparison.Ordinal));
        Assert.Equal("""{"depth":12}""", again.RecordsOf(_ines.IdentityId!).Find("dives", "1")!.Body);
    }

    [Fact]
    public void A_file_that_cannot_be_read_is_not_uploaded_and_says_why()
    {
        var upload = Await(new ObjectStorage(_cloud.Deployment).UploadFileToS3(_credentials, _folder.File("gone.zip"), "ines@example.com"));
        Assert.StartsWith("Error occurred: Could not find file", upload.Failure);
    }

    [Fact]
    public void A_cancelled_call_throws_and_leaves_others_alone()
    {
        // The slow answer is the one that brings the keys, which both calls need before they can
        // be sent.
        _cloud.Faults.Stage("AssumeRoleWithWebIdentity", CloudFaults.Slow, call: 1);
        using var cancellation = new CancellationTokenSource();
        var cancelled = _login.InvokeLambdaAsync(Function, "{}", _credentials, cancellation.Token);
        var other = Call();
        // Cancelling before the key request is on its way would not test a wait that is already
        // shared.
        _loop.PumpUntil(() => _cloud.Calls.Any(line => line.EndsWith(CloudFaults.Slow, StringComparison.Ordinal)));
        cancellation.Cancel();
        Assert.ThrowsAny<OperationCanceledException>(() => _loop.PumpUntil(cancelled));
        Assert.True(Await(other).succeeded);
    }

    private Task<LambdaResult> Call() => _login.InvokeLambdaAsync(Function, new { UserID = _ines.IdentityId }.ToJson(), _credentials);

    /// <summary>
    /// The longest pause is for answers that arrive in pieces or after a delay, which would not end
    /// while the clock stands still.
    /// </summary>
    private T Await<T>(Task<T> task) => _loop.PumpUntil(task, longestPause: TimeSpan.FromSeconds(10));

    private sealed class Echo : CloudFunction
    {
        public override IReadOnlyList<string> Names => [Function];

        /// <summary>
        /// A number under "answers" asks for a text of that length; any other payload comes back
        /// unchanged.
        /// </summary>
        public override object Answer(FunctionCall call) => call.Json["answers"] is { } length ? new string('x', (int)length) : call.Payload;
    }
}
