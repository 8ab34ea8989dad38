/*
 * Checks the AWS Signature Version 4 of a request by computing it again with the secret key that
 * the local cloud issued. FindCaller takes the Authorization header apart, looks up the key,
 * compares the clocks, rebuilds the canonical request and compares signatures, and looks at the
 * expiry last. Each of these checks ends in a Refusal of its own. The service "s3" gets other
 * error codes than the rest, and another form of the path.
 */
using System.Globalization;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;

namespace Corvane.TestKit;

/// <summary>Finds out who has signed a request, as the services do.</summary>
public static partial class SignatureCheck
{
    private static readonly TimeSpan WrongClock = TimeSpan.FromMinutes(5);

    /// <summary>Whose keys these are; empty for a guest's.</summary>
    /// <exception cref="Refusal">They are no good, or the signature isn't.</exception>
    public static string FindCaller(HttpRequest request, byte[] body, LocalCloud cloud)
    {
        if (Authorization().Match(request.Headers.Authorization.ToString()) is not { Success: true } signed)
            throw new Refusal(403, "MissingAuthenticationTokenException", "Missing Authentication Token");
        var (key, date, region, service, names, signature) = (Part(1), Part(2), Part(3), Part(4), Part(5), Part(6));
        var issued = cloud.Keys.Find(key);
        // A known key with another session's token is refused just like an unknown key.
        if (issued is null || issued.Credentials.SessionToken != request.Headers["X-Amz-Security-Token"])
            throw new Refusal(403, "UnrecognizedClientException", "The security token included in the request is invalid.");

        var isObject = service == "s3";
        var amzDate = request.Headers["X-Amz-Date"].ToString();
        var time = DateTime.ParseExact(amzDate, "yyyyMMdd'T'HHmmss'Z'", CultureInfo.InvariantCulture, DateTimeStyles.AdjustToUniversal | DateTimeStyles.AssumeUniversal);
        // The difference counts in both directions, and exactly five minutes still passes.
        if ((time - cloud.UtcNow).Duration() > WrongClock)
        {
            throw isObject
                ? new Refusal(403, "RequestTimeTooSkewed", "The difference between the request time and the current time is too large.")
                : new Refusal(403, "InvalidSignatureException", $"Signature {(time < cloud.UtcNow ? "expired" : "not yet current")}: {amzDate} is off {cloud.UtcNow:s}.");
        }

        // Only the headers that the caller names as signed go into the signature, such as
        // "host;x-amz-date".
        var headers = names.Split(';').ToDictionary(name => name, name => Value(request, name));
        // The target is needed as it was sent, since a decoded path would give another signature.
        var target = request.HttpContext.Features.GetRequiredFeature<IHttpRequestFeature>().RawTarget.Split('?', 2);
        // Outside S3 each segment is escaped once more: "/a%20b" becomes "/a%2520b". S3 signs the
        // path as sent.
        var path = isObject ? target[0] : string.Join('/', target[0].Split('/').Select(Uri.EscapeDataString));
        // Parameters are sorted by ordinal, and one without a value gets an equals sign: "b=2&acl"
        // becomes "acl=&b=2".
        var query = string.Join('&', (target.ElementAtOrDefault(1) ?? "").Split('&', StringSplitOptions.RemoveEmptyEntries)
            .Select(part => part.Contains('=', StringComparison.Ordinal) ? part : part + "=").Order(StringComparer.Ordinal));
        // A signed content hash is used as it stands; only without one is the body hashed.
        var hash = headers.GetValueOrDefault("x-amz-content-sha256") ?? CryptoUtil.Hash(body);
        var (canonical, _, _) = IAMV4Signer.CreateCanonicalRequest(headers, request.Method, hash, path, hashCanonicalRequestData: false, query);
        var (stringToSign, _) = IAMV4Signer.StringToSign(canonical, amzDate, date, region, service);
        if (IAMV4Signer.CalculateSignature(issued.Credentials.SecretKey, stringToSign, date, region, service) != signature)
            throw new Refusal(403, isObject ? "SignatureDoesNotMatch" : "InvalidSignatureException", "The request signature we calculated does not match the signature you provided.");
        if (issued.Credentials.Expiration <= cloud.UtcNow)
            throw new Refusal(isObject ? 400 : 403, isObject ? "ExpiredToken" : "ExpiredTokenException", "The security token included in the request is expired");
        return issued.IdentityId;

        string Part(int number) => signed.Groups[number].Value;
    }

    /// <summary>
    /// The host comes from the request's Host, which includes a port if one was sent.
    /// </summary>
    private static string Value(HttpRequest request, string name) => name == "host" ? request.Host.Value! : request.Headers[name].ToString().Trim();

    /// <summary>
    /// FindCaller reads the groups by number, so their order matters: key, date, region, service,
    /// signed headers, signature.
    /// </summary>
    [GeneratedRegex("^AWS4-HMAC-SHA256 Credential=([^/]+)/([^/]+)/([^/]+)/([^/]+)/aws4_request, *SignedHeaders=([^,]+), *Signature=([0-9a-f]+)$")]
    private static partial Regex Authorization();
}
