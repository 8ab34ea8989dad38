/*
 * Runs the export that hands dives to a web service instead of writing files. The diver's menu
 * starts it, a stub handler given to Web records the request and answers with the status of the
 * test case, and the alerts show what the diver was told. Web keeps its handler beyond a single
 * test, so Dispose puts a NoNetwork in the stub's place.
 */
using System.Net;
using Corvane.LogBook.Exchange;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Exchange;

public sealed class DiveCorvaneExportTests : IDisposable
{
    private readonly DiverWithLogBook _diver = new();

    public void Dispose()
    {
        _diver.Dispose();
        Web.UseHandler(new NoNetwork());
    }

    [Theory]
    [InlineData(HttpStatusCode.OK, "file/export_complete", "")]
    [InlineData(HttpStatusCode.Accepted, "file/export_unsuccessful", "file/dives_not_taken")]
    [InlineData(HttpStatusCode.InternalServerError, "file/export_unsuccessful", "file/dives_not_taken")]
    [InlineData(null, "file/export_unsuccessful", "profile/server_could_not_be_reached")]
    public void The_service_hears_whose_dives_and_which_and_the_diver_what_it_answered(HttpStatusCode? status, string title, string text)
    {
        var service = new Service(status);
        Web.UseHandler(service);
        _diver.OpenAccount("ines", account =>
        {
            account.Email = "ines@example.org";
            account.IdentityId = "eu:1";
            account.AuthWebToken = "secret";
        });
        // Stored only after the account is opened, as each account has a log book of its own.
        var dives = _diver.Store(SampleDives.Daily(3).Select(LogFile.Of)).Select(dive => dive.DiveID);

        _diver.Loop.PumpUntil(_diver.Menu.ExportAs(ExportFormat.DiveCorvane));

        Assert.Equal($$"""{"Email":"ines@example.org","CloudId":"eu:1","DiveIds":["{{string.Join("\",\"", dives)}}"]}""", service.Body);
        Assert.Equal($"application/json,secret,{Settings.DeviceUniqueIdentifier},Event", service.Headers);
        var alert = Assert.Single(_diver.Alerts);
        Assert.Equal((title, text), (alert.Title, alert.Text));
    }

    /// <summary>
    /// No e-mail, identity or token is set here, and the export has to end without an alert, not
    /// even one of failure.
    /// </summary>
    [Fact]
    public void An_account_that_the_cloud_does_not_know_is_not_handed_over()
    {
        _diver.Store(LogFile.Of(SampleDives.UnderIce()));
        _diver.Loop.PumpUntil(_diver.Menu.ExportAs(ExportFormat.DiveCorvane));
        Assert.Empty(_diver.Alerts);
    }

    private sealed class Service(HttpStatusCode? status) : HttpMessageHandler
    {
        public string Body { get; private set; } = "";

        public string Headers { get; private set; } = "";

        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            Body = await request.Content!.ReadAsStringAsync(cancellationToken);
            // Single throws if a header has two values, and GetValues if it is missing; Headers
            // then stays empty.
            Headers = string.Join(',', new[] { "Accept", "Corvane-Jwt", "Corvane-Device-Id", "InvocationType" }.Select(name => request.Headers.GetValues(name).Single()));
            // A null status becomes a failed connection, but only after body and headers are
            // recorded, so that case checks the request too.
            return new(status ?? throw new HttpRequestException("Nobody answers."));
        }
    }
}
