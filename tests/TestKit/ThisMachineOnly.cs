namespace Corvane.TestKit;

/// <summary>Stands for a network that ends at this machine.</summary>
internal class ThisMachineOnly() : DelegatingHandler(new SocketsHttpHandler())
{
    protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
    {
        if (!request.RequestUri!.IsLoopback) throw new HttpRequestException("Tests have no network.");
        return base.SendAsync(request, cancellationToken);
    }
}
