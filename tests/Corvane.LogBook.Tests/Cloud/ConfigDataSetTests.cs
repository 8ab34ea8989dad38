/*
 * Checks how configuration data come from the cloud and what remains when an answer is unusable.
 * ConfigDataSetController fetches the API keys after a delay and keeps the last good ones, while
 * the fetcher turns failed firmware data into an empty text. The recorded function shows what was
 * asked and can be given another answer.
 */
using Corvane.LogBook.Cloud;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

public sealed class ConfigDataSetTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly CapturedLog _log = new();
    private readonly LocalCloud _cloud;
    private readonly ConfigDataSetFetcher _fetcher;
    private readonly RecordedFunction _function;

    public ConfigDataSetTests()
    {
        _cloud = new LocalCloud(_folder.Path);
        _fetcher = new(new(new LambdAuthLogin(_cloud.Deployment)));
        _function = _cloud.Record(ConfigDataSetFetcher.ConfigDataFetcherLambdaName);
    }

    public void Dispose()
    {
        _cloud.Dispose();
        _log.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void The_keys_of_web_services_are_asked_for_a_moment_after_the_start_and_kept()
    {
        _cloud.RecordsOf("").Put(FetchConfigDataSet.Kind, "api_keys_json", new { PositionStack = "secret" });
        var controller = new ConfigDataSetController(_fetcher);
        var first = controller.SetApiKeys();
        _loop.Advance(TimeSpan.FromMilliseconds(199));
        // Gives a request sent too early real time to arrive; at 199 of 200 milliseconds there
        // must be none.
        Thread.Sleep(50);
        Assert.Empty(_function.Payloads);
        _loop.Advance(TimeSpan.FromMilliseconds(1));
        _loop.PumpUntil(first);
        Assert.Equal("api_keys_json", (string?)Assert.Single(_function.Payloads)["dataTypeId"]);

        // One answer has no data and the other has data that are not JSON. Both must leave the
        // earlier keys in place and log one failure each, without quoting the content.
        foreach (var answer in new[] { """{"status":0}""", """{"status":0,"data":"secret"}""" })
        {
            _function.OtherAnswer = answer;
            var next = controller.SetApiKeys();
            _loop.Advance(TimeSpan.FromMilliseconds(200));
            _loop.PumpUntil(next);
            Assert.Equal("secret", controller.WebServicesApiKeys?.PositionStack);
        }

        Assert.Equal(2, _log.Lines.Count(line => line.Contains("Deserialization of api keys failed", StringComparison.Ordinal)));
        Assert.DoesNotContain(_log.Lines, line => line.Contains("secret", StringComparison.Ordinal));
    }

    [Fact]
    public void Firmware_data_that_cannot_be_fetched_are_an_empty_text()
    {
        _cloud.RecordsOf("").Put(FetchConfigDataSet.Kind, "firmware_data_json", """{"Hessik":{}}""");
        Assert.Equal("""{"Hessik":{}}""", Fetch());
        // The data are an object here instead of a text that holds JSON, and that counts as a
        // failure.
        _function.OtherAnswer = """{"status":0,"data":{"Hessik":{}}}""";
        Assert.Equal("", Fetch());
        _cloud.Faults.Stage("*", CloudFaults.LoginPage);
        Assert.Equal("", Fetch());

        string? Fetch() => _loop.PumpUntil(_fetcher.FetchFirmwareDataFromCloud());
    }
}
