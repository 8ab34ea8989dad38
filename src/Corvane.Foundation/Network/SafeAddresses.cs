namespace Corvane.Foundation;

/// <summary>Lets nothing pass that others could read or change on its way: it takes https, or http on this machine.</summary>
internal sealed class SafeAddresses(HttpMessageHandler inner) : DelegatingHandler(inner)
{
    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
    {
        Check(request.RequestUri);
        var answer = await base.SendAsync(request, cancellationToken).ConfigureAwait(false);
        try
        {
            // The server may have sent us elsewhere.
            Check((answer.RequestMessage ?? request).RequestUri);
            return answer;
        }
        catch
        {
            answer.Dispose();
            throw;
        }
    }

    private static void Check(Uri? address)
    {
        if (address.IsPrivate()) return;
        throw new HttpRequestException($"{address?.WithoutQuery()} is neither an https address nor on this machine.");
    }
}
