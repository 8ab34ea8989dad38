using System.Diagnostics.CodeAnalysis;
using System.Net.Sockets;

namespace Corvane.Foundation;

/// <summary>The one way to web servers. It speaks with them over https, and over http only on this machine.</summary>
public static class Web
{
    private static readonly TimeSpan LongestFetch = TimeSpan.FromMinutes(2);
    private static readonly TimeSpan LongestSilence = TimeSpan.FromSeconds(100);

    /// <summary>
    /// Small, because a larger buffer takes so long to empty on a slow line that the call would be given up: see
    /// <see cref="CloudRequest.LongestSilence"/>.
    /// </summary>
    private const int SendBuffer = 128 * 1024;

    private const int Piece = 64 * 1024;

    /// <summary>For whatever <see cref="Fetch"/> does not do.</summary>
    public static HttpClient Client { get; private set; } = new(new SafeAddresses(TheNetwork()));

    /// <summary>For requests with keys, tokens or passwords: it follows no redirects.</summary>
    public static HttpClient ClientForKeys { get; private set; } = NewClientForKeys(null);

    /// <summary>Puts a handler in the place of the network, or none for the real one. Requests that run go on as before.</summary>
    public static void UseHandler(HttpMessageHandler? handler)
        => (Client, ClientForKeys) = (new(new SafeAddresses(handler ?? TheNetwork())), NewClientForKeys(handler));

    /// <summary>Uses the real network, with a guard before it that may refuse a request or send it elsewhere.</summary>
    public static void UseNetworkBehind(Func<HttpMessageHandler, HttpMessageHandler> guard)
        => (Client, ClientForKeys) = (new(new SafeAddresses(guard(TheNetwork()))), NewClientForKeys(guard(TheNetworkForKeys())));

    /// <summary>Downloads a file. A web page counts as no file, since it only says why there is none.</summary>
    /// <param name="address">None fails like an address without a file.</param>
    /// <param name="mostBytes">A longer answer is a failure.</param>
    /// <param name="userAgent">Some servers answer browsers only.</param>
    /// <param name="longest">How long it may take; two minutes unless it is said.</param>
    /// <param name="cancellation">The caller gives it up.</param>
    /// <exception cref="HttpRequestException">There is no such file.</exception>
    /// <exception cref="TimeoutException">It takes too long.</exception>
    public static async Task<byte[]> Fetch(
        Uri? address, int mostBytes, string? userAgent = null, TimeSpan? longest = null, CancellationToken cancellation = default)
    {
        if (address is not { IsAbsoluteUri: true }) throw new HttpRequestException($"\"{address}\" is no address.");
        using var request = new HttpRequestMessage(HttpMethod.Get, address);
        if (userAgent is not null) request.Headers.Add("User-Agent", userAgent);
        using var late = new CancellationTokenSource(longest ?? LongestFetch, MachinePorts.Clock);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(late.Token, cancellation);
        try
        {
            using var answer = await Client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, end.Token).ConfigureAwait(false);
            answer.EnsureSuccessStatusCode();
            if (answer.Content.Headers.ContentType?.MediaType == "text/html") throw new HttpRequestException($"{address.WithoutQuery()} is a web page.");
            await answer.Content.LoadIntoBufferAsync(mostBytes, end.Token).ConfigureAwait(false);
            return await answer.Content.ReadAsByteArrayAsync(end.Token).ConfigureAwait(false);
        }
        catch (OperationCanceledException ex) when (!cancellation.IsCancellationRequested)
        {
            throw new TimeoutException($"{address.Host} did not answer in time.", ex);
        }
    }

    /// <summary>Downloads a file of any length to the disk, whole or not at all.</summary>
    /// <param name="report">Receives the part that has come, 0 to 1, or none where the server doesn't tell the file's length.</param>
    /// <exception cref="HttpRequestException">There is no such file.</exception>
    /// <exception cref="TimeoutException">Nothing more comes.</exception>
    public static Task Save(Uri address, string path, Action<double?> report, CancellationToken cancellation) => WholeFile.ReplaceAsync(path, async beside =>
    {
        using var late = new CancellationTokenSource(LongestSilence, MachinePorts.Clock);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(late.Token, cancellation);
        try
        {
            using var answer = await Client.GetAsync(address, HttpCompletionOption.ResponseHeadersRead, end.Token).ConfigureAwait(false);
            answer.EnsureSuccessStatusCode();
            if (answer.Content.Headers.ContentType?.MediaType == "text/html") throw new HttpRequestException($"{address.WithoutQuery()} is a web page.");
            await using var source = await answer.Content.ReadAsStreamAsync(end.Token).ConfigureAwait(false);
            await using var file = File.Create(beside);
            var piece = new byte[Piece];
            while (await source.ReadAsync(piece, end.Token).ConfigureAwait(false) is > 0 and var count)
            {
                late.CancelAfter(LongestSilence);
                await file.WriteAsync(piece.AsMemory(0, count), end.Token).ConfigureAwait(false);
                report(answer.Content.Headers.ContentLength is { } length ? (double)file.Length / length : null);
            }
        }
        catch (OperationCanceledException ex) when (!cancellation.IsCancellationRequested)
        {
            throw new TimeoutException($"{address.Host} did not answer in time.", ex);
        }
    });

    /// <summary>Whether nobody on the way can read or change what comes from the address.</summary>
    public static bool IsPrivate([NotNullWhen(true)] this Uri? address)
        => address is { IsAbsoluteUri: true } and ({ Scheme: "https" or "wss" } or { Scheme: "http" or "ws", IsLoopback: true });

    /// <summary>The address as the log may have it: what comes behind the path can be an access key.</summary>
    public static string WithoutQuery(this Uri address) => address.IsAbsoluteUri ? address.GetLeftPart(UriPartial.Path) : "";

    // Servers move, and a connection that is kept would not notice.
    private static SocketsHttpHandler TheNetwork() => new() { ConnectTimeout = TimeSpan.FromSeconds(15), PooledConnectionLifetime = TimeSpan.FromMinutes(15) };

    /// <summary>Has no time limit: those who use it set their own.</summary>
    private static HttpClient NewClientForKeys(HttpMessageHandler? handler) => new(new SafeAddresses(handler ?? TheNetworkForKeys())) { Timeout = Timeout.InfiniteTimeSpan };

    private static SocketsHttpHandler TheNetworkForKeys()
    {
        var network = TheNetwork();
        network.AllowAutoRedirect = false;
        network.ConnectCallback = async (context, cancellation) =>
        {
            var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true, SendBufferSize = SendBuffer };
            try
            {
                await socket.ConnectAsync(context.DnsEndPoint, cancellation).ConfigureAwait(false);
                return new NetworkStream(socket, ownsSocket: true);
            }
            catch
            {
                socket.Dispose();
                throw;
            }
        };
        return network;
    }
}
