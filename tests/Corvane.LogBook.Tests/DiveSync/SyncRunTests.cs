using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSync;

/// <summary>Whole runs of two installations of one account.</summary>
public sealed class SyncRunTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly CapturedLog _log = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly FreshSettings _settings = new();
    private readonly LocalCloud _cloud;
    private readonly ServiceCredentials _account;
    private readonly SyncedInstallation _boat;
    private readonly SyncedInstallation _home;

    public SyncRunTests()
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

    [Fact]
    public void What_one_imports_notes_or_deletes_is_at_the_other()
    {
        var ids = _boat.Import(SampleDives.Daily(3));
        _boat.Note(ids[0], details => Write(details.Buddy, "Jo"));
        SyncAll(_boat, _home);
        Assert.Equal(ids.Order(), _home.Dives.Select(dive => dive.DiveID).Order());
        Assert.Equal("Jo", _home.Cache.GetDiveLog(ids[0])!.DiveLogDetails.Buddy.Value);
        Assert.Equal(_boat.Cache.GetRawDiveLogRecords(ids[2]).Count, _home.Cache.GetRawDiveLogRecords(ids[2]).Count);

        _home.Note(ids[0], details => Write(details.Notes, "Turtles"));
        _boat.Note(ids[0], details => Write(details.Site, "The wall"));
        _boat.Use();
        _loop.PumpUntil(_boat.Cache.DeleteAsync([ids[1]]));
        SyncAll(_home, _boat, _home);
        foreach (var installation in new[] { _boat, _home })
        {
            var details = installation.Cache.GetDiveLog(ids[0])!.DiveLogDetails;
            Assert.Equal(("Jo", "Turtles", "The wall"), (details.Buddy.Value, details.Notes.Value, details.Site.Value));
            Assert.Equal([ids[0], ids[2]], installation.Dives.Select(dive => dive.DiveID).Order());
        }

        var calls = _cloud.Calls.Count;
        SyncAll(_boat, _home);
        Assert.All(_cloud.Calls.Skip(calls), call => Assert.DoesNotContain("Put", call, StringComparison.Ordinal));

        void Write(XMLNode text, string value)
        {
            _loop.Advance(TimeSpan.FromSeconds(2));
            text.Value = value;
            text.UpdateTimestamp();
        }
    }

    private static void SyncAll(params IEnumerable<SyncedInstallation> installations)
    {
        foreach (var installation in installations)
        {
            var run = installation.Sync();
            Assert.Equal((0, "SYNC_COMPLETE_SUCCESS", "(0)"), (run.SyncV3Result.StatusCode, run.ProcessMessageStatus, $"{run.SyncV3Result.SyncFailReason}".Trim()));
        }
    }
}
