namespace Corvane.Foundation.Tests;

public sealed class CredentialSourceTests
{
    [Fact]
    public async Task Keys_that_come_late_for_the_former_owner_sign_nothing_for_the_next()
    {
        var owner = "ines";
        var (hasBegun, late) = (new TaskCompletionSource(), new TaskCompletionSource<Renewal>());
        var source = new CredentialSource(() => null, _ => hasBegun.TrySetResult() ? late.Task : Task.FromResult(Keys("tomasz", days: 1)), () => owner);
        var former = source.Get(TestContext.Current.CancellationToken);
        await hasBegun.Task;
        owner = "tomasz";
        Assert.Equal("tomasz", await GetId());

        late.SetResult(Keys("ines", days: 2));
        Assert.Equal("ines", (await former).Credentials?.AccessKeyId);
        Assert.Equal("tomasz", await GetId());

        async Task<string?> GetId() => (await source.Get(TestContext.Current.CancellationToken)).Credentials?.AccessKeyId;
    }

    /// <summary>Somebody who signs in again has keys from before, and those that came with it.</summary>
    [Fact]
    public async Task Keys_that_the_service_has_withdrawn_never_come_back()
    {
        var (signedIn, renewals) = (default(TemporaryCredentials), 0);
        var source = new CredentialSource(() => signedIn, _ => Task.FromResult(Keys($"{++renewals}", days: renewals)));
        Assert.Equal("1", (await Get()).AccessKeyId);
        signedIn = Keys("again", days: 2).Credentials;
        foreach (var expected in new[] { "2", "3" })
        {
            source.Refuse(await Get());
            Assert.Equal(expected, (await Get()).AccessKeyId);
        }

        async Task<TemporaryCredentials> Get() => (await source.Get(TestContext.Current.CancellationToken)).Credentials!;
    }

    private static Renewal Keys(string id, int days) => new(new(id, "secret", "token", RemoteDateTime.UtcNow.AddDays(days)));
}
