using System.Collections.Concurrent;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Tests.Accounts;

namespace Corvane.LogBook.Tests.DiveSync;

public sealed class AccountNamesTests : AccountTests
{
    private readonly AppSyncServiceSync _records;
    private readonly AccountNames _names;
    private readonly ConcurrentDictionary<string, string?> _inCloud = new();

    public AccountNamesTests() : base(usesCloud: true)
    {
        _records = new(new(new StatusCloud(Client.Login, Cloud.Deployment.GraphQL!, Cloud.Deployment.Region)));
        _records.onUserStatusUpdate += answer => _inCloud[answer.data!.id!] = answer.data.DisplayName;
        _names = new(Profile, _records);
    }

    public override void Dispose()
    {
        _names.Dispose();
        base.Dispose();
    }

    [Fact]
    public void Each_account_brings_its_name_into_the_cloud_and_takes_over_a_later_one()
    {
        foreach (var address in new[] { "ines@example.org", "ines@example.com" })
        {
            var ines = SignIn(address);
            Loop.PumpUntil(_records.UpdateDisplayName(ines, "Ines R."));
            Loop.PumpUntil(() => ines.Config.DisplayName == "Ines R.");
        }
    }

    [Fact]
    public void A_name_that_did_not_get_through_follows_with_the_next_answer()
    {
        var ines = SignIn("ines@example.org");
        Loop.PumpAll();
        Cloud.Faults.Stage("GraphQL", "500", call: 3);
        UserAccountFunctions.Rename(Profile, ines, "Ina");
        Loop.PumpUntil(() => Log.Lines.Any(line => line.Contains("The status records answer without data", StringComparison.Ordinal)));
        Loop.PumpUntil(_records.AppSyncGetStatus(ines));
        Loop.PumpUntil(() => _inCloud[ines.Config.IdentityId!] == "Ina");
        Assert.Equal("Ina", ines.Config.DisplayName);
    }

    /// <summary>Ends when the cloud knows the name.</summary>
    private UserAccount SignIn(string address)
    {
        var account = Profile.UserAccounts.CreateAccount(address, "Ines", address);
        account.Config.IdentityId = Cloud.Users.Add(address, "Nitrox32!").IdentityId;
        account.Config.AuthWebToken = Cloud.Keys.IssueWebToken(account.Config.IdentityId);
        Open(account);
        Assert.True(Loop.PumpUntil(Profile.LoginWithToken(account)).login);
        Loop.PumpUntil(_records.AppSyncLastTimeUpdate(account, Loop.Clock.GetUtcNow().UtcDateTime, totalStoredLogCount: 0));
        Loop.PumpUntil(() => _inCloud[account.Config.IdentityId] == "Ines");
        return account;
    }
}
