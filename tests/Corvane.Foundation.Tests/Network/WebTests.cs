using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class WebTests : IDisposable
{
    private readonly FileServer _server = new();

    public void Dispose() => _server.Dispose();

    [Fact]
    public async Task A_file_comes_as_it_is_if_it_is_not_too_long()
    {
        _server.Files["/file"] = [1, 2, 3];

        Assert.Equal([1, 2, 3], await Fetch("file"));
        await Assert.ThrowsAsync<HttpRequestException>(() => Fetch("file", mostBytes: 2));
    }

    [Fact]
    public async Task What_a_server_says_instead_of_the_file_is_no_file()
    {
        await Assert.ThrowsAsync<HttpRequestException>(() => Fetch("missing"));
        // Some say so and call it a success.
        (_server.Files["/missing"], _server.ContentType) = ("<html>Sorry.</html>"u8.ToArray(), "text/html; charset=utf-8");
        await Assert.ThrowsAsync<HttpRequestException>(() => Fetch("missing"));
        _server.TurnOff();
        await Assert.ThrowsAsync<HttpRequestException>(() => Fetch("missing"));
    }

    [Theory]
    [InlineData("http://files.example/x")]
    [InlineData("file:///etc/hostname")]
    [InlineData("x")]
    [InlineData(null)]
    public async Task Only_safe_addresses_are_asked(string? address)
    {
        var asked = new Answers(_ => new(System.Net.HttpStatusCode.OK));
        Web.UseHandler(asked);

        await Assert.ThrowsAsync<HttpRequestException>(() => Web.Fetch(address is null ? null : new(address, UriKind.RelativeOrAbsolute), 100));

        Assert.Empty(asked.Addresses);
    }

    [Fact]
    public async Task An_answer_from_where_others_listen_is_none()
    {
        Web.UseHandler(new Answers(_ => new(System.Net.HttpStatusCode.OK)
        {
            Content = new ByteArrayContent([1]),
            RequestMessage = new(HttpMethod.Get, "http://files.example/elsewhere"),
        }));

        await Assert.ThrowsAsync<HttpRequestException>(() => Web.Fetch(new("https://files.example/x"), 100));
    }

    [Fact]
    public void A_server_that_says_nothing_is_given_up()
    {
        using var mainLoop = new PumpedMainLoop();
        Web.UseHandler(new Answers(null));

        var fetch = Web.Fetch(new("https://files.example/x"), 100);
        mainLoop.Advance(TimeSpan.FromMinutes(3));

        Assert.Throws<TimeoutException>(() => mainLoop.PumpUntil(fetch));
    }

    private Task<byte[]> Fetch(string file, int mostBytes = 100) => Web.Fetch(new(_server.Address, file), mostBytes);

    private sealed class Answers(Func<Uri, HttpResponseMessage>? answer) : HttpMessageHandler
    {
        public List<Uri> Addresses { get; } = [];

        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            Addresses.Add(request.RequestUri!);
            if (answer is null) await Task.Delay(Timeout.Infinite, cancellationToken);
            return answer!(request.RequestUri!);
        }
    }
}
