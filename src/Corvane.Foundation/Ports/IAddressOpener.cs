namespace Corvane.Foundation;

/// <summary>Opens web pages and mail drafts in the system's own programs.</summary>
public interface IAddressOpener
{
    /// <summary>
    /// Opens <paramref name="address"/> when <see cref="SafeAddress.TryRead"/> accepts it; answers whether it was passed on.
    /// </summary>
    Task<bool> Open(string address);
}

public sealed class IgnoringAddressOpener : IAddressOpener
{
    public Task<bool> Open(string address) => Task.FromResult(false);
}

/// <summary>Addresses may come from a server or from a dialog's text, so only http, https and mailto are ever opened.</summary>
public static class SafeAddress
{
    public static bool TryRead(string? address, out Uri uri)
    {
        var text = address?.Trim() ?? "";
        if (text.StartsWith("www.", StringComparison.OrdinalIgnoreCase)) text = "https://" + text;
        return Uri.TryCreate(text, UriKind.Absolute, out uri!)
            && (uri.Scheme == Uri.UriSchemeHttp || uri.Scheme == Uri.UriSchemeHttps || uri.Scheme == Uri.UriSchemeMailto);
    }
}
