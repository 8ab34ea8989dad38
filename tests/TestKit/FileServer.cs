using System.Net;
using System.Net.Sockets;

namespace Corvane.TestKit;

/// <summary>
/// A small web server on this machine. While it lives, whatever is fetched from the maker's servers is fetched here; what
/// it does not have is answered with an error page.
/// </summary>
public sealed class FileServer : IDisposable
{
    private readonly HttpListener _listener;

    public FileServer()
    {
        (_listener, Address) = Listen();
        _ = Serve();
        Web.UseHandler(new Detour(Address));
    }

    public Uri Address { get; }

    /// <summary>By their path, which begins with a slash.</summary>
    public Dictionary<string, byte[]> Files { get; } = [];

    public string ContentType { get; set; } = "application/octet-stream";

    /// <summary>Answers wait until this task has ended.</summary>
    public Task Holds { get; set; } = Task.CompletedTask;

    /// <summary>What was asked for.</summary>
    public List<string> Requests { get; } = [];

    /// <summary>Nothing is answered any more.</summary>
    public void TurnOff() => _listener.Close();

    public void Dispose()
    {
        TurnOff();
        Web.UseHandler(new NoNetwork());
    }

    /// <param name="port">0 is any that is free.</param>
    internal static (HttpListener Listener, Uri Address) Listen(int port = 0)
    {
        while (true)
        {
            var address = $"http://127.0.0.1:{(port > 0 ? port : FreePort())}/";
            var listener = new HttpListener { Prefixes = { address } };
            try
            {
                listener.Start();
                return (listener, new(address));
            }
            catch (HttpListenerException) when (port == 0)
            {
                // Somebody was quicker.
            }
        }
    }

    private static int FreePort()
    {
        using var free = new TcpListener(IPAddress.Loopback, 0);
        free.Start();
        return ((IPEndPoint)free.LocalEndpoint).Port;
    }

    private async Task Serve()
    {
        try
        {
            while (true)
            {
                var exchange = await _listener.GetContextAsync();
                var path = exchange.Request.Url!.PathAndQuery;
                lock (Requests) Requests.Add(path);
                await Holds;
                var isThere = Files.TryGetValue(path, out var file);
                if (!isThere) (exchange.Response.StatusCode, file) = (404, "<html>Not here.</html>"u8.ToArray());
                exchange.Response.ContentType = isThere ? ContentType : "text/html";
                await exchange.Response.OutputStream.WriteAsync(file);
                exchange.Response.Close();
            }
        }
        catch (Exception ex) when (ex is HttpListenerException or ObjectDisposedException)
        {
            // It was turned off.
        }
    }

    private sealed class Detour(Uri to) : ThisMachineOnly
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            if (request.RequestUri!.AbsoluteUri.StartsWith(UrlSource.DownloadsCloudFront, StringComparison.Ordinal)) request.RequestUri = new(to, request.RequestUri.PathAndQuery);
            return base.SendAsync(request, cancellationToken);
        }
    }
}
