using Corvane.LogBook.DiveSync;

namespace Corvane.LogBook.Tests.DiveSync;

public sealed class SyncFailureTests
{
    [Theory]
    [InlineData(0, "The cloud keeps back the details of 2 dives.", null, 5, "sync/could_not_sync")]
    [InlineData(3030, "GETLOGDATA_SERVER_ERROR[TooManyRequestsException: Slow down.]", null, 3030, "sync/could_not_sync")]
    [InlineData(3030, "GETLOGDATA_SERVER_ERROR[Network Unavailable]", null, 3030, "file/contact_server_error")]
    [InlineData(102, "Token mismatch", null, 102, "sync/error_sync_token_mismatch")]
    [InlineData(15, "SQL Error", "There is an error writing to your database.", 15, "There is an error writing to your database.")]
    public void The_diver_reads_the_real_reason_or_none(int code, string forSupport, string? forDiver, int shownCode, string shown)
    {
        var failure = SyncFailure.Of(new() { LocalChangeReport = new() { DetailsFailureReason = new(code, forSupport, forDiver) } });
        Assert.Equal((shownCode, shown), (failure.Code, failure.Text));
    }
}
