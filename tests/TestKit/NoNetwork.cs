using System.Runtime.CompilerServices;

namespace Corvane.TestKit;

/// <summary>Stands for the network in tests: it is down.</summary>
public sealed class NoNetwork : HttpMessageHandler
{
    [ModuleInitializer]
    internal static void Install() => Web.UseHandler(new NoNetwork());

    protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        => throw new HttpRequestException("Tests have no network.");
}
