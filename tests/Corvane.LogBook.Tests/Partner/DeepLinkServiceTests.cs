using Corvane.LogBook.Accounts;
using Corvane.LogBook.Partner;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Partner;

public sealed class DeepLinkServiceTests : ILinkScheme, IDisposable
{
    private readonly ScriptedPorts _ports = new();
    private readonly CapturedLog _log = new();
    private readonly ILinkScheme _formerLinks = MachinePorts.LinkScheme;
    private readonly List<string> _schemes = [];
    private readonly UserAccountConfigModel _ines = new("ines") { Email = "ines@example.org" };
    private readonly DeepLinkService _links = new(new() { Partner = new("https://avelo.example/app/"), PartnerClientId = "corvane-id" });

    public DeepLinkServiceTests() => MachinePorts.LinkScheme = this;

    private UserAccount Account => new("ines", _ines);

    public Task<bool> Register(string scheme)
    {
        _schemes.Add(scheme);
        return Task.FromResult(true);
    }

    public void Dispose()
    {
        MachinePorts.LinkScheme = _formerLinks;
        _log.Dispose();
        _ports.Dispose();
    }

    [Fact]
    public async Task The_diver_is_sent_to_the_partners_page_with_a_new_state()
    {
        _ines.AveloToken = "old";
        await _links.RequestAveloToken(Account, forceReplaceToken: false);
        Assert.Empty(_ports.Addresses);
        await _links.RequestAveloToken(Account, forceReplaceToken: true);
        var first = _ines.AveloState!;
        await _links.RequestAveloToken(Account, forceReplaceToken: true);
        Assert.Equal(
            new[] { first, _ines.AveloState }.Select(state => $"https://avelo.example/app/auth.html?client_id=corvane-id&redirect_uri=cvc://cvoauth&scope=divelogs&state={state}"),
            _ports.Addresses);
        Assert.True(Guid.TryParseExact(first, "D", out _));
        Assert.NotEqual(first, _ines.AveloState);
        Assert.Equal(["cvc", "cvc"], _schemes);
    }

    [Theory]
    [InlineData("cvc://cvoauth#access_token=abc&state=s-1", "abc")]
    [InlineData("cvc://cvoauth?state=s-1&token_type=bearer&access_token=abc", "abc")]
    [InlineData("cvc://cvoauth#access_token=YWI==&state=s-1", "YWI==")]
    [InlineData("cvc://cvoauth#access_token=a%2Bb%2F%3D&state=s-1&alone", "a+b/=")]
    [InlineData("cvc://cvoauth?code=1#access_token=abc&state=s-1", "")]
    [InlineData("cvc://cvoauth#access_token=abc&state=S-1", "")]
    [InlineData("cvc://cvoauth#access_token=abc&state=", "")]
    [InlineData("cvc://cvoauth#access_token=abc", "")]
    [InlineData("cvc://cvoauth#access_token=abc&state=s-1&state=s-1", "")]
    [InlineData("cvc://cvoauth#access_token=&state=s-1", "")]
    [InlineData("cvc://cvoauth", "")]
    public void Only_a_link_that_the_account_has_asked_for_connects_it_and_only_once(string link, string token)
    {
        _ines.AveloState = "s-1";
        _links.onDeepLinkActivated(link, Account);
        Assert.Equal((token, token.Length > 0 ? "" : "s-1"), (_ines.AveloToken, _ines.AveloState));

        _links.onDeepLinkActivated("cvc://cvoauth#access_token=stolen&state=", Account);
        if (token.Length > 0) _links.onDeepLinkActivated(link.Replace(token, "stolen", StringComparison.Ordinal), Account);
        Assert.Equal(token, _ines.AveloToken);
        Assert.DoesNotContain(_log.Lines, line => line.Contains("abc", StringComparison.Ordinal) || line.Contains("s-1", StringComparison.Ordinal));
    }
}
