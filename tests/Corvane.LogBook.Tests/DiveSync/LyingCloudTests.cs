using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.TestKit;
using Newtonsoft.Json.Linq;

namespace Corvane.LogBook.Tests.DiveSync;

/// <summary>A cloud whose answers can be read and are wrong.</summary>
public sealed class LyingCloudTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly CapturedLog _log = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly FreshSettings _settings = new();
    private readonly LocalCloud _cloud;
    private readonly ServiceCredentials _account;
    private readonly SyncedInstallation _boat;
    private readonly SyncedInstallation _home;

    public LyingCloudTests()
    {
        _cloud = new LocalCloud(_folder.File("cloud"));
        _account = _cloud.SignIn("ines@example.com");
        _boat = new(_cloud, _account, _folder.File("boat"), _loop, _settings);
        _home = new(_cloud, _account, _folder.File("home"), _loop, _settings);
    }

    public void Dispose()
    {
        _boat.Dispose();
        _home.Dispose();
        _settings.Dispose();
        _cloud.Dispose();
        _loop.Dispose();
        _log.Dispose();
        _folder.Dispose();
    }

    /// <summary>The first record of an answer is changed, and all others come and go as if it weren't there.</summary>
    [Theory]
    [InlineData("GetDiveLogSyncV3MetaDataSince", "SyncV3Metadata[0]", "null")]
    [InlineData("GetDiveLogDetailsSyncV3MetaDataSince", "SyncV3Metadata[0]", "null")]
    [InlineData("GetDiveLogDetailsSyncV3MetaDataSince", "SyncV3Metadata[0].Id", "\"../../dives.db';--<a>\"")]
    [InlineData("GetDeleteSyncV3MetaDataSince", "SyncV3Metadata[0]", "null")]
    [InlineData("GetDeleteSyncV3MetaDataSince", "SyncV3Metadata[0].CreatedTime", "null")]
    [InlineData("GetDeleteSyncV3MetaDataSince", "SyncV3Metadata[0].LastModifiedServerTime", "\"9999-12-31T23:59:59.9999999Z\"")]
    [InlineData("GetLogData", "Logs[0]", "null")]
    [InlineData("GetLogData", "Logs[0].log_id", "null")]
    [InlineData("GetLogData", "Logs[0].created_unixtime", "99999999999")]
    [InlineData("GetLogData", "Logs[0].data_bytes_1", "\"AAAA\"")]
    [InlineData("GetDiveLogDetailsByIDs", "DiveLogDetails[0]", "null")]
    [InlineData("GetDiveLogDetailsByIDs", "DiveLogDetails[0].DiveID", "\"7\"")]
    [InlineData("GetDiveLogDetailsByIDs", "DiveLogDetails[0].Notes.Timestamp", "\"soon\"")]
    [InlineData("GetDiveLogsByIds", "DiveLogResponses[0]", "null")]
    [InlineData("GetDiveLogsByIds", "DiveLogResponses[0].DiveLog.DiveLogHeader", "null")]
    public void One_wrong_record_stops_no_sync_and_costs_no_dive(string function, string place, string lie)
    {
        var ids = _boat.Import(SampleDives.Daily(4));
        Note(_boat, ids[0], "Turtles");
        SyncAll(_boat, _home);
        _boat.Use();
        _loop.PumpUntil(_boat.Cache.DeleteAsync([ids[3]]));
        var later = _boat.Import(SampleDives.Daily(2, firstDay: 10));
        Note(_boat, later[1], "Rays");
        SyncAll(_boat);
        Note(_home, ids[1], "Sharks");
        if (function == "GetDiveLogsByIds") _cloud.RecordsOf(_account.IdentityId!).Clear(DiveKinds.RawLogs);

        var honest = _cloud.Functions.Last(known => known.Names[0].StartsWith(function + ":", StringComparison.Ordinal));
        var liar = new Liar(honest, place, lie);
        _cloud.Functions.Add(liar);
        SyncAll(_home, _boat, _home);
        Assert.True(liar.HasLied);
        _cloud.Functions.Remove(liar);
        SyncAll(_home, _boat, _home, _boat);
        foreach (var installation in new[] { _boat, _home })
        {
            Assert.Equal([.. ids.Take(3), .. later], installation.Dives.Select(dive => dive.DiveID).Order());
            Assert.Equal(["Turtles", "Sharks", "Rays"], new[] { ids[0], ids[1], later[1] }.Select(id => installation.Cache.GetDiveLog(id)!.DiveLogDetails.Notes.Value));
        }
    }

    private void Note(SyncedInstallation installation, string id, string text)
    {
        _loop.Advance(TimeSpan.FromSeconds(2));
        installation.Note(id, details =>
        {
            details.Notes.Value = text;
            details.Notes.UpdateTimestamp();
        });
    }

    private void SyncAll(params IEnumerable<SyncedInstallation> installations)
    {
        foreach (var installation in installations)
        {
            _loop.Advance(TimeSpan.FromSeconds(2));
            var result = installation.Sync().SyncV3Result;
            Assert.Equal((0, ""), (result.StatusCode, result.StatusCode == 0 ? "" : $"{result.SyncFailReason}"));
        }
    }

    private sealed class Liar(CloudFunction honest, string place, string lie) : CloudFunction
    {
        public override IReadOnlyList<string> Names => honest.Names;

        public bool HasLied { get; private set; }

        public override object? Answer(FunctionCall call)
        {
            var answer = honest.Answer(call)!.ToJson().FromJson<JObject>()!;
            if (answer.SelectToken(place) is not { } truth) return answer.ToJson();
            HasLied = true;
            truth.Replace(JToken.Parse(lie));
            return answer.ToJson();
        }
    }
}
