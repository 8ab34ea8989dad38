namespace Corvane.TestKit;

/// <summary>The line of an installation to the cloud, which tells whose it is. An answer has come when all of it has.</summary>
internal sealed class InstalledLine(HttpMessageHandler network) : DelegatingHandler(network)
{
    public const string Header = "x-installation";

    private static int _underway;

    /// <summary>Requests without an answer yet. The installation's clock stands still while there are any.</summary>
    public static int Underway => Volatile.Read(ref _underway);

    public static string Name { get; set; } = "";

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
    {
        Interlocked.Increment(ref _underway);
        try
        {
            request.Headers.TryAddWithoutValidation(Header, Name);
            var answer = await base.SendAsync(request, cancellationToken);
            await answer.Content.LoadIntoBufferAsync(cancellationToken);
            return answer;
        }
        finally
        {
            Interlocked.Decrement(ref _underway);
        }
    }
}
