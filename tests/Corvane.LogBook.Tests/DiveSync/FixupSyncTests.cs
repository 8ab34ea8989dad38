using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSync;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSync;

public sealed class FixupSyncTests
{
    [Fact]
    public void The_cloud_repairs_an_account_until_it_has_succeeded_once()
    {
        using var diver = new DiverWithLogBook();
        using var cloud = new LocalCloud(diver.Folder.File("cloud"));
        CloudClient.Start(cloud.Deployment);
        var credentials = cloud.SignIn("ines@example.com");
        diver.OpenAccount("ines", config => (config.Email, config.IdentityId, config.AuthWebToken) = (credentials.UserName, credentials.IdentityId, credentials.Token));
        var account = diver.Profile.Session!.Account;
        var repairs = cloud.Record("RepairV3SyncMetadata:PROD");
        cloud.Faults.Stage("RepairV3SyncMetadata", CloudFaults.LoginPage, call: 1);

        for (var attempt = 0; attempt < 3; attempt++) diver.Loop.PumpUntil(FixupSync.FixupRepairMetadata(diver.Profile, account));
        diver.Loop.PumpUntil(FixupSync.FixupRepairMetadata(account));
        Assert.Single(repairs.Payloads);
    }
}
