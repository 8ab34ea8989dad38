using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.DiveSync;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSync;

public sealed class StatusRecordTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly CapturedLog _log = new();
    private readonly LocalCloud _cloud;
    private readonly AppSyncService _service;
    private readonly AppSyncServiceSync _records;
    private readonly ServiceCredentials _credentials;
    private readonly AccountSession _ines;

    public StatusRecordTests()
    {
        _cloud = new(_folder.Path);
        _service = new(new StatusCloud(new LambdAuthLogin(_cloud.Deployment), _cloud.Deployment.GraphQL!, _cloud.Deployment.Region));
        _records = new(_service);
        _credentials = _cloud.SignIn("ines@example.com");
        _ines = _credentials.OpenSession();
    }

    public void Dispose()
    {
        _ines.Dispose();
        _cloud.Dispose();
        _log.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void What_is_written_is_read_by_the_next_installation_whatever_is_in_it()
    {
        const string name = "Inés \"the\\fish\"\n){ id } }";
        var told = new List<string?>();
        _records.onUserStatusUpdate += answer => told.Add(answer.data?.id);
        Assert.Null(_loop.PumpUntil(_records.AppSyncGetStatus(_ines.Account))!.data);
        var time = new DateTime(2024, 5, 1, 10, 20, 30, DateTimeKind.Utc).AddTicks(1);
        _loop.PumpUntil(_records.AppSyncLastTimeUpdate(_ines.Account, time, 12));
        _loop.PumpUntil(_records.UpdateDisplayName(_ines.Account, name));

        var status = _loop.PumpUntil(_records.AppSyncGetStatus(_ines.Account))!.data!;
        Assert.Equal(new UserStatusModel { id = _ines.IdentityId, DeviceId = _ines.Account.DeviceId, LastModifiedDateTime = time, StoredOnlineDiveLogs = 12, DisplayName = name }, status);
        Assert.Equal([null, _ines.IdentityId, _ines.IdentityId, _ines.IdentityId], told);
    }

    [Fact]
    public void The_texts_are_those_that_the_service_knows()
    {
        Assert.Equal("query status{ getUserSyncStatus(id :\"7\" ){ id, DeviceId, LastModifiedDateTime, StoredOnlineDiveLogs, UserDevOptions, DisplayName } }", UserStatusModel.GraphQLQuery("7"));
        var status = new UserStatusModel { id = "7", DeviceId = "boat", LastModifiedDateTime = new(2024, 5, 1, 10, 20, 30, DateTimeKind.Utc), StoredOnlineDiveLogs = 3, UserDevOptions = "x" };
        Assert.Equal(
            "mutation updateStatus{ updateUserSyncStatus(input: {id:\"7\", DeviceId:\"boat\", LastModifiedDateTime:\"2024-05-01T10:20:30.0000000Z\", StoredOnlineDiveLogs:3, UserDevOptions:\"x\"}) "
            + "{ id,DeviceId,LastModifiedDateTime,DisplayName,StoredOnlineDiveLogs } }",
            status.ToGraphQLMutation());
    }

    [Theory]
    [InlineData("500")]
    [InlineData(CloudFaults.LoginPage)]
    [InlineData(CloudFaults.Cut)]
    public void A_call_that_fails_answers_nothing_and_tells_nobody(string fault)
    {
        _cloud.Faults.Stage("GraphQL", fault);
        _records.onUserStatusUpdate += _ => Assert.Fail("There was no answer.");
        Assert.Null(_loop.PumpUntil(_records.AppSyncGetStatus(_ines.Account)));
        Assert.Null(_loop.PumpUntil(_records.UpdateDisplayName(_ines.Account, "Ines")));
    }

    [Fact]
    public void The_cloud_is_asked_for_the_dive_computers_of_an_account()
    {
        Assert.Null(Ask());
        _cloud.RecordsOf(_ines.IdentityId!).Put("dive computers", _ines.IdentityId!, new { });
        Assert.Equal(_ines.IdentityId, Ask()?.id);

        OnlineStoredDiveComputer? Ask()
            => _loop.PumpUntil(OnlineStoredDiveComputer.AppSyncGetStoredDiveComputers(_ines.IdentityId!, _credentials, _service.InvokeUserAuth));
    }

    [Fact]
    public void What_goes_wrong_on_the_line_can_be_shown()
    {
        using var subscriber = new AppSyncSubscriber(_cloud.Deployment.GraphQL!.AbsoluteUri);
        var shown = new List<string?>();
        new AppSyncSocketErrorRelay(subscriber).onError += error => shown.Add(error.message);
        subscriber.HandleMessage("""{"type":"error","id":"1","payload":{"errors":[{"message":"Denied","path":["a",1]},{"message":"More"}]}}""");
        subscriber.HandleMessage("""{"type":"connection_error","payload":{"errors":[{"message":"Expired","path":"a"}]}}""");
        foreach (var json in new[] { """{"type":"error"}""", """{"type":"error","payload":{"errors":[]}}""", "{\"type\":\"error\"" }) subscriber.HandleMessage(json);
        _loop.PumpAll();
        Assert.Equal(["Denied", "Expired"], shown);
    }
}
